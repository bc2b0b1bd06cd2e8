namespace Velmora;

/// <summary>Shows the build's version in the label on the same node.</summary>
public sealed class VersionText : Component
{
    protected override void OnStart()
    {
        if (Node.Get<Label>() is { } label)
            label.Text = BuildInfo.BuildString;
    }
}
