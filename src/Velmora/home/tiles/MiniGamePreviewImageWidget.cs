namespace Velmora;

/// <summary>The large picture of a game on its own colour.</summary>
public sealed class MiniGamePreviewImageWidget : Component, IMinigameContextual
{
    private const float Appear = 0.4f, Float = 2.6f, Height = 10;

    private Scenery _previewBg = null!;
    private SpritePicture _previewTexture = null!;
    private GamePicture _icon = null!;
    private Node _things = null!;
    private string _shown = "";

    public static MiniGamePreviewImageWidget On(Node node)
    {
        var preview = node.Add<MiniGamePreviewImageWidget>();
        var size = node.Box.Size;
        preview._previewBg = node.Fill("Evening").Add<Scenery>();
        preview._things = node.Put("Things", (size.X - 570) / 2, 56, 570, 532);
        preview._previewTexture = preview._things.Fill("Preview").Add<SpritePicture>();
        preview._previewTexture.Hits = false;
        preview._icon = GamePicture.On(preview._things.Put("Icon", 85, 60, 400, 400), "");
        return preview;
    }

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame) => Setup(gameDetails);

    public void Setup(MinigameDetails gameDetails)
    {
        _previewBg.Tone = gameDetails.background;
        var preview = MinigameArt.Preview(gameDetails);
        _previewTexture.Key = preview ?? "";
        _icon.Node.On = preview == null;
        _icon.Art = preview == null ? MinigameArt.Icon(gameDetails) : "";
        if (_shown == gameDetails.key) return;
        _shown = gameDetails.key;
        _things.Scale = new(0.7f);
        _things.ScaleTo(1, Appear).Ease(Ease.OutBack).Delay(0.1f);
    }

    protected override void OnShow() => _things.MoveBy(new(0, Height), Float).Ease(Ease.InOutSine).Loops(-1, Loop.BackAndForth);

    protected override void OnHide()
    {
        Tweens.Kill(_things);
        (_things.Scale, _shown) = (new(1), "");
    }
}
