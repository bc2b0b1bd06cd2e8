using SkiaSharp;

namespace Velmora;

/// <summary>The light over the snow: morning or night, as the ground asks for it.</summary>
public sealed class SlopeLight : Component
{
    private static readonly Dictionary<string, (Rgba Far, Rgba Near)> Lights = new()
    {
        ["DHSkiing_BGTex_Tiled_Snow"] = (((Rgba)"#FFD3DC").WithAlpha(0.6f), ((Rgba)"#8FC4F2").WithAlpha(0.35f)),
        ["DHSkiing_BGTex_Tiled_Mint"] = (((Rgba)"#FFF1C9").WithAlpha(0.5f), ((Rgba)"#7FD8D0").WithAlpha(0.35f)),
        ["DHSkiing_BGTex_Tiled_Dusk"] = (((Rgba)"#2C2A86").WithAlpha(0.72f), ((Rgba)"#5B4FD0").WithAlpha(0.5f)),
    };

    internal CarRacingBackground _background = null!;
    internal Box _box = null!;

    private string? _shown;

    protected override void OnFrame()
    {
        if (_background.config?.spriteKey is not { } ground || ground == _shown) return;
        _shown = ground;
        _box.Enabled = Lights.TryGetValue(ground, out var light);
        if (_box.Enabled) _box.Style = new BoxStyle { Fill = light.Far, FillTo = light.Near };
    }
}

/// <summary>Snow in the air. The nearer a flake, the faster it passes when one goes down.</summary>
public sealed class Snowfall : Graphic
{
    private const int Flakes = 60;
    private const float Fall = 70, Wind = 24, Depth = 0.2f;

    private static readonly SKPaint Paint = new() { IsAntialias = true };
    private static readonly (float X, float Y, float Near)[] Places = Scatter();

    internal Camera _camera = null!;

    public Snowfall() => Hits = false;

    private static (float, float, float)[] Scatter()
    {
        var random = new Random(3);
        return [.. Enumerable.Range(0, Flakes).Select(_ => (random.NextSingle(), random.NextSingle(), 0.4f + 0.6f * random.NextSingle()))];
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        var (time, gone) = ((float)(App.Clock.Time % 3600), _camera.Node.Position.Y * Depth);
        Paint.Color = SKColors.White.WithAlpha((byte)(220 * alpha));
        foreach (var (x, y, near) in Places)
        {
            var (left, top) = (x * width + MathF.Sin(time + 9 * y) * Wind * near, y * height + (time * Fall + gone) * near);
            canvas.DrawCircle(left, (top % height + height) % height, 2 + 4.5f * near, Paint);
        }
    }
}
