using Material.Icons;
using SkiaSharp;

namespace Velmora;

/// <summary>
/// The editor for jigsaw puzzles. A level has no objects, only a list of pictures, one for each round, and the number of pieces.
/// The editor shows one picture with a separate corner piece.
/// </summary>
public sealed class JigsawPuzzleGameLabPanel : GameLabPanel<MG_JigsawPuzzle.JigsawPuzzleConfig>
{
    public const string Template = "Minigames/jigsawpuzzle/GameLabPanel";

    /// <summary>Minimum number of pictures for a published puzzle.</summary>
    public const int FewestImages = 3;

    private const float Side = 600,
        Rim = 24,
        Lip = 12,
        Apart = 48;
    private const float TurnTime = 0.5f,
        SkyTime = 0.25f,
        UnderDrawer = 0.04f,
        DropTime = 0.2f,
        RowTime = 0.05f;

    /// <summary>Heights that the puzzle leaves free: the head, a gap above the drawer, and the buttons there.</summary>
    private const float HeadHeight = 132,
        AboveDrawer = 34,
        Buttons = 112;

    [Inject]
    private readonly ISeededRandom MG_Random = null!;

    [Inject]
    private readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;

    private readonly Latest _latest;
    private readonly object _cornerId = new();
    private BoardGround _previewGradient = null!;
    private Box _previewGameBoard = null!;
    private Node _piecesHolder = null!;
    private Shape _puzzleOverlay = null!,
        _gap = null!;
    private JigsawPrompt _editImage = null!;
    private RoundPicture _imageT2D = null!;
    private PicturePiece? _cornerTile;
    private Task _cutting = Task.CompletedTask;
    private GameLabDrawer.DrawerMode _shownMode;
    private bool _rotatePiecesIsOn;
    private int _gridSize = 3;

    public JigsawPuzzleGameLabPanel() => _latest = new(this);

    public Gradient CurrentGradient { get; private set; } = GameBoard.Numbers;
    public Rgba CurrentBoardColor { get; private set; } = Rgba.White;

    /// <summary>The picture that is shown.</summary>
    public IModImage? CurrentPuzzleImage { get; private set; }

    /// <summary>Pictures of the puzzle. Each round uses one of them.</summary>
    public IReadOnlyList<IModImage> CurrentPuzzleImages { get; private set; } = [];

    /// <summary>Pictures that the game had when it was opened and that are not in the player's library.</summary>
    public IReadOnlyList<IModImage> NonLibraryImages { get; private set; } = [];

    public override string DefaultPreviewImageURL => "";
    public override bool ContainsCustomImageAsset => true;

    /// <summary>No test round before publishing, because every puzzle can be solved.</summary>
    public override bool RequiresPreview => false;

    private DrawerPanel_JigsawPuzzleImages ImagesPanel => _gameLabDrawer.GetPanel<DrawerPanel_JigsawPuzzleImages>()!;

    public override GameIconCreatorBase BuildIconCreator(Node node) => GameIconCreator_JigsawPuzzle.On(node);

    // ---- set-up

    protected override Task EarlySetupRoutine(MG_JigsawPuzzle.JigsawPuzzleConfig config)
    {
        (_rotatePiecesIsOn, _gridSize) = (config.rotatePieces, config.puzzleDimensions);
        _gameLabDrawer.GetPanel<DrawerPanel_JigsawPuzzleSettings>()!.Setup(_gridSize, _rotatePiecesIsOn, ChangeGridSize, ChangeRotation);
        UpdatePuzzleImagePreview(config.imageList ?? []);
        UpdateGradientPreview(config.gradient);
        UpdateBoardColorPreview(config.boardColor);
        var library = _playerAssetLibraryManager.playerImageAssets.Select(image => image.fileName).ToHashSet();
        NonLibraryImages = [.. CurrentPuzzleImages.Where(image => !library.Contains(image.fileName))];
        ImagesPanel.Refresh();
        return base.EarlySetupRoutine(config);
    }

    protected override void OnHide()
    {
        base.OnHide();
        _imageT2D.Release();
        // The next game must not start with these pictures.
        ShowEmptyGrid();
        (CurrentPuzzleImage, CurrentPuzzleImages) = (null, []);
    }

