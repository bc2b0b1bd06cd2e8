namespace Velmora;

/// <summary>
/// A small sign on a tile of a game that has options. It turns once from the game's icon to the icon of its options, then stays still.
/// Most games have options, so more movement would distract.
/// </summary>
public sealed class MiniGameIconFlipper : Component
{
    private const float Share = 0.19f,
        Middle = 0.94f,
        TurnsAfter = 0.8f,
        TurnTime = 0.35f;

    private Node _top = null!,
        _bot = null!,
        _highlight = null!;
    private RemoteTexture _modIcon = null!,
        _flippedIcon = null!;
    private float _animPosition = -1;

    public static MiniGameIconFlipper On(Node tile)
    {
        var side = tile.Box.Size.X * Share;
        // At the tile's rounded corner, which drawings do not reach.
        var far = tile.Box.Size.X * Middle - side / 2;
        var node = tile.Put("Options", far, far, side, side);
        node.AddBox(
            new BoxStyle
            {
                Fill = Look.Night7,
                Corner = side / 2,
                Border = GamePicture.Rim(tile.Box.Size.X),
                BorderColor = GamePicture.RimColor,
            }
        ).Hits = false;
        var inside = node.Fill("Inside", side * 0.12f);
        inside.Add<Mask>().Corner = side * 0.38f;
        side *= 0.76f;
        var flipper = node.Add<MiniGameIconFlipper>();
        (flipper._top, flipper._modIcon) = Half(inside, side, 1);
        (flipper._bot, flipper._flippedIcon) = Half(inside, side, 0);
        flipper._highlight = inside.Fill("Edge");
        flipper._highlight.AddBox(new BoxStyle { Fill = Look.Cream });
        flipper.AnimPosition = 1;
        return flipper;
    }

    // Builds one half of the sign: a window that shrinks towards its edge while its picture stays in place.
    private static (Node, RemoteTexture) Half(Node inside, float side, float edge)
    {
        var window = inside.Fill("Half");
        window.Add<Mask>();
        var picture = new Node("Icon", window);
        picture.Box.Pin(0, edge);
        picture.Box.Size = new(side, side);
        var icon = picture.Add<RemoteTexture>();
        icon.ReleaseOnDisable = false;
        return (window, icon);
    }

    /// <summary>From 0 for the game's icon to 1 for the icon of its options.</summary>
    public float AnimPosition
    {
        set
        {
            if (_animPosition == value)
                return;
            _animPosition = value;
            var edge = 1 - Math.Clamp(value, 0, 1);
            _top.Box.AnchorMin = new(0, edge);
            _bot.Box.AnchorMax = new(1, edge);
            (_highlight.Box.AnchorMin, _highlight.Box.AnchorMax) = (new(0, edge), new(1, edge));
            (_highlight.Box.InsetMin, _highlight.Box.InsetMax) = (new(0, -2), new(0, 2));
            _highlight.On = edge is > 0 and < 1;
        }
    }

    public void Show(MinigameDetails details, Config config)
    {
        Node.On = true;
        _flippedIcon.url = MinigameArt.Icon(details, config);
        // Most games have no special icon for their options.
        _modIcon.url = MinigameArt.Find("tiles/", details.modIconURL) ?? "icons/pencil";
        Turn();
    }

    private void Turn()
    {
        Tweens.Kill(this);
        AnimPosition = 0;
        TweenExtensions.Value(this, () => 0, at => AnimPosition = at, 1, TurnTime).Delay(TurnsAfter).Ease(Ease.InOutSine);
    }

    public void Clear()
    {
        Tweens.Kill(this);
        _flippedIcon.url = _modIcon.url = "";
        Node.On = false;
    }
}
