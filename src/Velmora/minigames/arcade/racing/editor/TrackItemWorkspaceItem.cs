using System.Numerics;

namespace Velmora;

/// <summary>Something on the track in the editor. It lies on whatever road is below it.</summary>
public sealed class TrackItemWorkspaceItem : PlacedWorkspaceItem<TrackItem.TrackItemConfig>
{
    private const float Nearer = -0.01f;

    private TrackItem trackItem = null!;

    protected override TrackItem.TrackItemConfig Record => trackItem.config!;

    public TrackItemWorkspaceItem Setup(TrackItem item)
    {
        trackItem = item;
        return this;
    }

    public override void PositionItem(Vector2 place)
    {
        base.PositionItem(place);
        ResetZPos();
        Node.Z += Node.Index * Nearer;
    }

    /// <summary>Whatever is driven over or into looks along the road; treats stand upright.</summary>
    public void LieAlong(Vector2 way)
    {
        if (trackItem.Effect == TrackItem.StatusEffect.Points)
            return;
        // Across it a long thing would close the road.
        Record.rotation = Heading.Of(Record.size.X > RoadShape.HalfWidth ? Heading.Aside(way) : way);
        _ = trackItem.ProcessConfig();
    }

    public override void ResetZPos() => trackItem.PositionOnTrack();

    protected override void Apply()
    {
        _ = trackItem.ProcessConfig();
        PositionItem(World.PlaceOf(Node));
    }
}
