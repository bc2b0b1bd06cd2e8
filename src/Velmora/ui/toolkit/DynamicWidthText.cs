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
            if (_maxFontSize != null)
                Size = FittedSize;
        }
    }
}
