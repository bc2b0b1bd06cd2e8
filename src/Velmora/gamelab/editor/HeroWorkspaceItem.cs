namespace Velmora;

/// <summary>Who plays the level, at its start: always there, and placed by the editor.</summary>
public abstract class HeroWorkspaceItem<T> : GameLabWorkspaceItem<T>
    where T : MinigameAssetConfig, new()
{
    /// <summary>The view is so many times as wide as the hero when it is looked at.</summary>
    protected abstract float Closeness { get; }

    public override bool IsRemovable => false;
    public override bool IsMoveable => false;

    /// <summary>Brings the hero close, above the drawer.</summary>
    // A drawer that is just being opened knows its height in the next frame; one that is just being built has no level yet.
    public void Focus() =>
        Frames.Next(() =>
        {
            if (this.Exists() && _workspace.Exists())
                _workspace.FocusItem(this, new(0, _workspace.Drawer.TargetNormalizedHeight / 2), Closeness);
        });
}
