using System.Numerics;

namespace Velmora;

/// <summary>The water with its light, distant reefs, the sea bed and the surface. It moves with the camera, so it has no ends.</summary>
public sealed class Sea : Component
{
    /// <summary>Twice the widest view in play, so that square pictures are filled too.</summary>
    private const float Width = 2000;

    private const float Half = RereRazovTemplate.Height / 2,
        Waves = 36,
        SkyHeight = 304,
        SandHeight = 600;

    private static readonly BoxStyle Sky = new() { Fill = "#FFE9C4", FillTo = "#FFF6E4" };

    private readonly List<(Node Strip, float Distance)> _strips = [];
    private Camera _camera = null!;
    private Node _rays = null!,
        _sand = null!,
        _sky = null!;

    /// <summary>Colours of the water, from the sea bed up.</summary>
    public GradientMesh Water { get; private set; } = null!;

    protected override void OnLate()
    {
        var (x, seen) = (_camera.Node.Position.X, _camera.Seen);
        // The editor can show more of the sea than play does.
        var width = MathF.Max(Width, 1.2f * seen.Width);
        _rays.Scale = new(width / Width, 1);
        _sky.Box.Height = MathF.Max(SkyHeight, seen.Top - Half);
        _sand.Box.Height = MathF.Max(SandHeight, -Half - seen.Y);
        foreach (var (strip, distance) in _strips)
        {
            if (strip != _rays)
                strip.Box.Width = width;
            // Keep the water still on the screen when the view swings, so that it is not painted again.
            var at = distance == 1 ? x + _camera.Offset.X : x;
            // Distant strips follow the camera through their parent. Their tiles keep still relative to it.
            strip.Parent!.Position = new(at * distance, strip.Parent.Position.Y);
            strip.Position = new(at * (1 - distance), strip.Position.Y);
        }
    }

    /// <summary>Builds everything behind the course.</summary>
    internal static Sea Build(Node world, Camera camera)
    {
        var sea = new Node("Sea", world).Add<Sea>();
        sea._camera = camera;
        sea.Water = sea.Strip(sea.Node, "Water", Half + Waves, 2 * (Half + Waves), 1).Add<GradientMesh>();
        sea._rays = sea.Strip(sea.Node, "Rays", Look.Height / 2, Look.Height, 1);
        sea._rays.Add<TentRays>().Strength = 0.1f;
        // One shoal swims ahead of the view, the other one falls behind.
        sea.Tiles(sea.Node, "squid/shoal", 1000, 400, 330, 1.12f, 0.2f);
        sea.Tiles(sea.Node, "squid/shoal", 640, 256, 40, 0.6f, 0.14f);
        sea.Tiles(sea.Node, "squid/reef-far", 800, 320, -223, 0.75f, 0.3f);
        sea.Tiles(sea.Node, "squid/reef-far", 600, 240, -323, 0.5f, 0.5f);
        return sea;
    }

    /// <summary>Builds the sand and the sky, which hide the ends of the columns.</summary>
    internal void BuildEdges(Node parent)
    {
        _sand = Strip(parent, "Sand", -Half - 80, 0, 0);
        _sand.Box.Pivot = new(0.5f, 1);
        _sand.AddBox(new BoxStyle { Fill = "#FFDF9E" }).Hits = false;
        Tiles(parent, "squid/ground", 600, 120, -Half + 30, 0, 1);
        _sky = Strip(parent, "Sky", Half + Waves - 4, 0, 0);
        _sky.Box.Pivot = new(0.5f, 0);
        _sky.AddBox(Sky).Hits = false;
        Tiles(parent, "squid/sky", 2000, 280, Half + Waves + 250, 0.85f, 1);
    }

    /// <summary>Builds the waves in front of everything.</summary>
    internal void BuildSurface(Node parent) => Tiles(parent, "squid/surface", 600, 80, Half + Waves, 0, 1);

    private void Tiles(Node parent, string sprite, float width, float height, float top, float distance, float alpha)
    {
        var strip = Strip(parent, sprite, top, height, distance);
        // Cut the outermost lines, because they take some colour of the next tile.
        strip.Box.Height -= 2;
        var tiles = strip.Add<TiledPicture>();
        (tiles.Sprite, tiles.Tile, tiles.Color, tiles.Hits) = (Sprites.Get(sprite), width, Rgba.White.WithAlpha(alpha), false);
    }

    private Node Strip(Node parent, string name, float top, float height, float distance)
    {
        var strip = new Node(name, new Node(name, parent) { Position = new(0, top) }) { Position = new(0, -height / 2) };
        strip.Box.Size = new(Width, height);
        _strips.Add((strip, distance));
        return strip;
    }
}
