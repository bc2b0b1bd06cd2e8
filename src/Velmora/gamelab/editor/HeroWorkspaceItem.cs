namespace Velmora;

/// <summary>Who plays the level, at its start: always there, and placed by the editor.</summary>
public abstract class HeroWorkspaceItem<T> : GameLabWorkspaceItem<T> where T : MinigameAssetConfig, new()
{
    /// <summary>The view is so many times as wide as the hero when it is looked at.</summary>
    protected abstract float Closeness { get; }

    public override bool IsRemovable => false;
    public override bool IsMoveable => false;

    /// <summary>Brings the hero close, above the drawer.</summary>
    public void Focus() => _workspace.FocusItem(this, new(0, _workspace.Drawer.TargetNormalizedHeight / 2), Closeness);
}
