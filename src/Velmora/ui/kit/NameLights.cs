using SkiaSharp;

namespace Velmora;

/// <summary>Makes a light run through the bulbs of the game's logo.</summary>
public static class NameLights
{
    private const int Apart = 6;
    private const float Radius = 7;

    /// <param name="name">Its drawing has a path "bulbs" with a short line for each bulb.</param>
    /// <param name="scale">Size on the screen in relation to the drawing.</param>
    /// <param name="letters">Size of the letters in relation to those of the logo.</param>
    public static void On(SpritePicture name, float scale, float letters = 1)
    {
        if (
            App.Content.Sprite(name.Key) is not { } drawing
            || File.ReadAllText(drawing.Path).Split("id=\"bulbs\" d=\"") is not [_, var lines]
        )
        {
            return;
        }

        using var path = SKPath.ParseSvgPathData(lines[..lines.IndexOf('"')]);
        path.Transform(SKMatrix.CreateScale(scale, scale));
        var area = path.Bounds;
        var bulbs = path.Points.Where((_, i) => i % 2 == 0).Select(point => point - area.Location).ToArray();
        // As small as possible: everything in this area is redrawn with each step of the light.
        var sign = name.Node.Put("Bulbs", area.Left, area.Top, area.Width, area.Height);
        RunningLight.On(sign, bulbs, Apart, Radius * scale * letters);
    }
}
