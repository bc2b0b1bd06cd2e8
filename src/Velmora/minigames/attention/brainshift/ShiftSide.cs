using System.Numerics;

namespace Velmora;

/// <summary>One side of the board: a card that opens like a shutter, and a hint with the characters that mean yes.</summary>
public sealed class ShiftSide : Component
{
    private const string Blank = "  ";
    private const float CardHeight = 520,
        TurnTime = 0.25f,
        HideTime = 0.15f,
        HintWidth = 310;
    private static readonly Rgba Pale = "#D9CCFF";
    private static readonly BoxStyle Place = new()
    {
        Fill = Look.Ink.WithAlpha(0.3f),
        Corner = 56,
        Border = 7,
        BorderColor = Pale.WithAlpha(0.45f),
    };
    private static readonly BoxStyle CardEdge = new()
    {
        Fill = Look.GoldLip,
        Corner = 50,
        Shadow = Styles.CardShadow,
    };

    private readonly Label[] _characters = new Label[2];
    private Label[] _hintSigns = [];
    private bool _byDigit;
    private Node _asleep = null!,
        _card = null!,
        _hint = null!,
        _halves = null!;

    private IEnumerable<Label> Signs => _characters.Concat(_hintSigns);

    /// <summary>The particles of a right answer start here.</summary>
    public Node Card => _card;

    /// <param name="asleep">Large pale character that shows while the other side has the question.</param>
    public static ShiftSide New(Node board, string name, float x, string asleep, string hint, Rgba hintColor)
    {
        var node = board.Put(name, x, 258, 342, 828);
        node.AddBox(Place).Hits = false;
        const float asleepTone = 0.1f;
        var side = node.Add<ShiftSide>();
        side._asleep = node.Fill("Asleep");
        var sign = side._asleep.Write(asleep, TextStyle.Board.At(400), Align.Middle).Tone(Pale.WithAlpha(asleepTone));
        // The outline fades with the letter, so it starts with a stronger alpha.
        (sign.Outline, sign.OutlineColor) = (4, Pale.WithAlpha(0.85f / asleepTone));

        side._byDigit = char.IsDigit(asleep[0]);
        side._card = node.Put("Card", 8, 24, 326, CardHeight);
        var tilted = side._card.Fill("Tilted");
        tilted.Angle = 2;
        tilted.Fill("Edge", 4).AddBox(CardEdge).Hits = false;
        var halves = tilted.Sprite("cards/halves", 0, 0, 326, CardHeight);
        halves.KeepAspect = false;
        side._halves = halves.Node;
        for (var i = 0; i < 2; i++)
        {
            side._characters[i] = tilted
                .Put("Character", i * 163 + 8, 0, 147, CardHeight - 20)
                .Write("", TextStyle.Board.At(216), Align.Middle)
                .Tone(Look.Ink)
                .Shrink(120);
            side._characters[i].Wrap = false;
        }

        side._hint = node.Put("Hint", 16, CardHeight + 44, HintWidth, 244);
        side
            ._hint.AddBox(
                new BoxStyle
                {
                    Fill = hintColor,
                    Lip = 12,
                    LipColor = RaisedButton.Shade(hintColor),
                    Corner = 40,
                    Shadow = Styles.ButtonShadow,
                }
            )
            .Hits = false;
        var half = (hint.Length + 1) / 2;
        side._hintSigns = [.. side.HintRow(hint[..half], 12), .. side.HintRow(hint[half..], 116)];
        side.Clear();
        return side;
    }

    private IEnumerable<Label> HintRow(string signs, float y)
    {
        const float wide = 84;
        var x = (HintWidth - wide * signs.Length) / 2;
        return signs.Select(
            (sign, i) =>
                _hint.Put("Sign", x + wide * i, y, wide, 104).Write(sign.ToString(), TextStyle.Hero.At(104), Align.Middle).Tone(Look.Ink)
        );
    }

    /// <summary>Hides the card and shows the pale character.</summary>
    public void Clear()
    {
        Stop();
        _asleep.On = true;
        _card.Scale = new(1, 0);
        _hint.Scale = Vector2.Zero;
    }

    /// <summary>Closes the card and opens it again with the new text.</summary>
    public void Ask(string text, float delay)
    {
        Stop();
        _asleep.On = false;
        Write(Blank);
        _card
            .ScaleTo(new Vector2(1, 0), TurnTime)
            .Ease(Ease.OutCubic)
            .Delay(delay)
            .OnEnd(() =>
            {
                Write(text);
                _card.ScaleTo(1, TurnTime).Ease(Ease.OutBack);
            });
        _hint.ScaleTo(1, TurnTime).Ease(Ease.OutCirc).Delay(delay).OnEnd(() => _hint.PunchScale(0.2f, 0.3f));
    }

    public void Hide()
    {
        Stop();
        _asleep.On = true;
        Write(Blank);
        _card.ScaleTo(new Vector2(1, 0), HideTime).Ease(Ease.InBack);
        _hint.ScaleTo(0, HideTime).Ease(Ease.InCirc);
    }

    /// <summary>Marks the character that the question was about, also in the hint if it is there.</summary>
    public void ShowWhatCounted()
    {
        // The player answered before the card had opened.
        if (_characters[0].Text == Blank[..1])
            return;
        var counted = _characters.First(character => char.IsDigit(character.Text, 0) == _byDigit).Text;
        foreach (var sign in Signs)
        {
            if (sign.Text == counted)
                sign.Node.PunchScale(0.35f, 0.4f, 2, 0.5f);
            else
                sign.FadeTo(0.25f, 0.1f);
        }
    }

    public void Hurry(bool late) => _hint.Breathe(late, 1.1f);

    private void Stop()
    {
        Tweens.KillAll(_card);
        Tweens.KillAll(_hint);
    }

    /// <summary>Writes the letter on cream, like its hint, and the digit on gold. Otherwise I looks like 1, and O like 0.</summary>
    private void Write(string text)
    {
        (_characters[0].Text, _characters[1].Text) = (text[..1], text[1..]);
        foreach (var sign in Signs)
        {
            Tweens.Kill(sign);
            sign.Tone(Look.Ink);
        }
        if (text != Blank)
            _halves.Scale = new(char.IsDigit(text[0]) ? -1 : 1, 1);
    }
}
