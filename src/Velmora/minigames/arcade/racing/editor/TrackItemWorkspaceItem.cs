using System.Numerics;

namespace Velmora;

/// <summary>An item of the track in the editor. It lies on the road below it.</summary>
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

    /// <summary>Turns an obstacle or a boost along the road. Pickups stay upright.</summary>
    public void LieAlong(Vector2 direction)
    {
        if (trackItem.Effect == TrackItem.StatusEffect.Points)
            return;
        // Put long items along the road. Across it they would block it.
        Record.rotation = Heading.Of(Record.size.X > RoadShape.HalfWidth ? Heading.Aside(direction) : direction);
        _ = trackItem.ProcessConfig();
    }

    public override void ResetZPos() => trackItem.PositionOnTrack();

    protected override void Apply()
    {
        _ = trackItem.ProcessConfig();
        PositionItem(World.PlaceOf(Node));
    }
}