    private void ChangeGridSize(int size)
    {
        if (size == _gridSize)
            return;
        _gridSize = size;
        UpdateCurrentPuzzleImage(CurrentPuzzleImage);
        ResetCamera(true);
    }

    private void ChangeRotation(bool on)
    {
        if (on == _rotatePiecesIsOn)
            return;
        _rotatePiecesIsOn = on;
        _sounds.PlayOneShot("shfff");
        RotateCornerPiece();
    }

    // ---- the view

    protected override void OnFrame()
    {
        base.OnFrame();
        var mode = _gameLabDrawer.GetDrawerMode();
        if (mode == _shownMode || mode == GameLabDrawer.DrawerMode.Full)
            return;
        _shownMode = mode;
        ResetCamera(true);
    }

    /// <summary>Fits the puzzle and its corner piece into the part of the screen above the drawer.</summary>
    protected override void ResetCamera(bool animate)
    {
        var seen = 1 - _gameLabDrawer.TargetNormalizedHeight;
        var free = Look.Height * seen - HeadHeight - AboveDrawer;
        var height = 2 * Rim + Lip + Side + Apart + Side / _gridSize;
        // The puzzle is either above the buttons or between them, whichever is larger.
        var zoom = MathF.Max(
            MathF.Min(Look.Content / (Side + 2 * Rim), (free - Buttons) / height),
            MathF.Min(Look.Width - 2 * Buttons, free * Side / height) / Side
        );
        var top = Look.Height / 2 - HeadHeight - MathF.Max(0, free - Buttons - height * zoom) / 2;
        _workspace.CameraPanZoom.LookAt(new(0, Side / 2 + Rim - top / zoom), Look.Height / 2 / zoom, animate);
        // Scales the background so that all of its colours are visible.
        var sky = _previewGradient.Node;
        Tweens.Kill(sky);
        if (animate)
            sky.ScaleTo(new System.Numerics.Vector2(1, seen + UnderDrawer), SkyTime);
        else
            sky.Scale = new(1, seen + UnderDrawer);
    }

    // ---- choices of the player

    public void UpdateGradientPreview(Gradient gradient) => _previewGradient.Gradient = CurrentGradient = gradient;

    public void UpdateBoardColorPreview(Rgba color)
    {
        CurrentBoardColor = color;
        _previewGameBoard.Style = _previewGameBoard.Style with { Fill = color, LipColor = RaisedButton.Shade(color) };
    }

    /// <summary>Sets the pictures of the puzzle and shows the last one.</summary>
    public void UpdatePuzzleImagePreview(IReadOnlyList<IModImage> images)
    {
        if (images.LastOrDefault()?.fileName is { Length: > 0 } name && !name.Contains("Random"))
        {
            CurrentPuzzleImages = images;
            UpdateCurrentPuzzleImage(images[^1]);
            return;
        }
        (CurrentPuzzleImages, CurrentPuzzleImage) = ([], null);
        _latest.Dispose();
        ShowEmptyGrid();
        _editImage.Ask();
    }

    public async void UpdateCurrentPuzzleImage(IModImage? image)
    {
        if (image == null)
        {
            ShowEmptyGrid();
            return;
        }
        CurrentPuzzleImage = image;
        if (!_piecesHolder.On)
            ShowEmptyGrid();
        var token = _latest.Begin();
        // Wait until the last picture has been cut, because it must not be released before.
        await _cutting;
        if (token.Stale)
            return;
        var picture = await _imageT2D.Find(image);
        if (token.Stale)
            return;
        _editImage.Node.On = false;
        if (picture == null)
        {
            ShowEmptyGrid();
            _editImage.Miss();
            return;
        }
        var cut = new JigsawCut(_gridSize, MG_Random);
        var cutting = cut.Cut(picture, Side / _gridSize);
        _cutting = cutting;
        var pieces = await cutting;
        if (!token.Stale)
            CreatePieces(cut, pieces);
    }

    private void ShowEmptyGrid()
    {
        var grid = JigsawCut.Sample(_gridSize);
        _puzzleOverlay.Outline = (width, _) => grid.Lines(width);
        ShowPieces(false);
    }

