using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>Makes one of a sky's stars light up from time to time.</summary>
public sealed class Twinkle : Graphic
{
    private const float Side = 44,
        Each = 2.5f,
        Shining = 1.2f;

    // Number of brightness levels. Finer ones would not be visible, but would redraw the sky in every frame.
    private const int Steps = 16;

    // Steps from one star to the next, so that neighbours don't follow each other.
    private const int Apart = 3;

    private static readonly SKPath Ray = SKPath.ParseSvgPathData("M0-1Q.1-.1 1 0 .1.1 0 1-.1.1-1 0-.1-.1 0-1Z");
    private static readonly SKPaint Light = new() { IsAntialias = true };

    private SKPoint[] _stars = [];
    private float _shine;

    protected override bool TellsChanges => true;

    /// <param name="stars">Positions from the upper left corner of the sky.</param>
    public static void Over(Node sky, SKPoint[] stars)
    {
        var twinkle = sky.Put("Star", 0, 0, Side, Side).Add<Twinkle>();
        (twinkle._stars, twinkle.Hits) = (stars, false);
    }

    protected override void OnFrame()
    {
        Idle.Lives();
        var time = App.Clock.RawTime;
        var shine = MathF.Sin(MathF.Min((float)(time % Each) / Shining, 1) * MathF.PI);
        shine = MathF.Round(shine * Steps) / Steps;
        if (shine == _shine || Node.IsCovered())
            return;
        // It moves to the next star while it is dark.
        if (_shine == 0)
        {
            var star = _stars[(int)(time / Each) * Apart % _stars.Length];
            Node.At(star.X - Side / 2, star.Y - Side / 2, Side, Side);
        }
        Change(ref _shine, shine);
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_shine <= 0)
            return;
        Light.Color = SKColors.White.WithAlpha((byte)(255 * alpha * _shine));
        var size = width / 2 * (0.4f + 0.6f * _shine);
        canvas.Save();
        canvas.Translate(width / 2, height / 2);
        canvas.Scale(size);
        canvas.DrawPath(Ray, Light);
        canvas.Restore();
    }
}
