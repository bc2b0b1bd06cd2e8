using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>A tile of a sliding puzzle.</summary>
public sealed class SlidingPuzzleTileWG : TouchTile
{
    // Size of a cell for which the following measures are made.
    private const float Cell = 230,
        Lip = 18,
        Corner = 44;
    private const float PictureGap = 0.05f,
        PictureCorner = 30;

    private static readonly Ease Glide = Ease.OutCubic;

    private Node? _gap;
    private Box? _home;
    private bool _isHome;

    public int index { get; private init; }

    private float Scale => Node.Box.Size.X / Cell;

    public static float CornerOf(float cell) => MathF.Round(Corner * cell / Cell);

    /// <summary>Adds a tile with the size of a cell in the middle of the box.</summary>
    public static SlidingPuzzleTileWG New(Node box, int index, float cell)
    {
        var node = new Node($"Tile {index}", box);
        node.Box.Size = new(cell);
        return (SlidingPuzzleTileWG)node.Add(new SlidingPuzzleTileWG { index = index });
    }

    /// <summary>Shows the number of the tile.</summary>
    public void Colorize(ButtonKind kind)
    {
        var face = Node.Fill("Face", 4 * Scale);
        face.AddBox(RaisedButton.StyleOf(kind, MathF.Round(Lip * Scale), CornerOf(Node.Box.Size.X)));
        var words = face.Fill("Number");
        words.Box.InsetMin = new(0, Lip * Scale);
        words.Write($"{index + 1}", TextStyle.Board.At(150 * Scale), Align.Middle).Tone(Look.Ink).Wrap = false;
    }

    /// <summary>Shows the tile's part of the picture.</summary>
    public void SetTexture(SKImage picture, Area part)
    {
        var corner = MathF.Round(PictureCorner * Scale);
        _gap = Node.Fill("Face", Node.Box.Size.X * PictureGap / 2);
        _gap.AddBox(
            new BoxStyle
            {
                Fill = Look.Ink,
                Corner = corner,
                Shadow = Styles.ButtonShadow,
            }
        );
        var face = _gap.Fill("Picture");
        face.Add<Mask>().Corner = corner;
        var shown = face.Add<TexturePicture>();
        (shown.Image, shown.Window, shown.Hits) = (picture, part, false);
        _gap.Fill("Light")
            .AddBox(
                new BoxStyle
                {
                    Fill = Rgba.Clear,
                    Corner = corner,
                    Border = 4,
                    BorderColor = Rgba.White.WithAlpha(0.35f),
                }
            )
            .Hits = false;
    }

    /// <summary>Marks the tile if it is in its right cell.</summary>
    public void SetHome(bool home, float delay)
    {
        if (home == _isHome)
            return;
        _isHome = home;
        _home ??= AddGleam();
        Tweens.Kill(_home);
        _home.FadeTo(home ? 1 : 0, 0.2f).Delay(home ? delay : 0);
        if (home)
            Node.PunchScale(0.06f, 0.25f, 1, 0).Delay(delay);
    }

    private Box AddGleam()
    {
        var gleam = Node.Fill("Home", Node.Box.Size.X * PictureGap / 2)
            .AddBox(
                new BoxStyle
                {
                    Fill = Rgba.Clear,
                    Corner = MathF.Round(PictureCorner * Scale),
                    Border = MathF.Round(9 * Scale),
                    BorderColor = Look.MintText,
                }
            );
        (gleam.Hits, gleam.Color) = (false, Rgba.White.WithAlpha(0));
        return gleam;
    }

    /// <summary>Closes the gaps between the parts of the picture.</summary>
    public void CloseGap() => _gap?.ScaleTo(1 / (1 - PictureGap), 0.3f).Ease(Ease.InOutSine);

    public void Slide(Vector2 place, float seconds, float delay)
    {
        // Stop a hop that is still running.
        Tweens.Kill(Node);
        Node.PlaceTo(place, seconds - delay).Ease(Glide).Delay(delay);
    }
}
