using Engine;
using Material.Icons;
using SkiaSharp;

namespace Velmora;

/// <summary>A game's picture. Games made by players have an awning and the maker's avatar.</summary>
public sealed class GamePicture : Component
{
    private const int PictureWidth = 256;

    private static readonly BoxStyle Waiting = new() { Fill = "#93A5FF", FillTo = "#4B46C8" };

    /// <summary>Colour of the frame, also for badges on it.</summary>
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
        // Shown until the picture is loaded, and when it cannot be loaded.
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

    /// <summary>Key of a drawing, or address of a picture.</summary>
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

    /// <summary>Covers <see cref="Art"/> with a picture that has no address yet. The caller disposes it.</summary>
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

    /// <summary>True shows a downloaded picture whole; false fills the tile and crops it.</summary>
    public bool Fit
    {
        set => _art.Fit = value;
    }

    /// <summary>
    /// Shows the maker's portrait on an awning. Null removes both, for games of the app; an empty string shows only the awning.
    /// </summary>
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
