namespace Velmora;

[Signal]
public sealed class PanelWasPresentedSignal
{
    public IAppPanel panel = null!;
}

[Signal]
public sealed class PanelClosedSignal
{
    /// <summary>Null in many cases.</summary>
    public IAppPanel? panel;
}

[Signal]
public sealed class TransitionSignal
{
    public string fromPanel = "";
    public string toPanel = "";
    public int msInPanel;
}

/// <summary>Lets idle animations run one after the other. Each asks for its turn and reports when it has finished.</summary>
[Signal]
public sealed class AnimatedFlairSignal
{
    public enum FlairAction
    {
        QUEUE,
        COMPLETE,
    }

    public FlairAction action;
    public AnimatedFlair flair = null!;
}
