namespace Velmora;

/// <summary>Copies the text of another label to the label on the same node. By default, that is the nearest label above.</summary>
public sealed class TextSync : Component
{
    private Label? _target;

    public Label? Source { get; set; }

    protected override void OnCreate()
    {
        _target = Node.Get<Label>();
        Source ??= Node.FindParent<Label>(withSelf: false);
    }

    protected override void OnShow() => OnFrame();

    protected override void OnFrame()
    {
        if (Source != null && _target != null)
            _target.Text = Source.Text;
    }
}
