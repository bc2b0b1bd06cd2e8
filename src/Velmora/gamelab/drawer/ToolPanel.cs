namespace Velmora;

/// <summary>A set of tools of a level editor.</summary>
public abstract class ToolPanel : Component
{
    protected GameLabWorkspace _workspace { get; private set; } = null!;

    public string Title { get; internal set; } = "";

    /// <summary>What it offers to place. Saved games name these presets.</summary>
    public virtual IReadOnlyList<ConfigurableMinigameAssetPreset>? PanelPresets => null;

    public virtual void InitializeToolPanel(GameLabWorkspace workspace) => _workspace = workspace;

    /// <summary>Another game is being opened.</summary>
    public virtual void Reset() { }
}
