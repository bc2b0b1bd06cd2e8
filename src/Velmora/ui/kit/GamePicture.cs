using Engine;
using Material.Icons;
using SkiaSharp;

namespace Velmora;

/// <summary>A game's picture; a player's game has a roof and its maker's face.</summary>
public sealed class GamePicture : Component
{
    private const int PictureWidth = 256;

    private static readonly BoxStyle Waiting = new() { Fill = "#93A5FF", FillTo = "#4B46C8" };

    /// <summary>What sits on the frame has the same rim.</summary>
    public static readonly Rgba RimColor = Rgba.White.WithAlpha(0.22f);

    private RemoteTexture _art = null!;
    private TexturePicture? _picture;
    private Node? _awning;
    private Avatar? _maker;

    public static float Rim(float side) => MathF.Max(2, side * 0.024f);

    public static GamePicture On(Node node, string art)
    {
        var side = node.Box.Size.X;
        var corner = side * 0.23f;
        var picture = node.Add<GamePicture>();
        node.AddBox(
            new BoxStyle
            {
                Fill = Look.Night7,
                Corner = corner,
                Shadow = Styles.CardShadow with { Y = side * 0.05f, Blur = side * 0.1f },
            }
        );
        var inside = node.Fill("Inside");
        inside.Add<Mask>().Corner = corner;
        // Seen until the picture comes, and when there is none.
        inside.Fill("Waiting").AddBox(Waiting).Hits = false;
        inside.Sign(MaterialIconKind.Star, Look.Cream, side * 0.22f, side * 0.22f, side * 0.56f);
        picture._art = inside.Fill("Art").Add<RemoteTexture>();
        picture._art.ReleaseOnDisable = false;
        picture.Art = art;
        node.Fill("Rim")
            .AddBox(
                new BoxStyle
                {
                    Fill = Rgba.Clear,
                    Corner = corner,
                    Border = Rim(side),
                    BorderColor = RimColor,
                }
            )
            .Hits = false;
        return picture;
    }

    /// <summary>Key of a drawing, or the address of a picture.</summary>
    public string Art
    {
        get => _art.url ?? "";
        set
        {
            if (value == Art)
                return;
            _art.TargetSize = PictureWidth;
            _art.url = value;
        }
    }

    /// <summary>Covers the art with a picture that has no address yet; it belongs to whoever made it.</summary>
    public SKImage? Picture
    {
        set
        {
            if (value == null && _picture == null)
                return;
            if (_picture == null)
            {
                _picture = _art.Node.Parent!.Fill("Picture").Add<TexturePicture>();
                (_picture.Hits, _picture.Cover) = (false, true);
            }
            _picture.Image = value;
        }
    }

    /// <summary>Whether a picture from outside is shown whole or fills the tile.</summary>
    public bool Fit
    {
        set => _art.Fit = value;
    }

    /// <summary>Shows who made the game, or that it is a stock game (none). An empty face leaves only the roof.</summary>
    public void MadeBy(string? face, Rgba awning)
    {
        var side = Node.Box.Size.X;
        if (face != null && _awning == null)
        {
            _awning = Awning.Over(Node, AwningSize.Tile, awning).Node;
            var size = side * 0.3f;
            _maker = Avatar.On(Node.Put("Maker", side - size * 0.8f, side - size * 0.85f, size, size), face);
        }
        if (_awning == null)
            return;
        _awning.On = face != null;
        _maker!.Node.On = !string.IsNullOrEmpty(face);
        if (face == null)
            return;
        _awning.Get<Awning>()!.Tone = awning;
        _maker.Picture = face;
    }
}
