namespace Velmora;

/// <summary>A tap on a face, or on the place around it, opens the page of the player whose face it is.</summary>
public sealed class ProfileTap : Component
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    protected override void Attached() =>
        Node.GetOrAdd<ClickReaction>().Clicked += () =>
        {
            if (Node.FindChild<Avatar>()?.Player is { } player)
                _displayManager.ShowProfile(player);
        };
}
