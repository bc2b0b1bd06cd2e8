namespace Velmora;

public sealed class PanelWasPresentedSignal
{
    public IAppPanel panel = null!;
}

public sealed class PanelClosedSignal
{
    /// <summary>Often left empty by the sender.</summary>
    public IAppPanel? panel;
}

public sealed class TransitionSignal
{
    public string fromPanel = "";
    public string toPanel = "";
    public int msInPanel;
}

/// <summary>Idle decorations take turns: each asks for one and reports when it is done.</summary>
public sealed class AnimatedFlairSignal
{
    public enum FlairAction { QUEUE, COMPLETE }

    public FlairAction action;
    public AnimatedFlair flair = null!;
}
