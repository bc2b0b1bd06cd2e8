/*
 * Shows one word on a plate that starts in cream and takes the colour given to Paint. New must
 * create the word, because it sets the plate and label that Text and Paint use.
 */
namespace Velmora;

/// <summary>A word to find, in the list above the letters.</summary>
public sealed class WordCell : Component
{
    private static readonly BoxStyle Missing = new()
    {
        Fill = Look.Cream,
        Lip = 10,
        LipColor = Look.CreamLip,
        Corner = 32,
    };

    private Box _plate = null!;
    private Label _label = null!;

    public bool isDiscovered { get; set; }
    public string Text => _label.Text;

    public static WordCell New(Node node, string text)
    {
        var word = node.Add<WordCell>();
        word._plate = node.AddBox(Missing);
        word._plate.Hits = false;
        var words = node.Fill("Word");
        (words.Box.InsetMin, words.Box.InsetMax) = (new(16, 16), new(-16, 0));
        word._label = words.Write(text, TextStyle.Hero.At(62), Align.Middle).Tone(Look.Ink).Shrink(20);
        word._label.Wrap = false;
        return word;
    }

    /// <summary>
    /// Changes the looks only: isDiscovered is set separately, whatever found says.
    /// </summary>
    public void Paint(Rgba color, bool found)
    {
        _plate.Style = WordColors.Chip(color);
        _label.Color = found ? Rgba.White : Look.Ink;
    }
}
