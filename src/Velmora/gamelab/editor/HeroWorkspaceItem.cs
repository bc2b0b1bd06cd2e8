namespace Velmora;

/// <summary>The hero at the start of a level. The editor places it, and it cannot be removed.</summary>
public abstract class HeroWorkspaceItem<T> : GameLabWorkspaceItem<T>
    where T : MinigameAssetConfig, new()
{
    /// <summary>Width of the view in widths of the hero when the camera shows the hero.</summary>
    protected abstract float Closeness { get; }

    public override bool IsRemovable => false;
    public override bool IsMoveable => false;

    /// <summary>Moves the camera to the hero, into the part of the screen above the drawer.</summary>
    // Wait a frame: a drawer that is just opening does not know its height yet, and while it is being built there is no level.
    public void Focus() =>
        Frames.Next(() =>
        {
            if (this.Exists() && _workspace.Exists())
                _workspace.FocusItem(this, new(0, _workspace.Drawer.TargetNormalizedHeight / 2), Closeness);
        });
}
