using System.Numerics;

namespace Velmora;

/// <summary>One letter of the grid.</summary>
public sealed class MG_wordSearchLetterCELL : Component
{
    private const float Inset = 2.5f;

    private Box bg = null!;
    private Label label = null!;
    private BoxStyle _plain = new();
    private Rgba? _found,
        _swiped;

    public static MG_wordSearchLetterCELL New(Node parent)
    {
        var node = new Node("Letter", parent);
        var cell = node.Add<MG_wordSearchLetterCELL>();
        var plate = node.Fill("Plate", Inset);
        cell.bg = plate.AddBox(cell._plain);
        cell.bg.Hits = false;
        cell.label = plate.Fill("Label").Write("", TextStyle.Hero.At(52), Align.Middle);
        cell.label.Wrap = false;
        return cell;
    }

    public void Init(char letter, BoxStyle plate)
    {
        _plain = plate;
        (_found, _swiped) = (null, null);
        label.Text = letter.ToString();
        Dress();
    }

    /// <summary>Colour of the player's line; null if it does not cross this letter.</summary>
    public Rgba? Swiped
    {
        set
        {
            if (_swiped == value)
                return;
            _swiped = value;
            Dress();
        }
    }

    /// <summary>Marks the letter as part of a found word: it grows in the word's colour.</summary>
    public void Discover(Rgba color, float delay)
    {
        _found = color;
        Swiped = null;
        Node.ScaleTo(1.3f, 0.2f).Ease(Ease.InOutSine).Loops(2, Loop.BackAndForth).Delay(delay).OnStart(Dress);
    }

    /// <summary>Marks the letter as part of a word that the player did not find.</summary>
    public void Reveal(Rgba color)
    {
        _swiped = color;
        Dress();
    }

    private void Dress()
    {
        var color = _swiped ?? _found;
        bg.Style = color is { } paint ? WordColors.Plate(paint) : _plain;
        label.Color = _swiped == null && _found != null ? Rgba.White : Look.Ink;
        label.Node.Box.InsetMin = new Vector2(0, bg.Style.Lip);
    }
}
