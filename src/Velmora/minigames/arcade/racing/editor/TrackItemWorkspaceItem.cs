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

    public override void ResetZPos() => trackItem.PositionOnTrack();

    protected override void Apply()
    {
        _ = trackItem.ProcessConfig();
        PositionItem(World.PlaceOf(Node));
    }
}
