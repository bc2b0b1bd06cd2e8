namespace Velmora;

/// <summary>One base with its letter. Its joint points to the middle of the strand.</summary>
public sealed class DnaBase : Component
{
    /// <summary>Size of the drawings, and their width without the joint.</summary>
    public const float ArtWidth = 280,
        ArtHeight = 104,
        BodyWidth = 240;

    /// <summary>The base without the joint, which reaches into the other half.</summary>
    internal Node Body { get; private set; } = null!;

    private SpritePicture _art = null!;
    private Label _label = null!;

    /// <param name="atRight">True for a base in the right half of the strand.</param>
    public static DnaBase New(Node parent, float x, float y, float height, bool atRight)
    {
        var width = height * ArtWidth / ArtHeight;
        var node = parent.Put("Base", x, y, width, height);
        var acid = node.Add<DnaBase>();
        acid._art = node.Sprite("", 0, 0, width, height);
        if (atRight)
            acid._art.Node.Scale = new(-1, 1);
        node.Sprite("dna/shine", atRight ? width * 0.21f : 0, 0, width, height);
        acid._label = node.Put("Letter", width * (atRight ? 0.22f : 0.02f), 0, width * 0.76f, height * 0.88f)
            .Write("", TextStyle.Hero.At(height * 0.74f), Align.Middle)
            .Tone(Look.Ink);
        var body = width * BodyWidth / ArtWidth;
        acid.Body = node.Put("Body", atRight ? width - body : 0, 0, body, height);
        return acid;
    }

    public char Letter
    {
        get;
        set
        {
            field = value;
            _label.Text = value.ToString();
            (_art.Key, _art.Color) = value switch
            {
                'A' => ("dna/base-a", (Rgba)"#FF9AE0"),
                'T' => ("dna/base-t", "#6BDEF9"),
                'C' => ("dna/base-c", "#FFC53D"),
                _ => ("dna/base-g", "#9BE37A"),
            };
        }
    }
}
