using System.Numerics;

namespace Velmora;

/// <summary>Arrows that point right, can be tinted and look thick. The thickness is below the arrow at any angle.</summary>
internal static class SwipeArrows
{
    public const string Stock = "swiperArrow";

    /// <summary>Arrows that makers of games can choose.</summary>
    public static readonly string[] Keys = [Stock, "swiperChevron", "swiperDart", "swiperFish"];

    [Template(Stock)]
    private static Node Arrow() => New("right");

    [Template("swiperChevron")]
    private static Node Chevron() => New("chevron");

    [Template("swiperDart")]
    private static Node Dart() => New("dart");

    [Template("swiperFish")]
    private static Node Fish() => New("fish");

    private static Node New(string name)
    {
        var node = PictureAsset.Square(out TintableMinigameAsset asset);
        var shape = $"arrows/{name}-face";
        var thick = node.Add<Thickness>();
        thick.Add(Layer("Shadow", shape, Look.Ink.WithAlpha(0.2f)), 0.11f);
        var lip = Layer("Lip", shape, Rgba.White);
        thick.Add(lip, 0.055f);
        var face = Layer("Face", shape, Rgba.White);
        Layer("Light", $"arrows/{name}-light", Rgba.White);
        (thick.Face, thick.Lip) = (face, lip);
        asset.ColoredGraphics = [face];
        asset.DetectSpriteRenderers();
        return node;

        SpritePicture Layer(string layer, string sprite, Rgba color)
        {
            var picture = node.Fill(layer).Add<SpritePicture>();
            (picture.Key, picture.Color, picture.Hits) = (sprite, color, false);
            return picture;
        }
    }

    /// <summary>Tints the arrow. Pictures that cannot be tinted keep their colours.</summary>
    public static void Tint(ConfigurableMinigameAsset arrow, Rgba color) => (arrow as TintableMinigameAsset)?.Setup(color);
}

/// <summary>Keeps the layers that make a node look thick below it on the screen, at any angle of the node.</summary>
public sealed class Thickness : Component
{
    private readonly List<Node> _layers = [];
    private readonly List<float> _depths = [];

    /// <summary>The `Lip` has a darker shade of its colour.</summary>
    public Graphic Face { get; set; } = null!;
    public Graphic Lip { get; set; } = null!;

    /// <param name="depth">Distance below the face, as a share of the node's height.</param>
    public void Add(Graphic layer, float depth)
    {
        _layers.Add(layer.Node);
        _depths.Add(depth);
    }

    protected override void OnFrame()
    {
        Lip.Color = RaisedButton.Shade(Face.Color);
        var down = Node.ToLocal(Node.WorldPosition - Vector2.UnitY);
        if (down == Vector2.Zero)
            return;
        down = Vector2.Normalize(down) * Node.Box.CurrentSize.Y;
        for (var i = 0; i < _layers.Count; i++)
            _layers[i].Box.Place = down * _depths[i];
    }
}
