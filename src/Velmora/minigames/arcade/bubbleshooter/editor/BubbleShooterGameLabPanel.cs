/*
 * Turns taps and strokes on the level view into bubbles in the cells of a wall, and writes that
 * wall back into the stored level. The open drawer tab decides through its `Editing` value what a
 * touch does; `OnDrag` and `OnPointerUp` then pass places to `Touch`, which spawns, swaps,
 * recolours or erases. The map `placedBubbles` is the shared state: touches, camera, cell rings,
 * level checks and saving read it. `Build` makes the nodes, `OnStart` connects the events, and
 * `EarlySetupRoutine` has to set the grid before `LateSetupRoutine` sorts the spawned bubbles into
 * its cells.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Effect of a touch on the wall while a tab is open.</summary>
public enum BubbleEditing
{
    /// <summary>
    /// Also used for panels that are not an `IBubbleTab`. Items can be selected in this mode, and
    /// the shooter and aim line are visible.
    /// </summary>
    Nothing,
    Bubbles,
    /// <summary>
    /// Taps give or take powers. Strokes count here just for the eraser.
    /// </summary>
    Powers,
    /// <summary>
    /// Touches leave the wall as it is, yet it is framed and fully opaque as in the painting modes.
    /// </summary>
    Style,
}

/// <summary>A tab of the bubble shooter's editor that sets the effect of touches.</summary>
public interface IBubbleTab
{
    /// <summary>
    /// `OnDrawerPanelChanged` reads this and hands it to `Edit`, so a tab whose answer varies is
    /// not asked again until that method runs again.
    /// </summary>
    BubbleEditing Editing { get; }
}

/// <summary>Editor of the bubble shooter: paint a wall, give it powers and choose its look.</summary>
public sealed class BubbleShooterGameLabPanel : GameLabPanel<MG_BubbleShooter.BubbleShooterConfig>
{
    public const string Template = "Minigames/bubbleshooter/GameLabPanel";

    /// <summary>Distance between the points of a stroke, so that a quick finger leaves no gaps.</summary>
    private const float StrokeStep = 30;

    /// <summary>
    /// `ShooterPlace` is the height the camera looks at while the shooter's tab is open. It is
    /// separate from `BubbleShooterTemplate.ShooterPlace`, where the shooter stands.
    /// </summary>
    private const float Faded = 0.2f,
        FadeTime = 0.25f,
        ShooterPlace = -950;

    /// <summary>Half the height of the view for a small wall. A tall wall is shown from farther away.</summary>
    private const float Closest = 850;

    /// <summary>Distance from the middle of the highest row to the upper edge of the beam.</summary>
    private const float Beam = 94;
    private const string NoBubbles = "Your level has no bubbles.\n\n<b>Add</b> bubbles to enable Matches.";
    private const string OnlyPowers = "Your level only has Power Bubbles.\n\n<b>Add</b> Non-Power Bubbles to enable Matches.";
    /// <summary>
    /// `Refusal` compares its message with this text to decide whether to point at bubbles, so the
    /// three messages have to stay different.
    /// </summary>
    private const string Floating = "Not all bubbles in your level are connected.\n\nPlease make sure no bubbles are floating.";

    [Inject]
    private readonly IMiniGameSoundManager _soundManager = null!;

    /// <summary>
    /// Keyed by `BubbleKey` of the cell, which has to agree with the bubble's `Coordinates`.
    /// `Enter` adds entries and `Forget` removes them.
    /// </summary>
    private readonly SlotMap<string, IBubbleObject> placedBubbles = new();
    /// <summary>
    /// Keys of cells whose new bubble is still being made. They are not in `placedBubbles` yet, so
    /// this set stops a second spawn into the same cell.
    /// </summary>
    private readonly HashSet<string> _underWay = [];

    private Toggle _paintToggle = null!,
        _eraseToggle = null!,
        _cameraPanToggle = null!,
        _bubblesDisplayToggle = null!;
    private BubbleShooterBackground _bubbleShooterBackground = null!;
    private BubbleShooterShooterAsset _shooter = null!;
    private CeilingMinigameAsset _ceilingAsset = null!;
    private ArtSlot _lineAsset = null!;
    private OpacityGroup _bubblesParent = null!;
    private Node _bubbles = null!,
        _cells = null!;
    private SpritePicture _bubbleColorPreview = null!;

    private BubbleGrid _grid = BubbleGrid.Stock;
    private BubbleEditing _editing;
    private ConfigurableMinigameAssetInfo _lineInfo = new() { key = BubbleShooterLineAsset.Stock };
    /// <summary>
    /// Shared by the tabs for bubbles, powers and favourites, so the last selection made in one of
    /// them is what a touch applies.
    /// </summary>
    private BubblePreset _stampingPreset = BubblePaints.Kinds[0];
    private string _bubbleStyle = BubbleArt.Stock;
    private Rgba _bubbleColor = BubblePaints.Colors[0],
        _secondColor = BubblePaints.Colors[2];
    private FingerStroke _stroke = null!;
    /// <summary>
    /// The last view that `ResetCamera` chose for the wall. `FollowWall` compares the camera with
    /// it to notice that the maker has zoomed.
    /// </summary>
    private (float Size, Vector2 Place) _shown;
    /// <summary>
    /// Bubbles given since a finger was last lifted, which sets the pitch of the next sound.
    /// </summary>
    private int _painted;

    public SlotMap<string, IBubbleObject> PlacedBubbles => placedBubbles;
    public BubbleGrid Grid => _grid;

    private CameraPanZoom Camera => _workspace.CameraPanZoom;

    // ---- set-up

    protected override void OnStart()
    {
        base.OnStart();
        _gameLabDrawer.TabChangeCallback(OnDrawerPanelChanged);
        _gameLabDrawer.ModeChanged += () => ResetCamera(true);
        _bubblesDisplayToggle.Changed += ChangeBubbleLayerAlpha;
        // With the hand tool one finger pans. Without it panning takes two, which leaves a single
        // finger free to paint.
        _cameraPanToggle.Changed += on => Camera.PanRequiresMultitouch(!on);
        _stroke = new(_workspace.LevelCamera, StrokeStep);
        Camera.NotifyOnPointerUp(OnPointerUp);
        Camera.NotifyOnDrag(OnDrag);
        // The cell is freed through this event, so code that destroys an item does not touch
        // `placedBubbles` itself.
        _workspace.OnItemDestroyed += Forget;
    }

    protected override async Task EarlySetupRoutine(MG_BubbleShooter.BubbleShooterConfig config)
    {
        placedBubbles.Clear();
        // Made before anything asks for a position: the ceiling below and the cells in
        // `LateSetupRoutine` depend on this bubble size.
        _grid = new(config.bubbleWidth, config.bubbleHeight);
        _bubbleStyle = config.bubbleStyle;
        _lineInfo = new(config.lineAssetInfo);
        // The ceiling ends half a bubble above the middle of the top row. With a width of 80 that
        // is 40 units higher.
        _ceilingAsset.LowerEdge = _grid.GetLocalPositionBasedOnRowCol(0, BubbleGrid.defaultTopRow).Y + _grid.Width / 2;
        var drawer = _gameLabDrawer;
        drawer.GetPanel<DrawerPanel_Bubbles>()!.Setup(_bubbleColor, _secondColor, _stampingPreset);
        drawer.GetPanel<DrawerPanel_BubbleShooterStyles>()!.Setup(_bubbleStyle);
        drawer.GetPanel<DrawerPanel_BubbleShooterSettings>()!.Setup(config);
        var looks = drawer.GetPanel<DrawerPanel_BubbleShooterBackground>()!;
        looks.Setup(config.backgroundConfig, changed => _ = _bubbleShooterBackground.Setup(changed));
        looks.SetUpCeiling(config.ceilingConfig, changed => _ = _ceilingAsset.Setup(changed));
        var shooter = drawer.GetPanel<DrawerPanel_BubbleShooterShooter>()!;
        shooter.SetUpShooter(config.shooterConfig, changed => _ = _shooter.Setup(changed));
        shooter.SetUpLine(_lineInfo, changed => _ = ShowLine(changed));
        // The four looks load side by side, and the routine ends when the last one is ready.
        await Task.WhenAll(
            _bubbleShooterBackground.Setup(config.backgroundConfig),
            _ceilingAsset.Setup(config.ceilingConfig),
            _shooter.Setup(config.shooterConfig),
            ShowLine(_lineInfo)
        );
    }

    /// <summary>Puts the bubbles into their cells. A cell keeps the first one.</summary>
    protected override Task LateSetupRoutine(MG_BubbleShooter.BubbleShooterConfig config)
    {
        // Walks over a copy, because destroying an item below may change the workspace's own list.
        foreach (var item in _workspace.SpawnedItems.OfType<BubbleObjectWorkspaceItem>().ToList())
        {
            // The cell follows from the stored position. Two bubbles that snap to the same cell
            // collide here, and the later one is destroyed.
            var cell = _grid.CellAt(item.bubbleObject.bubbleObjectConfig.localPosition);
            if (!Enter(item.bubbleObject, cell))
                _workspace.DestroyWorkspaceItem(item);
        }
        // A level that is not fresh keeps its open panel, so the mode is applied again to the new
        // wall.
        if (_isFreshSetup)
            _workspace.OpenToolPanel<DrawerPanel_Bubbles>();
        else
            OnDrawerPanelChanged(_gameLabDrawer.CurrentPanel);
        return Task.CompletedTask;
    }

    /// <summary>
    /// Records the bubble under its cell and tells it its coordinates. If the cell is taken or
    /// outside the wall, it returns false and changes nothing, and the caller has to destroy the
    /// bubble.
    /// </summary>
    private bool Enter(IBubbleObject bubble, (int X, int Y) cell)
    {
        var key = BubbleShooterHelper.BubbleKey(cell);
        if (!MayHold(cell) || placedBubbles.ContainsKey(key))
            return false;
        bubble.Coordinates = cell;
        placedBubbles[key] = bubble;
        return true;
    }

    /// <summary>
    /// Row 0 is the lowest and `defaultTopRow` the highest, both included. `BubbleGrid.Has` decides
    /// about the cell as such.
    /// </summary>
    private static bool MayHold((int X, int Y) cell) => BubbleGrid.Has(cell) && cell.Y is >= 0 and <= BubbleGrid.defaultTopRow;

    private void Forget(GameLabWorkspaceItem item)
    {
        if (item is not BubbleObjectWorkspaceItem { bubbleObject: var bubble })
            return;
        var key = BubbleShooterHelper.BubbleKey(bubble.Coordinates);
        // A bubble that `Enter` refused may carry coordinates of a cell that belongs to another.
        // Comparing the bubbles themselves keeps the rightful entry in the map.
        if (placedBubbles.TryGetValue(key, out var there) && there == bubble)
            placedBubbles.Remove(key);
    }

    private async Task ShowLine(ConfigurableMinigameAssetInfo line)
    {
        // Remembered before the art loads, because `GenerateConfig` takes the key of the line from
        // here.
        _lineInfo = new(line);
        await _lineAsset.Show(_lineInfo);
        if (_lineAsset.Art is not BubbleShooterLineAsset shown)
            return;
        var from = BubbleShooterTemplate.ShooterPlace;
        // Draws a sample shot with one bounce. From x 0 the first leg goes 337.5 across and 330
        // up, the second 112.5 back and 110 up. Both have a ratio of about 1.02, so the angles
        // mirror each other.
        shown.Line.Waypoints = [from, new(337.5f, from.Y + 330), new(225, from.Y + 440)];
    }

    // ---- modes

    private void OnDrawerPanelChanged(DrawerPanel? panel)
    {
        // A power or a favourite may have replaced the preset in the meantime, so the tab brings
        // its own kind back.
        if (panel is DrawerPanel_Bubbles bubbles)
            _stampingPreset = bubbles.Kind;
        Edit((panel as IBubbleTab)?.Editing ?? BubbleEditing.Nothing);
    }

    private void Edit(BubbleEditing editing)
    {
        // Stored first, because `ResetCamera` at the end chooses the view by this field.
        _editing = editing;
        var paints = _editing is BubbleEditing.Bubbles or BubbleEditing.Powers;
        foreach (var tool in (ReadOnlySpan<Toggle>)[_paintToggle, _eraseToggle, _cameraPanToggle])
            tool.Node.On = paints;
        // Going back to the brush keeps an eraser or hand chosen on one tab from acting on the
        // next.
        _paintToggle.IsOn = true;
        _cells.On = paints;
        // The colour in hand matters just for painting. Its parent node is switched, so the round
        // background disappears with it.
        _bubbleColorPreview.Node.Parent!.On = _editing == BubbleEditing.Bubbles;
        // The other tabs edit the surroundings of the wall, so its bubbles fade.
        var onCanvas = _editing == BubbleEditing.Nothing;
        _bubblesDisplayToggle.Node.On = onCanvas;
        // Set silently because the next line starts the fade itself. The toggle's event would
        // start it a second time.
        _bubblesDisplayToggle.SetSilently(!onCanvas);
        ChangeBubbleLayerAlpha(!onCanvas);
        _shooter.Node.On = _lineAsset.Node.On = onCanvas;
        _workspace.SelectionsEnabled = onCanvas;
        // Comes after the brush is switched on, since that can release the hand tool, whose
        // handler sets the same rule. On tabs without painting one finger may pan.
        Camera.PanRequiresMultitouch(paints);
        ResetCamera(true);
    }

    private void ChangeBubbleLayerAlpha(bool shown) => _bubblesParent.FadeTo(shown ? 1 : Faded, FadeTime);

    /// <summary>Shows the wall between the head of the page and the tools. On the canvas everything is where it is in play.</summary>
    protected override void ResetCamera(bool animate)
    {
        if (_editing == BubbleEditing.Nothing)
        {
            Camera.LookAt(
                new(0, _gameLabDrawer.CurrentPanel is DrawerPanel_BubbleShooterShooter ? ShooterPlace : 0),
                Look.Height / 2,
                animate
            );
        }
        else if (_workspace.FreeShare > GameLabWorkspace.Tools)
        {
            // Reached when the drawer leaves more room than the tools take. `ViewOfWall` divides
            // by that difference, so it has to be above zero here.
            _shown = ViewOfWall();
            _workspace.LookAboveDrawer(_shown.Place, _shown.Size, animate);
        }
    }

    /// <summary>
    /// View of the whole wall with a free row below it. If the wall is too tall, it shows the lower end, where the wall grows.
    /// </summary>
    private (float Size, Vector2 Place) ViewOfWall()
    {
        var wall = WorldRoot.Of(_bubbles).PlaceOf(_bubbles).Y;
        // An empty wall counts as if its lowest bubble were in the top row, so the view starts
        // below the ceiling.
        var lowest = placedBubbles.Count > 0 ? placedBubbles.Min(entry => entry.Value.Coordinates.Y) : BubbleGrid.defaultTopRow;
        var top = HeightOf(BubbleGrid.defaultTopRow) + Beam;
        // One row below the lowest bubble stays visible for painting on, but not below row 0. Half
        // a height more reaches the lower edge of that row.
        var bottom = HeightOf(Math.Max(lowest - 1, 0)) - _grid.Height / 2;
        var free = _workspace.FreeShare - GameLabWorkspace.Tools;
        // The smaller the part above the drawer, the farther away the camera may go. If the drawer
        // covers half the page, the limit is `Look.Height`, unless `Closest` is larger. It is at
        // least `Closest`, which `Clamp` needs.
        var farthest = MathF.Max(Closest, Look.Height / 2 / (1 - _gameLabDrawer.TargetNormalizedHeight));
        // `size` is half the height of the view, so the free part shows 2 * free * size. A wall of
        // 800 with half the view free needs 800 and gets 850; one of 900 gets 900 if `farthest`
        // allows it.
        var size = Math.Clamp((top - bottom) / (2 * free), Closest, farthest);
        // The first value puts the top of the wall at the upper edge, the second its lower end at
        // the lower edge. With top 1000, bottom 200, free 0.5 and size 850 they are 575 and 625:
        // the top is aligned and spare room lies below. With a bottom of -1000 they are 575 and
        // -575, so the lower end wins.
        var middle = MathF.Min(top - free * size, bottom + free * size);
        // Looking lower by the share of the tools moves the wall up on the page, clear of them.
        return (size, new(0, middle - GameLabWorkspace.Tools * size));

        float HeightOf(int row) => wall + _grid.GetLocalPositionBasedOnRowCol(0, row).Y;
    }

    /// <summary>Moves the view when the wall has grown behind the tools, unless the maker has changed the view.</summary>
    private void FollowWall()
    {
        // A stroke is not disturbed; `OnPointerUp` calls this again once it has ended. A size
        // other than the remembered one means the maker has zoomed, except while the camera is
        // still moving to its goal.
        if (_stroke.IsUnderWay || _workspace.LevelCamera.Size != _shown.Size && !Tweens.Any(Camera))
            return;
        var (size, place) = ViewOfWall();
        // The view moves just outwards or downwards, so erasing the lowest bubbles does not make
        // it jump back.
        if (size > _shown.Size || size == _shown.Size && place.Y < _shown.Place.Y)
            ResetCamera(true);
    }

    /// <summary>Selects the bubble to paint with, or the power to give.</summary>
    public void AssignStampingPreset(BubblePreset preset)
    {
        _stampingPreset = preset;
        _paintToggle.IsOn = true;
    }

    /// <summary>Switches between painting bubbles and placing decorations, because the favourites contain both.</summary>
    public void IsSpawningBubbles(bool isOn) => Edit(isOn ? BubbleEditing.Bubbles : BubbleEditing.Nothing);

    /// <summary>Paints with a favourite bubble in its own colours.</summary>
    public void TakeFavorite(BubblePreset favorite)
    {
        var art = ConfigurableMinigameAssetManager.ReadConfigJson<MultiTintableMinigameAsset.Config>(
            favorite.config.artAssetInfo?.configJson
        );
        // A favourite with one colour keeps the current second colour, and one without colours
        // leaves both as they were.
        if (art?.tintColors is [var first, .. var more])
            (_bubbleColor, _secondColor) = (first, more is [var second, ..] ? second : _secondColor);
        // Sets the preview directly. `ChangeBubbleColor` would push the former colour into second
        // place and spoil a favourite's own pair.
        _bubbleColorPreview.Color = _bubbleColor;
        AssignStampingPreset(favorite);
    }

    /// <summary>Sets up the star that adds the selected bubble to the favourites.</summary>
    public void OfferToKeep(ConfigurableAssetPropertyControl_Favorite star) =>
        star.Setup("", null, () => (GameLabFavoriteIcon.Default, null), chosen => KeepBubble(chosen.icon));

    private void KeepBubble(GameLabFavoriteIcon badge)
    {
        // A favourite belongs to no cell, so its record has the default position. `SpawnBubble`
        // writes a new record with the real place.
        var record = ConfigurableMinigameAssetManager.GetConfigJson(Record(_stampingPreset, default, _bubbleColor));
        _workspace.AddFavorite(_stampingPreset.As(badge, record));
        Frames.Next(_workspace.OpenFavoritesPanel);
    }

    /// <summary>Selects a colour. The colour before it becomes the second one of bubbles with two colours.</summary>
    public void ChangeBubbleColor(Rgba color)
    {
        // From red with blue, choosing green gives green with red. Choosing green again changes
        // nothing; without this test both colours would become green.
        if (color != _bubbleColor)
            (_bubbleColor, _secondColor) = (color, _bubbleColor);
        _bubbleColorPreview.Color = color;
        _gameLabDrawer.GetPanel<DrawerPanel_Bubbles>()!.Choose(color, _secondColor);
        _paintToggle.IsOn = true;
    }

    /// <summary>Changes the art of all bubbles, but keeps their colours.</summary>
    public void ChangeBubbleStyle(string bubbleStyle)
    {
        // `Record` reads this field, so bubbles painted later get the same style.
        _bubbleStyle = bubbleStyle;
        foreach (var (_, bubble) in placedBubbles)
        {
            // This stores the current colours in the record.
            bubble.GetConfigJson();
            var record = bubble.bubbleObjectConfig;
            if (record.artAssetInfo is not { key: { } key } art)
                continue;
            // The key alone changes to the new style. The rest of the art record, with the colours
            // just stored, is carried over.
            record.artAssetInfo = new(art) { key = BubbleArt.InStyle(key, bubbleStyle) };
            _ = bubble.ProcessConfig();
        }
    }

    // ---- touches

    private void OnPointerUp(bool wasDragging, bool wasOneOfTwo, PointerEvent finger)
    {
        // Has to end before `FollowWall`, which does nothing while a stroke is under way.
        _stroke.End();
        _painted = 0;
        FollowWall();
        // `OnDrag` has already handled a drag, so lifting the finger must not count as a tap as
        // well. Pinches, panning and dragged items are not taps either.
        if (wasDragging || wasOneOfTwo || _cameraPanToggle.IsOn || _workspace.ItemIsDragging)
            return;
        if (_editing is BubbleEditing.Bubbles or BubbleEditing.Powers)
            Touch(_workspace.LevelCamera.FromScreen(finger.World), isTap: true);
    }

    private void OnDrag(bool isOneOfTwo, PointerEvent finger)
    {
        // A stroke can touch one bubble at several points. Powers toggle, so they would flip on
        // and off along it; erasing has no such problem.
        if (
            isOneOfTwo
            || _cameraPanToggle.IsOn
            || _editing != BubbleEditing.Bubbles && !(_editing == BubbleEditing.Powers && _eraseToggle.IsOn)
        )
        {
            return;
        }

        foreach (var place in _stroke.MoveTo(finger))
            Touch(place, isTap: false);
    }

    private void Touch(Vector2 place, bool isTap)
    {
        // The grid counts from the bubble layer, so the layer's place in the world is subtracted
        // before snapping to a cell.
        _grid.GetSnappedBubbleLocalPosition(place - WorldRoot.Of(_bubbles).PlaceOf(_bubbles), out var column, out var row);
        var cell = (column, row);
        placedBubbles.TryGetValue(BubbleShooterHelper.BubbleKey(cell), out var there);
        // Comes before the modes are told apart, so the eraser works on the Powers tab too.
        if (_eraseToggle.IsOn)
        {
            if (there != null)
                Erase(there);
        }
        else if (there == null)
        {
            // Powers need a bubble to act on. An empty cell brings up the hint when the whole wall
            // is empty, and otherwise nothing happens.
            if (_editing == BubbleEditing.Bubbles)
                SpawnBubble(cell, _stampingPreset, _bubbleColor);
            else if (placedBubbles.Count == 0)
                _gameLabDrawer.CurrentPanel?.ShowToolTip("First, create a bubble from the Bubbles tab");
        }
        else if (_editing == BubbleEditing.Powers)
        {
            TogglePower(there);
        }
        else if (isTap && !there.HasPower && there.BubbleType != _stampingPreset.config.bubbleObjectType)
        {
            // Changing the kind takes a tap. A stroke over finished bubbles goes on to the colour
            // branches below, and a bubble with a power keeps it.
            SpawnBubble(cell, _stampingPreset, _bubbleColor, there);
        }
        else if (there.IsMultiColored && _stampingPreset.config.bubbleObjectType == BubbleObjectType.MultiColoredBubble)
        {
            // Nothing to change, so there is no bounce or sound either. Without this, a slow
            // stroke would repeat them at each point.
            if ((there.BubbleColor, there.SecondBubbleColor) == (_bubbleColor, _secondColor))
                return;
            there.ChangeBubbleColors(_bubbleColor, _secondColor);
            Give(there);
        }
        else if (!there.IsNegativePower && there.BubbleColor != _bubbleColor)
        {
            // Harmful bubbles do not get here, because their colour is a fixed one.
            there.ChangeBubbleColor(_bubbleColor);
            Give(there);
        }
    }

    /// <summary>Gives the bubble the selected power. If it already has that power, it becomes a plain bubble.</summary>
    private void TogglePower(IBubbleObject bubble)
    {
        // The former colour of a stored harmful bubble is unknown, so it gets the selected one.
        var color =
            ItemOf(bubble).LastNonNegativeColor is { A: > 0 } before ? before
            : bubble.IsNegativePower ? _bubbleColor
            : bubble.BubbleColor;
        // A red bubble made harmful remembers red in `LastNonNegativeColor`. Tapping it again with
        // the same power selects the plain kind and red, so the second tap undoes the first.
        // Another selected power replaces the present one directly.
        var preset = bubble.BubbleType == _stampingPreset.config.bubbleObjectType ? BubblePaints.Kinds[0] : _stampingPreset;
        SpawnBubble(bubble.Coordinates, preset, color, bubble);
    }

    private BubbleObjectWorkspaceItem ItemOf(IBubbleObject bubble) => bubble.AssetGameObject.Get<BubbleObjectWorkspaceItem>()!;

    /// <summary>Adds a bubble.</summary>
    /// <param name="instead">Bubble to replace. It is removed only when the new one exists, so that none is lost.</param>
    private async void SpawnBubble((int X, int Y) cell, BubblePreset preset, Rgba color, IBubbleObject? instead = null)
    {
        var key = BubbleShooterHelper.BubbleKey(cell);
        // `Add` returns false for a cell that is already waiting for a bubble, as when a stroke
        // crosses it twice during loading.
        if (!MayHold(cell) || !_underWay.Add(key))
            return;
        var record = Record(preset, _grid.GetLocalPositionBasedOnRowCol(cell.X, cell.Y), color);
        // Touches go on during this wait, so the wall may be different afterwards. That is why
        // `Enter` checks the cell again.
        var made = await _workspace.SpawnWorkspaceItem(
            new ConfigurableMinigameAssetInfo { key = preset.key, configJson = Json.Write(record) }
        );
        _underWay.Remove(key);
        // If nothing usable was made, the method stops before the old bubble is removed.
        if (made is not BubbleObjectWorkspaceItem item)
            return;
        // `Enter` refuses an occupied cell, so the old bubble has to leave the map first, by way
        // of `Forget`.
        if (instead != null)
            _workspace.DestroyWorkspaceItem(ItemOf(instead));
        if (!Enter(item.bubbleObject, cell))
        {
            _workspace.DestroyWorkspaceItem(item);
            return;
        }
        // The bubble itself shows the harmful colour, so the colour it had is kept on the item for
        // `TogglePower`.
        if (BubblePaints.IsHarmful(preset))
            item.LastNonNegativeColor = color;
        _workspace.AddAssetPreset(item, preset);
        Give(item.bubbleObject);
        FollowWall();
    }

    /// <summary>
    /// Writes a bubble in its stored form. Harmful kinds ignore the given colour, kinds with two
    /// colours add the current `_secondColor`, and the rest get the given colour alone.
    /// </summary>
    private BubbleObjectConfig Record(BubblePreset preset, Vector2 place, Rgba color) =>
        new()
        {
            localPosition = place,
            bubbleObjectType = preset.config.bubbleObjectType,
            artAssetInfo = BubbleArt.Of(
                preset.key,
                _bubbleStyle,
                BubblePaints.IsHarmful(preset) ? [BubblePaints.HarmfulColor]
                    : preset.config.bubbleObjectType == BubbleObjectType.MultiColoredBubble ? [color, _secondColor]
                    : [color]
            ),
        };

    /// <summary>Bounces the bubble. The sound rises along a stroke.</summary>
    private void Give(IBubbleObject bubble)
    {
        bubble.AssetGameObject.PunchScale(-0.1f, 0.2f, 3, 0.3f);
        // The first bubble sounds at pitch 1 and the second at 1.04. From the seventeenth on it
        // stays at 1.64.
        _soundManager.PlaySound("bubblePop", 1 + MathF.Min(_painted++, 16) * 0.04f);
    }

    private void Erase(IBubbleObject bubble)
    {
        var node = bubble.AssetGameObject;
        // The map is not changed here; `Forget` does that when the workspace reports the item as
        // destroyed.
        _workspace.DestroyWorkspaceItem(ItemOf(bubble), node.ScaleTo(0, 0.15f));
        _soundManager.PlaySound("SFX_BubbleHit");
    }

    // ---- the level as it is stored

    protected override MG_BubbleShooter.BubbleShooterConfig GenerateConfig(bool forPreview)
    {
        // Starts from the stored level, so values that nothing below sets keep what they had.
        var config = StoredConfig;
        (config.ceilingConfig, config.backgroundConfig) = (_ceilingAsset.config!, _bubbleShooterBackground.config!);
        (config.shooterConfig, config.lineAssetInfo) = (_shooter.config!, new() { key = _lineInfo.key });
        // `Max` throws on an empty sequence, so an empty wall keeps the stored row.
        if (placedBubbles.Count > 0)
            config.topRow = placedBubbles.Max(entry => entry.Value.Coordinates.Y);
        config.bubbleStyle = _bubbleStyle;
        var settings = _gameLabDrawer.GetPanel<DrawerPanel_BubbleShooterSettings>()!;
        (config.randomPowerPercent, config.colorControl) = (settings.RandomPowerPercent, settings.ColorControl);
        config.levelAssets = PlacedAssets();
        return config;
    }

    protected override List<ConfigurableMinigameAsset> GenerateAssetListForManifest() =>
        [
            .. base.GenerateAssetListForManifest(),
            _bubbleShooterBackground,
            .. _lineAsset.Art is { } line ? [line] : Array.Empty<ConfigurableMinigameAsset>(),
        ];

    protected override List<ConfigurableMinigameAssetInfo> GetLevelAssetsFromConfig() => StoredConfig.levelAssets;

    /// <summary>
    /// Null means that the wall is fit for play. Otherwise it holds the message and the action of
    /// its button.
    /// </summary>
    private AllowActionResponse? Refusal
    {
        get
        {
            var bubbles = placedBubbles.Select(entry => entry.Value).ToList();
            var floating = BubbleShooterHelper.FindFloatingClusters(placedBubbles, BubbleGrid.defaultTopRow);
            // The empty wall is tested first, because `TrueForAll` is true for an empty list and
            // would give the message about powers instead.
            var help =
                bubbles.Count == 0 ? NoBubbles
                : bubbles.TrueForAll(bubble => bubble.HasPower) ? OnlyPowers
                : floating.Count > 0 ? Floating
                : null;
            return help == null
                ? null
                : new(
                    false,
                    help,
                    "Add bubbles",
                    "",
                    answer =>
                    {
                        if (answer != 0)
                            return;
                        _workspace.OpenToolPanel<DrawerPanel_Bubbles>();
                        // Waits a frame after opening the panel. The bubbles are those found when
                        // the refusal was made; they are not searched for again.
                        if (help == Floating)
                            Frames.Next(() => Point(floating.SelectMany(group => group)));
                    }
                );
        }
    }

    /// <summary>Shows which bubbles are not connected, and how to fix it.</summary>
    private void Point(IEnumerable<IBubbleObject> floating)
    {
        foreach (var bubble in floating)
            bubble.AssetGameObject.PunchScale(0.25f, 1.5f, 3, 0.5f);
        Controls.ToolTips.SetToolTipText("Paint a way from these bubbles up to the roof");
    }

    /// <summary>
    /// The wall is checked first, and the general requirements are asked when it passes.
    /// </summary>
    protected override AllowActionResponse MeetsDuelRequirements() => Refusal ?? base.MeetsDuelRequirements();

    protected override AllowActionResponse MeetsPublishRequirements() => Refusal ?? base.MeetsPublishRequirements();

    // ---- the scene

    [Template(Template)]
    private static Node Build()
    {
        var panel = GameLabPanelControls.Build<BubbleShooterGameLabPanel>();
        var workspace = panel.Controls.Workspace;
        var world = workspace.SceneContent;
        panel._bubbleShooterBackground = BubbleShooterBackground.Build(world);
        // The editor can show more than the screen of a round.
        panel._bubbleShooterBackground.Node.Scale = new(1.5f);
        panel._bubbleShooterBackground.Node.Find("Gradient")!.Add<SkyInView>().Workspace = workspace;
        var spawner = BubbleShooterTemplate.BuildWall(world, out var layer, out panel._ceilingAsset);
        workspace.LevelSpawner = spawner;
        panel._bubbles = spawner._bubblesLayer;
        workspace._defaultItems.Add(panel._ceilingAsset.Node.Add<CeilingWorkspaceItem>());
        panel._bubblesParent = panel._bubbles.Add<OpacityGroup>();
        // Index 0 puts the rings behind the other children, so bubbles cover them.
        panel._cells = new Node("Cells", spawner.Node.Parent!) { Index = 0 };
        panel._cells.Add<BubbleCells>()._editor = panel;
        panel._lineAsset = world.PutMiddle("AimLine", default, 0).Add<ArtSlot>();
        panel._shooter = BubbleShooterShooterAsset.Build(world, BubbleShooterTemplate.ShooterPlace);

        // Hand, eraser and brush share this group, so choosing one releases the others. The eye
        // toggle stays outside, as it is no tool.
        var tools = new ToggleGroup();
        panel.Controls.Node.Add(tools);
        panel._bubblesDisplayToggle = panel.Controls.AddToggle(MaterialIconKind.Eye);
        panel._cameraPanToggle = Tool(MaterialIconKind.HandBackRight);
        panel._eraseToggle = Tool(MaterialIconKind.Eraser);
        panel._paintToggle = Tool(MaterialIconKind.Brush);
        panel._paintToggle.IsOn = true;
        // Shows the selected colour.
        var hand = panel.Controls.Node.Find("LowBar")!.Put("Hand", 488, 8, 76, 76);
        hand.AddBox(new BoxStyle { Fill = Look.Well, Corner = 38 }).Hits = false;
        panel._bubbleColorPreview = BubbleArt.On(hand.Fill("Bubble", 9));
        panel._bubbleColorPreview.Color = panel._bubbleColor;
        return panel.Node;

        Toggle Tool(MaterialIconKind sign)
        {
            var toggle = panel.Controls.AddToggle(sign);
            toggle.Group = tools;
            return toggle;
        }
    }
}

/// <summary>
/// Fits the gradient of the sky between the head of the page and the drawer, wherever the camera is. A round shows all its colours.
/// </summary>
public sealed class SkyInView : Component
{
    /// <summary>Heights of the page's head, and of the part behind the drawer.</summary>
    private const float Head = 100,
        Under = 50;

    internal GameLabWorkspace Workspace { get; set; } = null!;

    protected override void OnLate()
    {
        var camera = Workspace.LevelCamera;
        // Measured from the bottom of the page. With a height of 1600 and 700 covered, the
        // gradient runs from 650 to 1500, so it is 850 tall and its middle lies 275 above that of
        // the page.
        var (low, high) = (Workspace.CoveredHeight - Under, Renderer.Height - Head);
        Node.Box.Pin(0.5f, 0.5f);
        Node.Box.Size = new(Renderer.Width, high - low);
        // Turns page units into world units, then cancels the parent's enlargement. Camera size
        // 1200 on a height of 1600 gives 1.5, which a parent scaled by 1.5 brings back to 1.
        Node.Scale = new(2 * camera.Size / Renderer.Height / Node.Parent!.Scale.X);
        WorldRoot.Of(Node).Put(Node, camera.FromScreen(new(0, (low + high - Renderer.Height) / 2)));
    }
}

/// <summary>Rings where bubbles may be painted.</summary>
public sealed class BubbleCells : Graphic
{
    private const float Size = 66,
        Faint = 0.12f;

    /// <summary>
    /// Centred on zero, so moving the canvas to a cell's middle is enough to place the ring.
    /// </summary>
    private static readonly SkiaSharp.SKRect Ring = new(-Size / 2, -Size / 2, Size / 2, Size / 2);

    private readonly Sprite? _ring = Sprites.Get("bubbles/cell");
    private SpriteImage _image;

    internal BubbleShooterGameLabPanel _editor = null!;

    /// <summary>
    /// Touches pass through the rings.
    /// </summary>
    public BubbleCells() => Hits = false;

    // Always draw it, because the wall is larger than this node.
    public override float Overflow => -1;

    // Cells are painted again when a bubble is added or removed.
    protected override bool TellsChanges => true;

    public override void Draw(SkiaSharp.SKCanvas canvas, float width, float height, float alpha)
    {
        var (grid, seen) = (_editor.Grid, canvas.LocalClipBounds);
        for (var row = BubbleGrid.defaultTopRow; row >= 0; row--)
        {
            for (var column = 0; column < BubbleGrid.totalColumns; column++)
            {
                var place = grid.GetLocalPositionBasedOnRowCol(column, row);
                // Grid heights grow upwards and canvas heights downwards, hence the minus. Cells
                // more than a ring's size out of view are skipped: with a top of -400, a cell at
                // height 500 lies at -500, beyond -466.
                if (!BubbleGrid.Has((column, row)) || -place.Y > seen.Bottom + Size || -place.Y < seen.Top - Size)
                    continue;
                if (_editor.PlacedBubbles.ContainsKey(BubbleShooterHelper.BubbleKey(column, row)))
                    continue;
                // Saving and restoring keeps the shift of one cell from adding to the next.
                canvas.Save();
                canvas.Translate(place.X, -place.Y);
                _ring?.Draw(canvas, Ring, ref _image, alpha * Faint, Color);
                canvas.Restore();
            }
        }
    }
}
