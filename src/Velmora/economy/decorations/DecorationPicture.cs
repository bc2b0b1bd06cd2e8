namespace Velmora;

/// <summary>The picture of a decoration, ready to be put on a player.</summary>
public interface IDecoration
{
    string key { get; }
    Node transform { get; }

    /// <summary>The part that cells of lists show.</summary>
    Node storeCellAnchor { get; }

    /// <summary>Colours in hex; the first one that does not read leaves itself and the rest as they are.</summary>
    void SetColors(IReadOnlyList<string>? colors);
}

/// <summary>
/// A drawing from "sprites/decorations", or up to three white ones of the same name ("cap-1", "cap-2", "cap-3") that take the
/// colours of the catalogue.
/// </summary>
public sealed class DecorationPicture : Component, IDecoration
{
    private const string Folder = "decorations/";
    private const int MostLayers = 3;

    private SpritePicture[] _layers = [];

    public string key { get; private set; } = "";
    public Node transform => Node;
    public Node storeCellAnchor { get; private set; } = null!;

    public void SetColors(IReadOnlyList<string>? colors)
    {
        for (var i = 0; i < Math.Min(_layers.Length, colors?.Count ?? 0); i++)
        {
            if (!Rgba.TryParse("#" + colors![i], out var color)) return;
            _layers[i].Color = color;
        }
    }

    public static bool Exists(DecorationsManager.Decoration decoration) => Drawings(decoration).Count > 0;

    private static List<string> Drawings(DecorationsManager.Decoration decoration)
    {
        var whole = Folder + decoration.prefabName;
        return App.Content.Sprite(whole) != null
            ? [whole]
            : [.. Enumerable.Range(1, MostLayers).Select(i => $"{whole}-{i}").TakeWhile(layer => App.Content.Sprite(layer) != null)];
    }

    internal static DecorationPicture? Create(DecorationsManager.Decoration decoration)
    {
        var drawings = Drawings(decoration);
        if (drawings.Count == 0) return null;
        var node = new Node(decoration.prefabName + "ORN");
        node.Box.Stretch();
        var picture = node.Add<DecorationPicture>();
        picture.key = decoration.key;
        picture.storeCellAnchor = node.Fill("Drawing");
        picture._layers = [.. drawings.Select(drawing =>
        {
            var layer = picture.storeCellAnchor.Fill(drawing).Add<SpritePicture>();
            (layer.Key, layer.Hits, layer.Cover) = (drawing, false, decoration.category == DecorationCategory.background);
            return layer;
        })];
        picture.SetColors(decoration.colorValues);
        return picture;
    }
}