    private void ShowPieces(bool show) => (_piecesHolder.On, _gap.Node.On, _puzzleOverlay.Node.On) = (show, show, !show);

    private void CreatePieces(JigsawCut cut, CutPicture[] pieces)
    {
        foreach (var piece in _piecesHolder.Children.ToArray())
            piece.Destroy();
        ShowPieces(true);
        var side = Side / cut.Columns;
        for (var i = 0; i < pieces.Length; i++)
        {
            var (row, column) = Math.DivRem(i, cut.Columns);
            var node = new Node($"Piece{i}", _piecesHolder);
            node.Box.Size = new(side);
            node.Box.Pin(0, 0, pivotToo: false).Place = new((column + 0.5f) * side, (row + 0.5f) * side);
            var piece = node.Add<PicturePiece>();
            (piece.Piece, piece.Hits) = (pieces[i], false);
            if (i == cut.Columns - 1)
            {
                _gap.Node.At(column * side, Side - side, side, side);
                _gap.Outline = (width, height) => cut[cut.Columns - 1].Path(width, height);
                piece.State = PieceState.Loose;
                node.Box.Place -= new System.Numerics.Vector2(0, side + Apart);
                _cornerTile = piece;
            }
            // The rows appear from the top.
            node.ScaleTo(1, DropTime).From(new(0)).Ease(Ease.OutBack).Delay((cut.Columns - 1 - row) * RowTime);
        }
        _sounds.PlayOneShot("pieceLocks");
        RotateCornerPiece();
    }

    private void RotateCornerPiece()
    {
        if (_cornerTile is not { } piece || !piece.Exists())
            return;
        Tweens.KillId(_cornerId);
        piece.Node.SpinTo(_rotatePiecesIsOn ? 90 : 0, TurnTime).Ease(Ease.InOutSine).Id(_cornerId);
    }

    // ---- the level as it is stored

    protected override MG_JigsawPuzzle.JigsawPuzzleConfig GenerateConfig(bool forPreview)
    {
        var config = StoredConfig;
        (config.gradient, config.boardColor) = (CurrentGradient, CurrentBoardColor);
        (config.puzzleDimensions, config.rotatePieces) = (_gridSize, _rotatePiecesIsOn);
        (config.imageList, config.modImage) = ([.. CurrentPuzzleImages], null);
        LabGameDetails!.UpdateConfig(config);
        _completedConfig = CurrentPuzzleImages.Count < FewestImages ? "" : LabGameDetails.GetGameConfigJson() ?? "";
        return config;
    }

    /// <summary>Uses the current picture for the test round. It is shown again afterwards.</summary>
    protected override MG_JigsawPuzzle.JigsawPuzzleConfig PrepareConfigForPreview(MG_JigsawPuzzle.JigsawPuzzleConfig config)
    {
        config.modImage = CurrentPuzzleImage;
        return config;
    }

    protected override void HandlePreviewFinished(MG_JigsawPuzzle.JigsawPuzzleConfig config)
    {
        UpdateCurrentPuzzleImage(config.modImage);
        ImagesPanel.Refresh();
    }

    protected override List<ConfigurableMinigameAssetInfo> GetLevelAssetsFromConfig() => [];

    protected override List<ConfigurableMinigameAsset> GenerateAssetListForManifest() => [];

    // ---- publishing

    protected override AllowActionResponse MeetsDuelRequirements() =>
        Refusal("Your puzzle has no images.\n\n<b>Add</b> images to enable Matches.") ?? base.MeetsDuelRequirements();

    protected override AllowActionResponse MeetsPublishRequirements() =>
        Refusal($"Your puzzle must include at least <b>{FewestImages} images</b> to enable Publishing.") ?? base.MeetsPublishRequirements();

    private AllowActionResponse? Refusal(string message) =>
        CurrentPuzzleImages.Count >= FewestImages
            ? null
            : new(
                false,
                message,
                "Add Images",
                "Cancel",
                answer =>
                {
                    if (answer == 0)
                        OpenImages();
                }
            );

    private void OpenImages()
    {
        _workspace.OpenToolPanel(ImagesPanel);
        ImagesPanel.AddImages();
    }

