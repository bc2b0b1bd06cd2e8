namespace Velmora;

/// <summary>Makes a layout element as wide as its text.</summary>
public sealed class DynamicLayoutText : Component
{
    /// <summary>The text and the layout element. By default, those on the same node.</summary>
    public Label? Label { get; set; }
    public LayoutElement? SizeControl { get; set; }

    public string text
    {
        get => (Label ??= Node.Get<Label>()!).Text;
        set
        {
            var label = Label ??= Node.Get<Label>()!;
            label.Text = value;
            (SizeControl ??= Node.GetOrAdd<LayoutElement>()).PreferredWidth = MathF.Ceiling(label.Measure().X);
        }
    }
}
