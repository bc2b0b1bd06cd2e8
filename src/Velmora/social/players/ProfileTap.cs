namespace Velmora;

/// <summary>Opens the player's profile when the face or its parent node is tapped.</summary>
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