    /// <summary>
    /// Uploads the icon and uses its corner colour for the game. The game has no preview picture, so the icon is shown in its
    /// place.
    /// </summary>
    protected override Task<bool> UploadAndSetIcon(MinigameDetails game, SKImage picture, IconUploadAssignment assignment)
    {
        if (assignment != IconUploadAssignment.Preview)
        {
            using var corner = SKBitmap.FromImage(picture);
            var color = corner.GetPixel(0, corner.Height - 1);
            game.cellColor = $"{color.Red:X2}{color.Green:X2}{color.Blue:X2}";
            game.previewImageUrl = DefaultPreviewImageURL;
        }
        return base.UploadAndSetIcon(game, picture, assignment);
    }

    // ---- layout

    [Template(Template)]
    private static Node Build()
    {
        var panel = GameLabPanelControls.Build<JigsawPuzzleGameLabPanel>();
        var workspace = panel.Controls.Workspace;
        // No panning: the puzzle always fills the view.
        workspace.CameraPanZoom.EnablePanning(false);
        panel._previewGradient = workspace.Node.Fill("Sky").Add<BoardGround>();
        (panel._previewGradient.Node.Index, panel._previewGradient.Node.Box.Pivot) = (0, new(0.5f, 1));

        var board = new Node("Board", workspace.SceneContent);
        board.Box.Size = new(Side + 2 * Rim);
        panel._previewGameBoard = board.AddBox(
            new BoxStyle
            {
                Corner = 46,
                Lip = Lip,
                Shadow = Styles.CardShadow,
            }
        );
        panel._previewGameBoard.Hits = false;
        panel._puzzleOverlay = Lines(board.Fill("Grid", Rim), Rgba.White.WithAlpha(0.16f));
        panel._piecesHolder = board.Fill("Pieces", Rim);
        panel._piecesHolder.On = false;
        panel._gap = Lines(board.Fill("Gaps", Rim).Put("Gap", 0, 0, 0, 0), Look.Ink.WithAlpha(0.25f));
        panel._gap.Node.Parent!.Index = panel._piecesHolder.Index;
        panel._editImage = JigsawPrompt.On(board.Fill("Prompt", Rim));
        panel._editImage.Clicked += panel.OpenImages;
        panel._imageT2D = panel.Node.Add<RoundPicture>();
        return panel.Node;
    }

    private static Shape Lines(Node node, Rgba fill)
    {
        var lines = node.Add<Shape>();
        (lines.Color, lines.Border, lines.BorderColor, lines.Hits) = (fill, 4, Look.Cream.WithAlpha(0.5f), false);
        return lines;
    }
}

/// <summary>Covers the board while there is no picture.</summary>
public sealed class JigsawPrompt : Component
{
    private RaisedButton _add = null!;
    private Label _missing = null!,
        _few = null!;

    public event Action? Clicked;

    /// <summary>Asks the player to add a picture.</summary>
    public void Ask() => (Node.On, _add.Node.On, _few.Node.On, _missing.Node.On) = (true, true, true, false);

    /// <summary>Shows that the picture could not be loaded.</summary>
    public void Miss() => (Node.On, _add.Node.On, _few.Node.On, _missing.Node.On) = (true, false, false, true);

    public static JigsawPrompt On(Node node)
    {
        var prompt = node.Add<JigsawPrompt>();
        prompt._add = node.AddButton("Add pictures", ButtonKind.Positive, 120, 226, 360, 88, MaterialIconKind.ImagePlus);
        prompt._few = node.Text(
                FormattableString.Invariant($"{JigsawPuzzleGameLabPanel.FewestImages} or more: each round takes one"),
                // Large text, because the board is scaled to two thirds while the drawer is open.
                TextStyle.Strong.At(31),
                0,
                340,
                600,
                48,
                Align.Middle
            )
            .Tone(Look.Ink);
        prompt._add.Clicked += () => prompt.Clicked?.Invoke();
        node.On = false;
        prompt._missing = node.Text("This picture can't be shown right now", TextStyle.Head, 84, 226, 432, 140, Align.Middle)
            .Tone(Look.Ink);
        return prompt;
    }
}
