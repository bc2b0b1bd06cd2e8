/*
 * Draws a wide promotional card from a game's details and optional JSON. On builds the layers
 * once, from the scenery at the back to the title in front, with sizes taken from the node. Show
 * then fills them and chooses the picture: a banner, the game's objects, or its tile. It can be
 * called repeatedly on the same card.
 */
namespace Velmora;

/// <summary>A large card that promotes a game: its scenery, a tag, the title, and its objects on the right.</summary>
public sealed class GamePoster : Component
{
    private const float Corner = 40,
        PictureShare = 0.66f,
        Appear = 0.4f;

    private Scenery _ground = null!;
    private RemoteTexture _banner = null!;
    private SpritePicture _things = null!;
    private MiniGameWidget _tile = null!;
    private Label _title = null!,
        _tagText = null!;
    private Box _tag = null!;

    public static GamePoster On(Node node)
    {
        var poster = node.Add<GamePoster>();
        // The layout is computed from this size once, so the node must have its final size before
        // the call.
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        node.AddBox(
            new BoxStyle
            {
                Fill = Look.Night7,
                Corner = Corner,
                Shadow = Styles.CardShadow,
            }
        );
        var inside = node.Fill("Inside");
        inside.Add<Mask>().Corner = Corner;
        poster._ground = inside.Fill("Evening").Add<Scenery>();
        poster._banner = inside.Fill("Banner").Add<RemoteTexture>();
        var things = height * 0.98f;
        poster._things = inside.Sprite("", width - things - 14, height * 0.04f, things, things * 0.93f);
        var side = height * PictureShare;
        // Centred vertically, then 4 lower: a card 300 high gets a tile of 198 at y = 55.
        poster._tile = MiniGameWidget.On<MiniGameWidget>(
            node.Put("Tile", width - side - 36, (height - side) / 2 + 4, side, side),
            side,
            words: false
        );
        // Cards from 260 up keep the title on one line; lower ones allow two lines in a taller
        // label.
        var large = height >= 260;
        poster._tag = node.Put("Tag", 30, 28, 220, 38).AddBox(new BoxStyle { Corner = 12 });
        poster._tagText = poster._tag.Node.Fill("Text").Write("", TextStyle.SmallButton.At(20), Align.Middle).Tone(Look.Ink);
        poster._title = node.Text("", TextStyle.Hero, 30, 76, width - things - 40, large ? 86 : 110).Shrink(34);
        poster._title.MaxLines = large ? 1 : 2;
        return poster;
    }

    /// <param name="metadataJson">JSON with the text that promotes the game; null for the game's own title.</param>
    public void Show(MinigameDetails details, string? metadataJson)
    {
        // Missing JSON is read as an empty object, and a null result is replaced too, so promo can
        // be used below without checks.
        var promo = Json.Read<PromoItemData>(metadataJson ?? "{}") ?? new();
        // Darker than on small tiles, because the title is cream.
        _ground.Tone = Shapes.Dusk(details.background, 0.26f);
        // Depends on the tone just set, so it has to follow it.
        _title.Raise(_ground.Tone);
        _banner.url = promo.bannerImageUrl;
        _title.Text = string.IsNullOrEmpty(promo.title) ? details.ShownTitle : promo.title;

        var hasBanner = !string.IsNullOrEmpty(promo.bannerImageUrl);
        // A banner takes the place of the objects; the empty key stands for no objects.
        var things = hasBanner ? "" : MinigameArt.Things(details) ?? "";
        // Only a changed picture pops in, so showing the same objects again does not replay the
        // animation.
        if (_things.Key != things)
        {
            _things.Key = things;
            _things.Node.Scale = new(0.7f);
            _things.Node.ScaleTo(1, Appear).Ease(Ease.OutBack);
        }
        // The tile steps in when there are no objects. With a banner, a player's game still shows
        // its tile over it, while other games show the banner alone.
        _tile.Node.On = things.Length == 0 && (details.IsPlayerGame || !hasBanner);
        if (_tile.Node.On)
            _tile.ShowGame(details);

        _tag.Node.On = !string.IsNullOrEmpty(promo.tagText);
        if (!_tag.Node.On)
            return;
        _tagText.Text = promo.tagText!;
        _tag.Style = _tag.Style with { Fill = promo.TagColor };
        // Measured after the new text is set: a text 83.4 wide counts as 84 and gives a tag of
        // 116, which leaves 32 for the margins.
        _tag.Node.At(30, 28, MathF.Ceiling(_tagText.Measure().X) + 32, 38);
    }

    /// <summary>
    /// Empties only the banner; the next Show sets the rest anew.
    /// </summary>
    public void Clear() => _banner.url = "";
}
