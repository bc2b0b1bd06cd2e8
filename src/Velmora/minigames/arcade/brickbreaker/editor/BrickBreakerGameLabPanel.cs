/*
 * Runs the level editor of the brick breaker. Setup fills the drawer panels from the stored
 * config, and GenerateConfig gathers the edited values again. Most of the editing state hangs on
 * stampingBrickAssetPreset: BrickSelectedAction sets it, StopStampingBricks clears it, and both
 * then bring the tools, grid, camera and decorations into line. Taps arrive in OnPointerUp and
 * strokes in BeginStroke and OnDrag, and both lead to SpawnBrick or Erase. BrickGrid draws the
 * cells behind the bricks.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Editor of the brick breaker: choose a brick, tap or stroke the cells for it, and finish with the check mark.</summary>
public sealed class BrickBreakerGameLabPanel : GameLabPanel<MG_brickBreaker.BrickBreakerConfig>
{
    public const string Template = "Minigames/brickbreaker/GameLabPanel";

    private const float Dimmed = 0.55f,
        SwapTime = 0.3f;

    private const float StrokeStep = BrickBreakerTemplate.Cell / 2;

    /// <summary>Share of a cell by which a stroke may leave its row or column, because no stroke is perfectly straight.</summary>
    private const float Wobble = 0.4f;
    private const string NoBricks = "Your level has no bricks.\n\n<b>Add</b> bricks to enable Matches.";

    /// <summary>
    /// Cells that are occupied during the current stroke. BeginStroke empties the set and TakeCells
    /// fills it when it is first needed.
    /// </summary>
    private readonly HashSet<(int X, int Y)> _taken = [];
    /// <summary>
    /// Cell of the previous point of the stroke, or null before the first point, which is then
    /// taken as it is.
    /// </summary>
    private (int X, int Y)? _strokeCell;
    private Toggle _eraseToggle = null!,
        _handToggle = null!,
        _brickDisplayToggle = null!,
        _gridDisplayToggle = null!;
    private RaisedButton _stampingCheckMark = null!;
    private Node _grid = null!,
        _bricksHolder = null!,
        _decorationsFront = null!;
    private BrickBreakerLevelSpawner _spawner = null!;
    private BrickBreakerBackground _background = null!,
        _beyond = null!;
    private BrickBreakerPaddle _paddle = null!;
    /// <summary>
    /// The brick or other item to place, or null when nothing is being placed. ShareFinger and
    /// ShowGrid read it, so they have to run after each change.
    /// </summary>
    private ConfigurableMinigameAssetPreset? stampingBrickAssetPreset;
    private FingerStroke _stroke = null!;
    /// <summary>
    /// True while the view is on the paddle. It tells OnTabChanged to bring the bricks back, and
    /// keeps ClearDrawer from moving the view away.
    /// </summary>
    private bool isEditingPaddle;

    public BrickBreakerBall Ball { get; private set; } = null!;

    /// <summary>The maker need not play the level through before it counts as complete.</summary>
    public override bool RequiresPreview => false;

    private CameraPanZoom Camera => _workspace.CameraPanZoom;
    private static float ViewHeight => Look.Height;

    // ---- set-up

    protected override void OnStart()
    {
        base.OnStart();
        _stampingCheckMark.Clicked += () =>
        {
            CloseDrawerPanel();
            StopStampingBricks();
        };
        // The second argument keeps the switch visible, because the maker needs it to change back.
        _brickDisplayToggle.Changed += on => EditingCanvas(!on, false);
        _gridDisplayToggle.Changed += _ => ShowGrid();
        _handToggle.Changed += _ => ShareFinger();
        // While erasing, touches must not select bricks.
        _eraseToggle.Changed += on => LetThrough(_bricksHolder, on);
        _stroke = new(_workspace.LevelCamera, StrokeStep);
        Camera.NotifyOnPointerUp(OnPointerUp);
        Camera.NotifyOnBeginDrag(BeginStroke);
        Camera.NotifyOnDrag(OnDrag);
        // Keep the field in view.
        (Camera._maxDragDistanceX, Camera._maxDragDistanceY) = (Look.Width / 2, ViewHeight / 2);
        _gameLabDrawer.TabChangeCallback(OnTabChanged);
        _gameLabDrawer.ModeChanged += ClearDrawer;
    }

    protected override void OnShow()
    {
        _brickDisplayToggle.Node.On = false;
        base.OnShow();
    }

    protected override async Task EarlySetupRoutine(MG_brickBreaker.BrickBreakerConfig config)
    {
        // Must come first, because the drawer panels and the scene below take their values from
        // this config.
        config.ConvertOldValues();
        var drawer = _gameLabDrawer;
        var sky = drawer.GetPanel<DrawerPanel_BrickBreakerBackground>()!;
        sky.Setup(config.backgroundConfig, changed => _ = ShowSky(changed));
        // A picture of the maker's own needs both values, the picture and isSprite, before the sky
        // is set up again.
        sky.OnCustomBackgroundImageSelected = picture =>
        {
            (config.backgroundConfig.customArtAssetInfo, config.backgroundConfig.isSprite) = (picture, true);
            _ = ShowSky(config.backgroundConfig);
        };
        var looks = drawer.GetPanel<DrawerPanel_BrickBreakerPaddle>()!;
        looks.SetupPaddle(config.paddleConfig, changed => _ = _paddle.Setup(changed));
        looks.SetupBall(config.ballConfig, ShowBall);
        drawer.GetPanel<DrawerPanel_BrickBreakerSettings>()!.Setup(config);
        // Cleared before the next calls, since they derive the tools, the camera and the grid from
        // it. A brick selected earlier is thus not carried over into the new setup.
        stampingBrickAssetPreset = null;
        ShareFinger();
        ShowCheckmarkButton(false);
        _gridDisplayToggle.IsOn = false;
        ShowGrid();
        // The first setup is awaited as a whole, while the callbacks above start theirs without
        // waiting.
        await Task.WhenAll(ShowSky(config.backgroundConfig), _paddle.Setup(config.paddleConfig), Ball.Setup(config.ballConfig));
    }

    private Task ShowSky(BrickBreakerBackground.BrickBreakerBackgroundConfig sky) =>
        Task.WhenAll(_background.Setup(sky), _beyond.Setup(sky));

    /// <summary>Shows the changed ball, also inside the bricks that release balls.</summary>
    private void ShowBall(BrickBreakerBallConfig changed)
    {
        _ = Ball.Setup(changed);
        foreach (var brick in _workspace.SpawnedItems.Select(item => item.WorkspaceAsset).OfType<BallMultiplierBrickObject>())
        {
            // SetUpBalls takes no argument, so the record must hold the new look before the call.
            brick.Record.ballConfig = changed;
            brick.SetUpBalls();
        }
    }

    /// <summary>Keeps the bricks faded after a trial if the open tab edits the background or the decorations.</summary>
    protected override Task LateSetupRoutine(MG_brickBreaker.BrickBreakerConfig config)
    {
        // CurrentPanel may be null. That counts as any other tab, so the bricks are shown in full.
        MakeRoomFor(_gameLabDrawer.CurrentPanel);
        // Open the bricks, because an empty level has nothing to look at.
        if (_isFreshSetup && _workspace.SpawnedItems.Count == 0)
            _workspace.OpenToolPanel<DrawerPanel_BrickBlocks>();
        return Task.CompletedTask;
    }

    private void MakeRoomFor(DrawerPanel? panel) =>
        EditingCanvas(panel is DrawerPanel_BrickBreakerBackground or DrawerPanel_Decorations, true);

    private void OnTabChanged(DrawerPanel panel)
    {
        // This also ends stamping, whichever tab is opened, because EditingCanvas calls
        // StopStampingBricks.
        MakeRoomFor(panel);
        if (panel is DrawerPanel_BrickBreakerPaddle)
        {
            CenterOnPaddle();
        }
        else if (isEditingPaddle)
        {
            // Only the way out of the paddle tab moves the view back. A change between two other
            // tabs leaves the camera where the maker put it.
            isEditingPaddle = false;
            ShowBricks();
        }
    }

    // ---- the view

    protected override void ResetCamera(bool animate) => Camera.LookAt(default, ViewHeight / 2, animate);

    /// <summary>
    /// Runs when the drawer changes its mode, so that ShowBricks can choose the view that fits the
    /// new height. The paddle tab and the player's view keep their own camera.
    /// </summary>
    private void ClearDrawer()
    {
        // Keep the view when the settings of an item replace the drawer for a moment.
        if (!isEditingPaddle && !Camera.IsPlayersView && !_workspace.AttributesPanelIsOpen)
            ShowBricks();
    }

    /// <summary>Shows the bricks as in a round, or above a drawer that would cover some of them.</summary>
    private void ShowBricks()
    {
        var bricks = _workspace
            .SpawnedItems.Select(item => item.WorkspaceAsset)
            .OfType<IBrickObject>()
            .Select(brick => brick.brickObjectConfig);
        // Max and Min below would throw without bricks, so an empty level gets the plain view.
        // Decorations do not count, because the query takes nothing but bricks.
        if (_gameLabDrawer.GetDrawerMode() != GameLabDrawer.DrawerMode.Medium || !bricks.Any())
        {
            ResetCamera(true);
            return;
        }
        var top = bricks.Max(brick => brick.localPosition.Y + brick.sizeDelta.Y / 2) + BrickBreakerTemplate.Cell / 2;
        var bottom = bricks.Min(brick => brick.localPosition.Y - brick.sizeDelta.Y / 2) - BrickBreakerTemplate.Cell / 2;
        // Half the height to show. The span of the bricks is divided by the share that stays
        // clear: with a span of 600 and a share of 0.5 the view must be 1200 high, which gives
        // 600. It is at least half of ViewHeight, so a small group of bricks is not enlarged.
        var size = MathF.Max(ViewHeight, (top - bottom) / _workspace.ClearShare) / 2;
        // The positions of the bricks count from the corner of their layer, so Origin.Y turns the
        // middle into a place in the world.
        _workspace.LookAboveTools(new(0, Origin.Y + (top + bottom) / 2), size);
    }

    public void CenterOnPaddle()
    {
        isEditingPaddle = true;
        // Lowers the view by the drawer's share of the height. With a share of 0.4 the view runs
        // from -0.9 to 0.1 of ViewHeight, so the lower edge of the field, at -0.5, appears 0.4
        // above the bottom of the view.
        Camera.LookAt(new(0, -ViewHeight * _gameLabDrawer.TargetNormalizedHeight), ViewHeight / 2);
    }

    /// <summary>Fades the bricks and lets touches pass, while the maker edits the background or the decorations.</summary>
    /// <param name="switchVisualDisplay">Whether to show or hide the switch that brings the bricks back.</param>
    public void EditingCanvas(bool hide, bool switchVisualDisplay)
    {
        // Set silently, because the Changed handler of this switch calls this method.
        _brickDisplayToggle.SetSilently(!hide);
        if (switchVisualDisplay)
            _brickDisplayToggle.Node.On = hide;
        foreach (var brick in _bricksHolder.Children)
        {
            var look = brick.GetOrAdd<OpacityGroup>();
            (look.Alpha, look.BlocksHits) = (hide ? Dimmed : 1, !hide);
            // The opacity group stops touches and the collider is switched separately, so both
            // have to follow the same state. Each child of the layer must have a collider.
            brick.Get<Collider>()!.Enabled = !hide;
        }

        StopStampingBricks();
    }

    // ---- stamping

    /// <summary>Selects a brick to place. Each tap places one, and each stroke places a row.</summary>
    public void BrickSelectedAction(ConfigurableMinigameAssetPreset item)
    {
        // Set before the calls below, which read it to decide who gets the finger and whether the
        // grid shows.
        stampingBrickAssetPreset = item;
        ShareFinger();
        ShowCheckmarkButton(true);
        ShowGrid();
        LetThrough(_decorationsFront, true);
    }

    public void StopStampingBricks()
    {
        // Drops the selected item as well, so each caller, including a change of tab, leaves with
        // nothing selected.
        _workspace.DeselectCurrentItem();
        _gameLabDrawer.GetPanel<DrawerPanel_BrickBlocks>()?.ClearBrickSelections();
        stampingBrickAssetPreset = null;
        ShareFinger();
        ShowCheckmarkButton(false);
        ShowGrid();
        LetThrough(_decorationsFront, false);
    }

    /// <summary>Lets one finger place bricks. It moves the view if the hand is selected or there is no brick to place.</summary>
    private void ShareFinger()
    {
        var places = stampingBrickAssetPreset != null;
        // Without a brick to place, neither tool has a meaning. The eraser must not stay on
        // unseen, because it makes touches pass through the bricks.
        if (!places)
            _eraseToggle.IsOn = _handToggle.IsOn = false;
        _eraseToggle.Node.On = _handToggle.Node.On = places;
        // While a brick is selected and the hand is off, one finger stamps and the view needs two.
        Camera.PanRequiresMultitouch(places && !_handToggle.IsOn);
    }

    /// <summary>Shows the cells while bricks are placed.</summary>
    private void ShowGrid() => _grid.On = _gridDisplayToggle.IsOn || stampingBrickAssetPreset != null;

    /// <summary>Lets touches pass through the decorations in front of the bricks, so that they reach the grid.</summary>
    private static void LetThrough(Node layer, bool through) => layer.Get<OpacityGroup>()!.BlocksHits = !through;

    private void ShowCheckmarkButton(bool show)
    {
        var preview = Controls.PreviewButton.Node;
        // Setup and StopStampingBricks call this often without a change, and the animation must
        // not start again then.
        if (_stampingCheckMark.Node.On == show)
            return;
        var (coming, going) = show ? (_stampingCheckMark.Node, preview) : (preview, _stampingCheckMark.Node);
        // Ends an unfinished growth of the button that goes, so that it does not run on while
        // hidden.
        Tweens.Kill(going);
        going.On = false;
        coming.On = true;
        coming.ScaleTo(1, SwapTime).From(new(0, 1));
    }

    public void CloseDrawerPanel() => _gameLabDrawer.SetDrawerMode(GameLabDrawer.DrawerMode.Closed);

    private void BeginStroke()
    {
        // Starts from nothing, so that the first cell is not pulled towards the last stroke and
        // TakeCells reads the level afresh.
        _stroke.End();
        _taken.Clear();
        _strokeCell = null;
    }

    /// <summary>Places or erases bricks along the stroke.</summary>
    private void OnDrag(bool isOneOfTwo, PointerEvent finger)
    {
        // Strokes work with brick presets alone. Other presets are placed by a tap in OnPointerUp.
        if (isOneOfTwo || _handToggle.IsOn || _workspace.ItemIsDragging || stampingBrickAssetPreset is not BrickPreset preset)
            return;
        // StrokedCell remembers its last result, so the points must be handled one by one in the
        // order of the stroke.
        foreach (var cell in _stroke.MoveTo(finger).Select(StrokedCell))
        {
            if (_eraseToggle.IsOn)
                Erase(cell);
            else if (TakeCells(preset.config, cell))
                SpawnBrick(preset, Origin + new Vector2(cell.X + 0.5f, cell.Y + 0.5f) * BrickBreakerTemplate.Cell);
        }
    }

    /// <summary>Whether the cells are free. If so, it takes them, so that the stroke places no second brick there.</summary>
    private bool TakeCells(BrickObjectConfig brick, (int X, int Y) corner)
    {
        // Read from the level once bricks are needed, and afterwards kept up to date here.
        // SpawnBrick finishes later, so the list of spawned items would miss bricks of this stroke
        // that are still on their way.
        if (_taken.Count == 0)
        {
            foreach (var other in _workspace.SpawnedItems.Select(item => item.WorkspaceAsset).OfType<IBrickObject>())
                _taken.UnionWith(other.brickObjectConfig.CellsAt(other.brickObjectConfig.localPosition));
        }
        // CellsAt expects the middle of the brick. For a brick of 2 by 1 with its corner in cell
        // (3, 4), that is (4, 4.5) times the cell size.
        var middle = new Vector2(corner.X + brick.xCount / 2f, corner.Y + brick.yCount / 2f) * BrickBreakerTemplate.Cell;
        var cells = brick.CellsAt(middle).ToList();
        // One cell outside the field or already taken refuses the whole brick, and then nothing is
        // added to the set.
        var isFree = cells.TrueForAll(cell =>
            cell is { X: >= 0 and < BrickBreakerTemplate.Columns, Y: >= 0 and < BrickBreakerTemplate.Rows } && !_taken.Contains(cell)
        );
        if (isFree)
            _taken.UnionWith(cells);
        return isFree;
    }

    private void Erase((int X, int Y) cell)
    {
        // Any cell of a large brick is enough to find it. Decorations do not match, and an empty
        // cell ends the method without a sound.
        var item = _workspace.SpawnedItems.Find(item =>
            item.WorkspaceAsset is IBrickObject { brickObjectConfig: var brick } && brick.CellsAt(brick.localPosition).Contains(cell)
        );
        if (item == null)
            return;
        _workspace.DestroyWorkspaceItem(item, item.Node.ScaleTo(0, 0.15f));
        _sounds.PlayOneShot("bubble");
    }

    /// <summary>Lower left corner of the grid.</summary>
    private Vector2 Origin => WorldRoot.Of(_bricksHolder).PlaceOf(_bricksHolder);

    private (int X, int Y) StrokedCell(Vector2 place)
    {
        var now = CellAt(place);
        if (_strokeCell is { } last)
        {
            // Distance from the middle of the last cell, measured in cells. Each axis keeps its
            // old value below 0.9. From cell (3, 4), the point (4.6, 5.2) is 1.1 and 0.7 away, so
            // the result is (4, 4): the column changes, and the drift into the next row is
            // ignored.
            var offset = Vector2.Abs((place - Origin) / BrickBreakerTemplate.Cell - new Vector2(last.X + 0.5f, last.Y + 0.5f));
            now = (offset.X < 0.5f + Wobble ? last.X : now.X, offset.Y < 0.5f + Wobble ? last.Y : now.Y);
        }
        _strokeCell = now;
        return now;
    }

    private (int X, int Y) CellAt(Vector2 place)
    {
        var cell = (place - Origin) / BrickBreakerTemplate.Cell;
        // Floor and not a bare cast, which would round -0.3 up to 0. A point just left of the
        // field thus gets column -1, which TakeCells refuses.
        return ((int)MathF.Floor(cell.X), (int)MathF.Floor(cell.Y));
    }

    private void OnPointerUp(bool wasDragging, bool wasOneOfTwo, PointerEvent finger)
    {
        if (_workspace.ItemIsDragging || wasOneOfTwo)
            return;
        // A selected item uses up the touch: it is deselected, and the same tap neither erases nor
        // places. Drags are left out below because OnDrag has handled them.
        if (_workspace.SelectedItem != null)
            _workspace.DeselectCurrentItem();
        else if (!wasDragging && _eraseToggle.IsOn)
            Erase(CellAt(_workspace.LevelCamera.FromScreen(finger.World)));
        else if (!wasDragging && stampingBrickAssetPreset is { } preset)
            SpawnBrick(preset, _workspace.LevelCamera.FromScreen(finger.World));
    }

    /// <param name="place">Any point in the lower left cell of the new brick.</param>
    private async void SpawnBrick(ConfigurableMinigameAssetPreset preset, Vector2 place)
    {
        // A second finger means that the maker is moving the view, so nothing is placed. The
        // callers do not wait for the item, and a null result ends here without a sound.
        if (Camera.IsMultiTouching || await _workspace.SpawnWorkspaceItem(preset.Info) is not { } item)
            return;
        _workspace.AddAssetPreset(item, preset);
        // PlaceNew decides whether the brick fits, and the sound tells the maker. Any other item
        // ends stamping, so it is placed once per selection.
        if (item is BrickObjectWorkspaceItem brick)
            _sounds.PlayOneShot(brick.PlaceNew(place) ? "bubble" : "decline");
        else
            StopStampingBricks();
    }

    // ---- the level as it is stored

    protected override MG_brickBreaker.BrickBreakerConfig GenerateConfig(bool forPreview)
    {
        // The values are written into this object, which is also what is returned. Ball,
        // background and paddle must have been set up before, because their own configs are read
        // here.
        var config = StoredConfig;
        var settings = _gameLabDrawer.GetPanel<DrawerPanel_BrickBreakerSettings>()!;
        (config.ballSpeed, config.randomPowerPercent) = (settings.BallSpeed, settings.RandomPowerPercent);
        (config.ballConfig, config.backgroundConfig, config.paddleConfig) = (Ball.config!, _background.config!, _paddle.config!);
        config.levelAssets = PlacedAssets();
        return config;
    }

    /// <summary>
    /// These three are fixed parts of the scene and not workspace items, so they are added to the
    /// list by hand.
    /// </summary>
    protected override List<ConfigurableMinigameAsset> GenerateAssetListForManifest() =>
        [.. base.GenerateAssetListForManifest(), _background, _paddle, Ball];

    protected override List<ConfigurableMinigameAssetInfo> GetLevelAssetsFromConfig() => StoredConfig.levelAssets;

    /// <summary>Takes a picture as in a round, whatever the editor shows.</summary>
    protected override MinigameScreenshot? PictureOfLevel()
    {
        var looks = _bricksHolder.Children.Select(brick => brick.GetOrAdd<OpacityGroup>()).ToList();
        var marks = _bricksHolder.Children.Select(brick => brick.Get<NormalBrickObject>()?.HitsMark).OfType<Node>().ToList();
        // Keeps just the marks that are showing, so that the end of the method does not turn on
        // others.
        marks.RemoveAll(mark => !mark.On);
        // Noted before the changes below. Zip later pairs looks and alphas by position, so both
        // lists must keep their order.
        var (alphas, grid) = (looks.ConvertAll(look => look.Alpha), _grid.On);
        looks.ForEach(look => look.Alpha = 1);
        marks.ForEach(mark => mark.On = false);
        _grid.On = _beyond.Node.On = false;
        var picture = _spawner.PictureOfBricks();
        foreach (var (look, alpha) in looks.Zip(alphas))
            look.Alpha = alpha;
        marks.ForEach(mark => mark.On = true);
        _grid.On = grid;
        _beyond.Node.On = true;
        return picture;
    }

    /// <summary>
    /// Null means that the level may go on to the checks of the base class. Walls do not count, so
    /// a level made of nothing but walls is refused too.
    /// </summary>
    private AllowActionResponse? Refusal =>
        _workspace.SpawnedItems.Exists(item => item.WorkspaceAsset is IBrickObject { BrickOType: not BrickObjectType.Wall })
            ? null
            : new(
                false,
                NoBricks,
                "Add bricks",
                "",
                answer =>
                {
                    if (answer == 0)
                        _workspace.OpenToolPanel<DrawerPanel_BrickBlocks>();
                }
            );

    protected override AllowActionResponse MeetsDuelRequirements() => Refusal ?? base.MeetsDuelRequirements();

    protected override AllowActionResponse MeetsPublishRequirements() => Refusal ?? base.MeetsPublishRequirements();

    // ---- the scene

    [Template(Template)]
    private static Node Build()
    {
        var panel = GameLabPanelControls.Build<BrickBreakerGameLabPanel>();
        var workspace = panel.Controls.Workspace;
        var world = workspace.SceneContent;
        // The editor can show more than the field, so the background continues in a darker tone around it.
        panel._beyond = BrickBreakerBackground.Build(world);
        (panel._beyond.Node.Name, panel._beyond.Node.Scale) = ("Beyond", new(2));
        panel._beyond.Node.Fill("Dark").AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.5f) }).Hits = false;
        panel._background = BrickBreakerBackground.Build(world);
        var behind = BrickBreakerTemplate.Scenery(world, "Decorations");
        // Created before the field, so that the cells lie behind the bricks. Its size and position
        // follow later, when the layer of the bricks exists.
        var grid = panel._grid = new Node("Grid", world);
        var spawner = BrickBreakerTemplate.BuildField(world, behind, out var field);
        (workspace.LevelSpawner, panel._spawner, spawner._gameLabPanel) = (spawner, spawner, panel);
        panel._bricksHolder = spawner._bricksLayer;
        panel._decorationsFront = spawner._decorationLayers[^1];
        // LetThrough expects an opacity group on the layer. The layer of the bricks gets one below
        // for the same reason.
        panel._decorationsFront.Add<OpacityGroup>();
        (grid.Box.Pivot, grid.Box.Size, grid.Position) = (Vector2.Zero, panel._bricksHolder.Box.Size, panel._bricksHolder.Position);
        grid.Add<BrickGrid>();
        grid.On = false;

        panel.Ball = BrickBreakerBall.Build(world);
        panel._paddle = BrickBreakerPaddle.Build(world);
        panel._paddle._levelSpawner = field;
        BrickBreakerTemplate.Rest(panel._paddle, panel.Ball);

        // Hand and eraser exclude each other, and with both off a finger places bricks, so the
        // group must allow an empty choice.
        var tools = new ToggleGroup { MayBeEmpty = true };
        panel.Controls.Node.Add(tools);
        panel._handToggle = panel.Controls.AddToggle(MaterialIconKind.HandBackRight);
        panel._eraseToggle = panel.Controls.AddToggle(MaterialIconKind.Eraser);
        (panel._handToggle.Group, panel._eraseToggle.Group) = (tools, tools);
        // Hidden until ShareFinger shows them for a selected brick.
        panel._handToggle.Node.On = panel._eraseToggle.Node.On = false;
        panel._bricksHolder.Add<OpacityGroup>();
        panel._gridDisplayToggle = panel.Controls.AddToggle(MaterialIconKind.ViewGrid);
        panel._brickDisplayToggle = panel.Controls.AddToggle(MaterialIconKind.Wall);
        panel._stampingCheckMark = panel.Controls.AddMainButton(MaterialIconKind.CheckBold);
        panel._stampingCheckMark.Node.On = false;
        return panel.Node;
    }
}

/// <summary>Cells for bricks, alternately light and dark.</summary>
public sealed class BrickGrid : Graphic
{
    /// <summary>
    /// Kept for the life of the graphic, so that drawing creates no new paint, and released in
    /// OnDestroy.
    /// </summary>
    private readonly SkiaSharp.SKPaint _paint = new() { Color = SkiaSharp.SKColors.White.WithAlpha(26) };

    public BrickGrid() => Hits = false;

    protected override bool TellsChanges => true;

    public override void Draw(SkiaSharp.SKCanvas canvas, float width, float height, float alpha)
    {
        const float cell = BrickBreakerTemplate.Cell;
        // Counts through the rows in one go and paints each second cell. The pattern shifts from
        // row to row because of an odd number of columns: with 5, the first row gets 0, 2 and 4
        // and the next one 1 and 3. An even number would give stripes.
        for (var i = 0; i < BrickBreakerTemplate.Columns * BrickBreakerTemplate.Rows; i += 2)
            canvas.DrawRect(i % BrickBreakerTemplate.Columns * cell, i / BrickBreakerTemplate.Columns * cell, cell, cell, _paint);
    }

    protected override void OnDestroy() => _paint.Dispose();
}
