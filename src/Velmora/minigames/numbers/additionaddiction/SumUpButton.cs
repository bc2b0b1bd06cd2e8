using System.Globalization;

namespace Velmora;

/// <summary>A tile with a number. It cannot be tapped again for a while after each tap.</summary>
public sealed class SumUpButton : Component
{
    private const float Fading = 0.2f,
        Corner = 50;
    private static readonly Rgba _disabledButtonColor = "#247C9D",
        _disabledTextColor = Look.Cream.WithAlpha(0.85f);

    private RaisedButton _background = null!;
    private Label _label = null!;
    private Node _frame = null!;
    private Rgba _buttonColor;
    private float _reuseDelay,
        _sleep;
    private bool _canClick = true;
    private int _index;
    private Action<int>? _callback;

    public static SumUpButton New(Node parent, Rgba color)
    {
        var tile = parent.AddAnswerTile("Tile", Corner);
        var button = tile.Node.Add<SumUpButton>();
        (button._background, button._label, button._buttonColor) = (tile.Button, tile.Label, color);
        button._label.Size = 180;
        button._frame = tile.Node.Fill("Solution", -8);
        button._frame.Index = 0;
        var frame = button._frame.Add<AnswerFrame>();
        (frame.Correct, frame.Corner) = (true, Corner + 8);
        button._frame.On = false;
        tile.Button.Color = color;
        tile.Button.Clicked += button.Press;
        return button;
    }

    public void Init(int index, Action<int> notifyOnClick, float reuseDelay)
    {
        _index = index;
        Node.Name = string.Create(CultureInfo.InvariantCulture, $"Button_{index:D2}");
        _label.Text = index.ToString("N0", CultureInfo.InvariantCulture);
        _callback = notifyOnClick;
        _reuseDelay = reuseDelay + 0.1f;
    }

    /// <summary>Makes the tile ready for a tap at once.</summary>
    public void Reset()
    {
        CancelCalls(Wake);
        Tweens.Complete(Node);
        Tweens.KillAll(_label.Node);
        Tweens.Kill(this);
        Show(0);
        _label.Color = Look.Ink;
        _canClick = true;
        _frame.On = false;
    }

    /// <summary>Marks the tile as part of the solution.</summary>
    public void Shine()
    {
        Reset();
        _frame.On = true;
        Node.Hop();
    }

    private void Press()
    {
        if (!_canClick)
            return;
        Reset();
        _canClick = false;
        CallLater(Wake, _reuseDelay);
        _callback?.Invoke(_index);
    }

    private void Wake() => _canClick = true;

    /// <summary>Fades the tile after a tap. Its colours return when it can be tapped again.</summary>
    public void Sleep()
    {
        FadeTo(1, _disabledTextColor, Fading);
        FadeTo(0, Look.Ink, MathF.Max(_reuseDelay, 2 * Fading));
    }

    /// <summary>Fades the tile until the next `Reset`.</summary>
    public void Doze()
    {
        Reset();
        FadeTo(1, _disabledTextColor, 0);
    }

    /// <param name="sleep">0: full colours. 1: faded.</param>
    private void FadeTo(float sleep, Rgba text, float delay)
    {
        TweenExtensions.Value(this, () => _sleep, Show, sleep, Fading).Delay(delay);
        _label.ColorTo(text, Fading).Delay(delay);
    }

    private void Show(float sleep)
    {
        _sleep = sleep;
        _background.Color = Rgba.Lerp(_buttonColor, _disabledButtonColor, sleep);
    }
}
