/*
 * Switches between the usual greeting and one that shows the friend whose link brought the player.
 * The friend is found from the player id in the login context. UpdateUI runs at each show and
 * again after each profile update, and On only builds the parts.
 */
namespace Velmora;

/// <summary>Greets new players. If a friend's link has brought them, it shows the friend.</summary>
public sealed class LoginContextDisplay : Component
{
    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private Node _defaultDisplay = null!,
        _contextDisplay = null!;
    private Avatar _player = null!;
    private Label _tagLine = null!;

    protected override void OnShow()
    {
        // Listens to updates of all players, because the friend may become known only after the
        // display is shown.
        _signalBus.Subscribe<PlayerProfileUpdateSignal>(UpdateUI).In(UntilHidden);
        UpdateUI();
    }

    private void UpdateUI()
    {
        // The id is null without a login context. No friend found means the usual greeting.
        var friend = _playerManager.Get(_social.LoginContext?.PlayerId);
        (_defaultDisplay.On, _contextDisplay.On) = (friend == null, friend != null);
        if (friend == null)
            return;
        _player.Show(friend);
        // A link with a game speaks of "this one", a link without a game of the app itself.
        var what = string.IsNullOrEmpty(_social.LoginContext!.MinigameKey) ? "it" : "this one";
        _tagLine.Text = $"This app has 1000s of games!\n{friend.shortenedName} thinks you'll like {what}...";
    }

    /// <param name="usual">Shown to players who came without a link.</param>
    public static void On(Node node, Node usual)
    {
        var display = node.Add<LoginContextDisplay>();
        // The caller builds this node, and here it is only switched on and off.
        display._defaultDisplay = usual;
        display._contextDisplay = node.Fill("Friend");
        display._player = Avatar.On(display._contextDisplay.Put("Face", 40, 0, 92, 92), "");
        display._tagLine = display._contextDisplay.Text("", TextStyle.Body.At(26), 156, 4, 540, 84);
    }
}
