namespace Velmora;

/// <summary>Shows the build's version in the label beside it.</summary>
public sealed class VersionText : Component
{
    protected override void OnStart()
    {
        if (Node.Get<Label>() is { } label)
            label.Text = BuildInfo.BuildString;
    }
}
