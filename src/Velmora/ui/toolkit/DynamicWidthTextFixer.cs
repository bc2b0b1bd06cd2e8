namespace Velmora;

/// <summary>Shrinks the font of the label on the same node once to fit its text, then keeps that size and height.</summary>
public sealed class DynamicWidthTextFixer : Component
{
    private Label _text = null!;
    private LayoutElement? _layoutElement;
    private string _lastTextValue = "";
    private (float Largest, float Smallest) _sizes;
    private Routine? _fixRoutine;

    /// <summary>True fits each new text too.</summary>
    public bool AutoUpdate { get; set; }

    protected override void OnCreate()
    {
        _text = Node.Get<Label>()!;
        _sizes = (_text.Size, MathF.Max(1, _text.SmallestSize));
    }

    protected override void OnShow()
    {
        _layoutElement = Node.Get<LayoutElement>();
        Fix();
    }

    protected override void OnFrame()
    {
        if (AutoUpdate && _text.Text != _lastTextValue)
            Fix();
    }

    private void Fix()
    {
        _fixRoutine?.Stop();
        _lastTextValue = _text.Text;
        _fixRoutine = Run(FixRoutine());
    }

    private IEnumerator<Wait> FixRoutine()
    {
        if (_layoutElement != null)
            _layoutElement.Enabled = false;
        (_text.Size, _text.SmallestSize) = _sizes;
        yield return Wait.Frame;
        if (_layoutElement != null)
        {
            _layoutElement.MinHeight = Node.Box.Height;
            _layoutElement.Enabled = true;
        }
        (_text.Size, _text.SmallestSize) = (_text.FittedSize, 0);
    }
}
