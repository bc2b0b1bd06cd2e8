namespace Velmora;

/// <summary>A label that shrinks its font to fit. The font grows again only when the text changes, not with the rectangle.</summary>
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
            if (_maxFontSize != null)
                Size = FittedSize;
        }
    }
}
