namespace Velmora;

/// <summary>A set of tools of a level editor.</summary>
public abstract class ToolPanel : Component
{
    protected GameLabWorkspace _workspace { get; private set; } = null!;

    public string Title { get; internal set; } = "";

    /// <summary>The presets that the panel offers; null for none. Stored games refer to them.</summary>
    public virtual IReadOnlyList<ConfigurableMinigameAssetPreset>? PanelPresets => null;

    public virtual void InitializeToolPanel(GameLabWorkspace workspace) => _workspace = workspace;

    /// <summary>Called when another game is opened.</summary>
    public virtual void Reset() { }
}
