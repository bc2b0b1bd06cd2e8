using System.Numerics;
using Engine;

namespace Velmora;

/// <summary>Short functions that place things on a screen. Positions are measured from the parent's upper left corner.</summary>
public static class Place
{
    /// <summary>Adds a child with this position and size.</summary>
    public static Node Put(this Node parent, string name, float x, float y, float width, float height)
    {
        var node = new Node(name, parent);
        node.At(x, y, width, height);
        return node;
    }

    /// <summary>Sets the node's position and size. It rotates and scales about its middle.</summary>
    public static Node At(this Node node, float x, float y, float width, float height)
    {
        node.Box.Pin(0, 1, pivotToo: false);
        node.Box.Size = new(width, height);
        node.Box.Place = new(x + width / 2, -y - height / 2);
        return node;
    }

    /// <summary>
    /// Adds a child whose position is measured from the parent's middle, upwards. For game worlds and for rotating things.
    /// </summary>
    /// <param name="height">0 for a square.</param>
    public static Node PutMiddle(this Node parent, string name, Vector2 place, float width, float height = 0)
    {
        var node = new Node(name, parent);
        (node.Box.Size, node.Box.Place) = (new(width, height == 0 ? width : height), place);
        return node;
    }

    /// <summary>Adds a child that fills the parent.</summary>
    public static Node Fill(this Node parent, string name, float inset = 0)
    {
        var node = new Node(name, parent);
        node.Box.Stretch(inset);
        return node;
    }

    /// <summary>Adds a child along the parent's lower edge, as wide as the parent.</summary>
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

    /// <summary>Adds a text that fills the node.</summary>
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

    /// <summary>Limits the text to one line. A longer one ends with "…".</summary>
    public static Label OneLine(this Label label)
    {
        label.Wrap = false;
        label.Ellipsis = true;
        return label;
    }

    /// <summary>Marks a text or button on a page's background, so that the distant fair stays below it.</summary>
    public static T OnSky<T>(this T part)
        where T : Component
    {
        part.Node.Add<SkyWords>();
        return part;
    }

    /// <summary>Reduces the font down to this size before the text is cut off.</summary>
    public static Label Shrink(this Label label, float smallest)
    {
        label.SmallestSize = smallest;
        return label;
    }

    /// <summary>For a text beside others in a row: one line, whose font is reduced down to this size before the text is cut off.</summary>
    public static Label GiveWay(this Label label, float smallest)
    {
        label.OneLine().Shrink(smallest).Node.Add<LayoutElement>().MinWidth = 0;
        return label;
    }

    /// <summary>For a large text in front of a picture: adds a dark outline in the picture's hue, so that it can be read.</summary>
    public static Label Rim(this Label label, Rgba ground)
    {
        label.Raise(RaisedButton.Shade(ground));
        (label.Outline, label.OutlineColor) = (MathF.Max(3, label.Size * 0.05f), label.Under!.Value.Color);
        return label;
    }

    /// <summary>For a large text on a plain ground: adds a shadow below the letters in the ground's hue.</summary>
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

    /// <summary>Makes the node show a sprite. Taps go through it.</summary>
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
