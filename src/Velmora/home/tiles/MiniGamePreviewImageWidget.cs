/*
 * Shows one of four pictures on a toned background: an override image, a sprite of floating
 * objects, a downloaded preview or the game's icon. Setup chooses in that order and empties or
 * hides the others, so it can be called again on the same instance. OnShow starts an endless float
 * of the objects, OnFrame pauses it while the node is covered, and OnHide stops it and restores
 * their place.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>
/// The large picture of a game on its own colour: floating objects for a stock game, or the picture that the maker chose.
/// </summary>
public sealed class MiniGamePreviewImageWidget : Component, IMinigameContextual
{
    private const int PictureWidth = 720;
    private const float Appear = 0.4f,
        FloatTime = 2.6f,
        FloatHeight = 10;

    [Inject]
    private readonly Config _config = null!;

    private Scenery _previewBg = null!;
    private RemoteTexture _previewTexture = null!;
    private TexturePicture _override = null!;
    private SpritePicture _things = null!;
    private GamePicture _icon = null!;
    private Awning _roof = null!;
    private Tween? _floating;
    private Vector2 _rest;
    /// <summary>
    /// The key of the game whose objects last grew in. OnHide empties it, so that the next Setup
    /// plays the growth again.
    /// </summary>
    private string _shown = "";

    public static MiniGamePreviewImageWidget On(Node node)
    {
        var preview = node.Add<MiniGamePreviewImageWidget>();
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        preview._previewBg = node.Fill("Evening").Add<Scenery>();
        // The pictures are square and aligned at the top, because the roof covers that edge. The part that does not fit is below, behind
        // the sheet.
        var side = MathF.Max(width, height);
        preview._previewTexture = node.Put("Preview", 0, 0, width, side).Add<RemoteTexture>();
        preview._override = node.Put("Own", 0, 0, width, side).Add<TexturePicture>();
        preview._override.Hits = false;
        preview._things = node.Sprite("", (width - 570) / 2, (height - 556) / 2, 570, 532);
        preview._icon = GamePicture.On(node.Put("Icon", (width - 340) / 2, (height - 376) / 2, 340, 340), "");
        preview._roof = Awning.Over(node, AwningSize.Page, Look.Coral);
        return preview;
    }

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame) =>
        Setup(gameDetails);

    /// <summary>Shows a game's picture. The override images replace it while they are not uploaded yet.</summary>
    public void Setup(MinigameDetails? gameDetails, SKImage? overrideIcon = null, SKImage? overridePreview = null)
    {
        // Without a record the previous picture stays.
        if (gameDetails == null)
            return;
        _previewBg.Tone = gameDetails.background;
        _roof.Node.On = gameDetails.IsPlayerGame;
        _roof.Tone = MinigameArt.RoofOf(gameDetails);
        // An override preview wins over an override icon and covers the area, while the icon is
        // fitted into it.
        _override.Image = overridePreview ?? overrideIcon;
        (_override.Cover, _override.Fit) = (overridePreview != null, overridePreview == null);
        var own = _override.Image != null;
        var things = own ? null : MinigameArt.Things(gameDetails);
        // A preview path that matches a built-in sprite has already given the objects, so only
        // other paths are fetched from the picture host.
        var photo = !own && things == null && !string.IsNullOrEmpty(gameDetails.previewImageUrl);
        _things.Key = things ?? "";
        _previewTexture.TargetSize = PictureWidth;
        _previewTexture.url = photo ? MinigameArt.Address(_config, gameDetails.previewImageUrl!) : "";
        _icon.Node.On = !own && !photo && things == null;
        _icon.Art = _icon.Node.On ? MinigameArt.Icon(gameDetails, _config) : "";
        // Another call for the same game, for example with a new override image, changes the
        // picture without repeating the growth.
        if (_shown == gameDetails.key)
            return;
        _shown = gameDetails.key;
        _things.Node.Scale = new(0.7f);
        _things.Node.ScaleTo(1, Appear).Ease(Ease.OutBack);
    }

    protected override void OnShow()
    {
        // Read before the float begins, because OnHide puts the objects back here. Otherwise each
        // show would start from wherever the last float stopped.
        _rest = _things.Node.Position;
        _floating = _things.Node.MoveBy(new(0, FloatHeight), FloatTime).Ease(Ease.InOutSine).Loops(-1, Loop.BackAndForth);
    }

    protected override void OnFrame()
    {
        Idle.Lives();
        if (_floating != null)
            _floating.Paused = Node.IsCovered();
    }

    protected override void OnHide()
    {
        // Ends the float and a growth that is still running, so position and scale must then be
        // set by hand.
        Tweens.Kill(_things.Node);
        (_things.Node.Position, _things.Node.Scale) = (_rest, Vector2.One);
        _shown = "";
    }
}
