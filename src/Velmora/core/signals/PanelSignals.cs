namespace Velmora;

[Signal]
public sealed class PanelWasPresentedSignal
{
    public IAppPanel panel = null!;
}

[Signal]
public sealed class PanelClosedSignal
{
    /// <summary>Often left empty by the sender.</summary>
    public IAppPanel? panel;
}

[Signal]
public sealed class TransitionSignal
{
    public string fromPanel = "";
    public string toPanel = "";
    public int msInPanel;
}

/// <summary>Idle decorations take turns: each asks for one and reports when it is done.</summary>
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
