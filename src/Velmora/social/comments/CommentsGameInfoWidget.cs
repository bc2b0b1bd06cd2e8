/*
 * Heads the comments with the game's title and its maker, whose profile opens on a tap. Show
 * writes the title at once, but a player's name and picture only after that player has been
 * refreshed; Clear empties the header and makes a Show that is still waiting give up. _creator
 * carries the maker from Show to the tap handler and is null for games that no player made.
 */
namespace Velmora;

/// <summary>The game of the comments and its maker.</summary>
public sealed class CommentsGameInfoWidget : Component
{
    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private readonly Latest _latest;
    private Label _gameTitle = null!,
        _creatorLabel = null!;
    private Avatar _creatorWidget = null!;
    private Player? _creator;

    public CommentsGameInfoWidget() => _latest = new(this);

    public async void Show(MinigameDetails gameDetails)
    {
        var token = _latest.Begin();
        _gameTitle.Text = gameDetails.ShownTitle;
        _creatorWidget.Node.On = true;
        _creator = gameDetails.IsPlayerGame ? _playerManager.Get(gameDetails.creatorId) : null;
        if (_creator is not { } creator)
        {
            (_creatorWidget.Picture, _creatorLabel.Text) = ("appicon", "by @" + House.Maker);
            return;
        }
        await creator.RefreshPlayer(false);
        // Another game may have been shown, or the header cleared, during the wait; this maker
        // would then stand under the wrong title.
        if (token.Stale)
            return;
        _creatorWidget.Show(creator);
        _creatorLabel.Text = "by " + creator.shortenedName;
    }

    public void Clear()
    {
        _latest.Dispose();
        _creator = null;
        _creatorWidget.Node.On = false;
        _gameTitle.Text = _creatorLabel.Text = "";
    }

    public static CommentsGameInfoWidget On(Node node)
    {
        var info = node.Add<CommentsGameInfoWidget>();
        info._gameTitle = node.Text("", TextStyle.Title.At(54), 0, 0, 686, 62).Shrink(34).OneLine();
        var maker = node.Put("Maker", 0, 70, 420, 52);
        maker.Add<TapArea>();
        info._creatorWidget = Avatar.On(maker.Put("Face", 0, 0, 52, 52), "appicon");
        info._creatorLabel = maker.Text("", TextStyle.Strong, 66, 0, 340, 52).OneLine();
        maker.Add<ClickReaction>().Clicked += () =>
        {
            // Read at the time of the tap, because the handler is attached before a game is known.
            if (info._creator is { } creator)
                info._displayManager.ShowProfile(creator, creations: true);
        };
        return info;
    }
}
