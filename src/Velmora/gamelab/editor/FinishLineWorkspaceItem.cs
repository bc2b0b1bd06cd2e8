using System.Numerics;

namespace Velmora;

/// <summary>The finish line of a course in the editor. The player can drag it only along the course, and cannot remove it.</summary>
public class FinishLineWorkspaceItem : GameLabWorkspaceItem
{
    [Inject]
    private readonly ConfigurableAssetPropertyControl_Toggle.Factory _toggleFactory = null!;

    private float _minPosition,
        _maxPosition;

    public FinishLineMinigameAsset FinishLine { get; internal set; } = null!;

    /// <summary>Marks the end of the course in the editor when the round shows no finish line.</summary>
    internal Node _autoPlaceMarker { get; set; } = null!;

    public override ConfigurableMinigameAsset WorkspaceAsset => FinishLine;
    public override Node SelectionHighlightTarget => FinishLine.config is { showVisual: false } ? _autoPlaceMarker : FinishLine.VisualGroup;
    public override bool IsRemovable => false;

    /// <summary>Distance from the start of the course.</summary>
    public float Length => MathF.Abs(FinishLine.config!.position);

    /// <param name="minPosition">The line can be dragged between this and <paramref name="maxPosition"/>.</param>
    public async Task SetConfig(string? configJson, float minPosition, float maxPosition)
    {
        (_minPosition, _maxPosition) = (minPosition, maxPosition);
        await FinishLine.Setup(configJson);
        ShowMarker();
    }

    private void ShowMarker() => _autoPlaceMarker.On = !FinishLine.config!.showVisual;

    public override void PositionItem(Vector2 place)
    {
        var record = FinishLine.config!;
        World.Put(Node, place);
        record.position = Math.Clamp(record.horizontal ? Node.Position.X : Node.Position.Y, _minPosition, _maxPosition);
        Node.Position = record.horizontal ? new(record.position, 0) : new(0, record.position);
    }

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) =>
        [
            _toggleFactory
                .Create(attributesPanel.ControlGroup)
                .Setup(
                    "Behaviour",
                    FinishLine,
                    ["Show Frame"],
                    () => [FinishLine.config!.showVisual],
                    on =>
                    {
                        FinishLine.config!.showVisual = on[0];
                        ShowMarker();
                    }
                ),
        ];
}
