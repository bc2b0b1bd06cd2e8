namespace Velmora;

/// <summary>The picture of a decoration, ready to be put on a player.</summary>
public interface IDecoration
{
    string key { get; }
    Node transform { get; }

    /// <summary>The part that list cells show.</summary>
    Node storeCellAnchor { get; }

    /// <summary>Sets the colours of the layers, in hex. From the first invalid one on, the colours stay unchanged.</summary>
    void SetColors(IReadOnlyList<string>? colors);
}

/// <summary>
/// A sprite from "sprites/decorations". A decoration with colours has a white sprite for each of them ("cap-1", "cap-2", "cap-3"), which
/// is tinted.
/// </summary>
public sealed class DecorationPicture : Component, IDecoration
{
    private const string Folder = "decorations/";
    private const int MaxLayers = 3;

    private SpritePicture[] _layers = [];

    public string key { get; private set; } = "";
    public Node transform => Node;
    public Node storeCellAnchor { get; private set; } = null!;

    public void SetColors(IReadOnlyList<string>? colors)
    {
        for (var i = 0; i < Math.Min(_layers.Length, colors?.Count ?? 0); i++)
        {
            if (!Rgba.TryParse("#" + colors![i], out var color))
                return;
            _layers[i].Color = color;
        }
    }

    public static bool Exists(DecorationsManager.Decoration decoration) =>
        Drawings(decoration).All(drawing => App.Content.Sprite(drawing) != null);

    private static IEnumerable<string> Drawings(DecorationsManager.Decoration decoration) =>
        decoration.colorValues is { Count: > 0 } colors
            ? Enumerable.Range(1, Math.Min(colors.Count, MaxLayers)).Select(i => $"{Folder}{decoration.prefabName}-{i}")
            : [Folder + decoration.prefabName];

    internal static DecorationPicture? Create(DecorationsManager.Decoration decoration)
    {
        if (!Exists(decoration))
            return null;
        var node = new Node(decoration.prefabName + "ORN");
        node.Box.Stretch();
        var picture = node.Add<DecorationPicture>();
        picture.key = decoration.key;
        picture.storeCellAnchor = node.Fill("Drawing");
        picture._layers =
        [
            .. Drawings(decoration)
                .Select(drawing =>
                {
                    var layer = picture.storeCellAnchor.Fill(drawing).Add<SpritePicture>();
                    (layer.Key, layer.Hits, layer.Cover) = (drawing, false, decoration.category == DecorationCategory.background);
                    return layer;
                }),
        ];
        picture.SetColors(decoration.colorValues);
        return picture;
    }
}
