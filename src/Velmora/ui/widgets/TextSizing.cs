namespace Velmora;

/// <summary>A shrinking label that grows again only with its next words, not with its rectangle.</summary>
public sealed class DynamicWidthText : Label
{
    private float? _maxFontSize;

    protected override void OnCreate() => _maxFontSize = Size;

    public override string Text
    {
        get => base.Text;
        set
        {
            Size = _maxFontSize ?? Size;
            base.Text = value;
            if (_maxFontSize != null) Size = FittedSize;
        }
    }
}

/// <summary>Lets the label beside it shrink once to fit its words and then keeps that size and its height.</summary>
public sealed class DynamicWidthTextFixer : Component
{
    private Label _text = null!;
    private LayoutElement? _layoutElement;
    private string _lastTextValue = "";
    private (float Largest, float Smallest) _sizes;
    private Routine? _fixRoutine;

    /// <summary>Fits new words too.</summary>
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
        if (AutoUpdate && _text.Text != _lastTextValue) Fix();
    }

    private void Fix()
    {
        _fixRoutine?.Stop();
        _lastTextValue = _text.Text;
        _fixRoutine = Run(FixRoutine());
    }

    private IEnumerator<Wait> FixRoutine()
    {
        if (_layoutElement != null) _layoutElement.Enabled = false;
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

/// <summary>The label beside it is as large as its rectangle is high, within the bounds; a bound of 0 is none.</summary>
public sealed class HeightToFontSize : Component
{
    private const float Unchanged = 0.1f;

    private float _lastProcessedHeight;

    public float MinFontSize { get; set; }
    public float MaxFontSize { get; set; }

    protected override void OnShow()
    {
        if (Node.Get<Label>() is { } label) label.SmallestSize = 0;
        OnResize();
    }

    protected override void OnHide() => _lastProcessedHeight = -1;

    protected override void OnResize()
    {
        var height = Node.Box.CurrentSize.Y;
        if (!ActiveAndEnabled || Node.Get<Label>() is not { } label || MathF.Abs(height - _lastProcessedHeight) < Unchanged) return;
        var size = MathF.Max(height, MinFontSize);
        label.Size = MaxFontSize > 0 ? MathF.Min(size, MaxFontSize) : size;
        _lastProcessedHeight = height;
    }
}
