/*
 * Tints the snow with a gradient chosen by the sprite key of the ground, which OnFrame compares
 * with the last key it handled, so that the shape changes only when the ground does.
 */
namespace Velmora;

/// <summary>Light over the snow. It depends on the chosen ground.</summary>
public sealed class SlopeLight : Component
{
    private const string Dusk = "DHSkiing_BGTex_Tiled_Dusk";

    private static readonly Dictionary<string, (Rgba Far, Rgba Near)> Lights = new()
    {
        ["DHSkiing_BGTex_Tiled_Snow"] = (((Rgba)"#FF9FBE").WithAlpha(0.55f), ((Rgba)"#4E97F2").WithAlpha(0.54f)),
        ["DHSkiing_BGTex_Tiled_Mint"] = (((Rgba)"#A9EFC4").WithAlpha(0.6f), ((Rgba)"#35AFC0").WithAlpha(0.55f)),
        [Dusk] = (((Rgba)"#2C2A86").WithAlpha(0.72f), ((Rgba)"#5B4FD0").WithAlpha(0.5f)),
    };

    internal CarRacingBackground _background = null!;
    internal Shape _shape = null!;

    private string? _shown;

    public static bool IsNight(CarRacingBackground.CarRacingBackgroundConfig ground) => ground.spriteKey == Dusk;

    protected override void OnFrame()
    {
        if (_background.config?.spriteKey is not { } ground || ground == _shown)
            return;
        _shown = ground;
        // A ground that is missing from the table gets no light: the shape is switched off and its
        // gradient is left alone.
        _shape.Enabled = Lights.TryGetValue(ground, out var light);
        if (_shape.Enabled)
            _shape.Gradient = new(light.Far, light.Near);
    }
}
