using System.Numerics;
using Engine;

namespace Velmora;

/// <summary>Short ways to put things on a screen. All measures count from the parent's upper left corner.</summary>
public static class Place
{
    /// <summary>A child with this place and size.</summary>
    public static Node Put(this Node parent, string name, float x, float y, float width, float height)
    {
        var node = new Node(name, parent);
        node.At(x, y, width, height);
        return node;
    }

    /// <summary>Gives the node this place and size; it turns and grows about its middle.</summary>
    public static Node At(this Node node, float x, float y, float width, float height)
    {
        node.Box.Pin(0, 1, pivotToo: false);
        node.Box.Size = new(width, height);
        node.Box.Place = new(x + width / 2, -y - height / 2);
        return node;
    }

    /// <summary>A child whose place counts from the parent's middle, upwards: for worlds and for things that turn.</summary>
    /// <param name="height">0: a square.</param>
    public static Node PutMiddle(this Node parent, string name, Vector2 place, float width, float height = 0)
    {
        var node = new Node(name, parent);
        (node.Box.Size, node.Box.Place) = (new(width, height == 0 ? width : height), place);
        return node;
    }

    /// <summary>A child that fills the parent.</summary>
    public static Node Fill(this Node parent, string name, float inset = 0)
    {
        var node = new Node(name, parent);
        node.Box.Stretch(inset);
        return node;
    }

    /// <summary>A child along the parent's lower edge, as wide as the parent.</summary>
    public static Node PutLow(this Node parent, string name, float height, float margin = 0)
    {
        var node = new Node(name, parent);
        node.Box.AnchorMin = new(0, 0);
        node.Box.AnchorMax = new(1, 0);
        node.Box.InsetMin = new(margin, margin);
        node.Box.InsetMax = new(-margin, margin + height);
        return node;
    }

    public static Label Text(
        this Node parent,
        string text,
        TextStyle style,
        float x,
        float y,
        float width,
        float height,
        Align across = Align.Start
    ) => parent.Put("Text", x, y, width, height).Write(text, style, across);

    /// <summary>Text filling the node.</summary>
    public static Label Write(this Node node, string text, TextStyle style, Align across = Align.Start)
    {
        var label = node.Add<Label>();
        label.Face = style.Face;
        label.Size = style.Size;
        label.LineHeight = style.LineHeight;
        label.Color = Look.Cream;
        label.Across = across;
        label.Text = text;
        return label;
    }

    public static Label Tone(this Label label, Rgba color)
    {
        label.Color = color;
        return label;
    }

    /// <summary>One line that ends with "…" when it is too long.</summary>
    public static Label OneLine(this Label label)
    {
        label.Wrap = false;
        label.Ellipsis = true;
        return label;
    }

    /// <summary>Stands on a page's ground, where the far fair keeps off it.</summary>
    public static T OnSky<T>(this T part)
        where T : Component
    {
        part.Node.Add<SkyWords>();
        return part;
    }

    /// <summary>Shrinks down to this size before anything is cut.</summary>
    public static Label Shrink(this Label label, float smallest)
    {
        label.SmallestSize = smallest;
        return label;
    }

    /// <summary>One line that leaves room for what stands beside it in a row: it shrinks down to this size, then ends with "…".</summary>
    public static Label GiveWay(this Label label, float smallest)
    {
        label.OneLine().Shrink(smallest).Node.Add<LayoutElement>().MinWidth = 0;
        return label;
    }

    /// <summary>Large words in front of a picture: a deep rim in its own hue keeps them apart from whatever lies behind.</summary>
    public static Label Rim(this Label label, Rgba ground)
    {
        label.Raise(RaisedButton.Shade(ground));
        (label.Outline, label.OutlineColor) = (MathF.Max(3, label.Size * 0.05f), label.Under!.Value.Color);
        return label;
    }

    /// <summary>Large words on a plain ground: a lip below them in its own hue.</summary>
    public static Label Raise(this Label label, Rgba ground)
    {
        label.Under = new(0, label.Size * 0.05f, 0, RaisedButton.Shade(ground));
        return label;
    }

    public static Label FromTop(this Label label)
    {
        label.Down = Align.Start;
        return label;
    }

    public static SpritePicture Sprite(this Node parent, string key, float x, float y, float width, float height) =>
        parent.Put(key, x, y, width, height).Picture(key);

    /// <summary>The node itself shows this sprite. Fingers go through it.</summary>
    public static SpritePicture Picture(this Node node, string key)
    {
        var picture = node.Add<SpritePicture>();
        (picture.Key, picture.Hits) = (key, false);
        return picture;
    }

    public static Glyph Sign(this Node parent, Material.Icons.MaterialIconKind kind, Rgba color, float x, float y, float side)
    {
        var glyph = parent.Put(Glyph.Name(kind), x, y, side, side).Add<Glyph>();
        glyph.Kind = kind;
        glyph.Color = color;
        return glyph;
    }

    public static Box AddBox(this Node node, BoxStyle style)
    {
        var box = node.Add<Box>();
        box.Style = style;
        return box;
    }
}
