/*
 * Lets the player pick a brick preset and hands it to the BrickBreakerGameLabPanel, which does the
 * placing. Build creates the list and a hidden tip, OnActivate clears the old selection and arms
 * the tip, and the first click after that shows it. The favourites panel inherits this path for
 * bricks but spawns other presets directly as items. The decorations panel takes its behaviour
 * from another base and only changes the layer.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Bricks to choose from. The selected one is placed with taps or strokes on the grid.</summary>
[DrawerTab(typeof(BrickBreakerGameLabPanel), 1, "Bricks", MaterialIconKind.Wall)]
public class DrawerPanel_BrickBlocks : DrawerPanel_SpawnablePresetList
{
    private Node _toolTip_StartPlacing = null!;
    private Vector2 _tipRest;
    /// <summary>
    /// True from activation until the first click, so the tip shows once per opening of the drawer.
    /// </summary>
    private bool _showTooltip;

    /// <summary>
    /// Searches the parents at each access, so it works only while this node sits below the game
    /// lab panel.
    /// </summary>
    protected BrickBreakerGameLabPanel _gameLabPanel => Node.FindParent<BrickBreakerGameLabPanel>()!;

    protected override IReadOnlyList<PresetCategory> PresetCategories => BrickPresets.Categories;

    protected internal override void Build()
    {
        base.Build();
        // Above the drawer and its buttons.
        _toolTip_StartPlacing = Node.Put("Tip", 230, -312, 290, 56);
        _toolTip_StartPlacing.AddBox(Styles.Capsule with { Corner = 20 }).Hits = false;
        _toolTip_StartPlacing.Fill("Words").Write("Tap or stroke the grid", TextStyle.Strong, Align.Middle).Wrap = false;
        // Remembered before any animation moves the tip, so that ShowTip can start from and return
        // to the same place.
        _tipRest = _toolTip_StartPlacing.Box.Place;
        HideTip();
    }

    protected override void OnActivate()
    {
        base.OnActivate();
        ClearBrickSelections();
        _showTooltip = true;
    }

    public void ClearBrickSelections() => _assetPresetList.ClearSelections();

    protected override void OnItemClicked(ConfigurableMinigameAssetPreset clickedPreset)
    {
        if (_showTooltip)
            ShowTip();
        _showTooltip = false;
        // The panel receives the shared preset object itself, not a copy.
        _gameLabPanel.BrickSelectedAction(clickedPreset);
        ShowWholeGrid(clickedPreset);
    }

    /// <summary>Shrinks the drawer to one row of bricks, because a taller one would cover half of the grid.</summary>
    private void ShowWholeGrid(ConfigurableMinigameAssetPreset chosen)
    {
        // Only the medium mode is reduced; in other modes the drawer keeps its size and the list
        // its scroll position.
        if (_workspace.Drawer.GetDrawerMode() != GameLabDrawer.DrawerMode.Medium)
            return;
        _workspace.Drawer.SetDrawerMode(GameLabDrawer.DrawerMode.Small);
        // Comes after the mode change, so that the chosen brick is brought into view in the
        // smaller drawer.
        _assetPresetList.SnapToItem(chosen);
    }

    private void HideTip() => _toolTip_StartPlacing.On = false;

    private void ShowTip()
    {
        _toolTip_StartPlacing.On = true;
        // Slides the tip in from an offset of 20 units to its resting place.
        _toolTip_StartPlacing.PlaceTo(_tipRest, 1).From(_tipRest + new Vector2(0, 20)).Ease(Ease.OutQuad);
        CallLater(HideTip, 2);
    }
}

/// <summary>The player's favourite bricks and decorations.</summary>
[DrawerTab(typeof(BrickBreakerGameLabPanel), 3, "Saved", MaterialIconKind.Star)]
public sealed class DrawerPanel_BrickBreakerFavorites : DrawerPanel_BrickBlocks, IFavoritesDrawerPanel
{
    /// <summary>
    /// Starts empty, because the entries arrive through AddItem.
    /// </summary>
    protected override IReadOnlyList<PresetCategory> PresetCategories => [];

    public void AddItem(ConfigurableMinigameAssetPreset preset) => AddInFront(preset);

    public void ClearItems() => _assetPresets.Clear();

    protected override void OnItemClicked(ConfigurableMinigameAssetPreset clickedPreset)
    {
        // Bricks take the normal path of selecting and then stamping. Other presets are spawned at
        // once, so stamping is stopped and the brick selection cleared first; otherwise a brick
        // would still look chosen.
        if (clickedPreset is BrickPreset)
        {
            _gameLabPanel.EditingCanvas(false, true);
            base.OnItemClicked(clickedPreset);
            return;
        }
        _gameLabPanel.StopStampingBricks();
        ClearBrickSelections();
        _gameLabPanel.EditingCanvas(true, true);
        _workspace.SpawnWorkspaceItem(clickedPreset);
    }
}

[DrawerTab(typeof(BrickBreakerGameLabPanel), 2, "Decor", MaterialIconKind.Flower)]
public sealed class DrawerPanel_BrickBreakerDecorations : DrawerPanel_Decorations
{
    // The front layer, because the bricks would hide things in the back.
    protected override int Layer => 1;
}
