/*
 * Finds the game that a remix should point to, and shows it as a framed face or as a single line.
 * ApplyContext hides the badge for games without a history and otherwise starts Setup, which walks
 * back through the ancestors. Setup then calls exactly one of ShowNothing, ShowRemoved or
 * ShowParent, unless a newer load has overtaken it. The subclasses only decide how each outcome
 * looks and how a tap is answered. The badge stays transparent until one of them fades it in.
 */
namespace Velmora;

/// <summary>Shows the game that a remix was made from, and opens it.</summary>
public abstract class RemixParentBadge : Component, IMinigameContextual
{
    protected const string NotFound = "Error: could not find valid remix parent details";
    protected const float FadeTime = 0.15f;
    private const int AskedAtOnce = 10;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private readonly Latest _latest;
    protected OpacityGroup _canvasGroup = null!;
    protected Label _creatorLabel = null!;
    protected Avatar _creatorWidget = null!;

    protected RemixParentBadge() => _latest = new(this);

    protected MinigameDetails? ParentGameDetails { get; private set; }

    /// <summary>
    /// The history runs from the original game at index 0 to the direct parent at the end. Setup
    /// relies on at least one entry, which the length check here ensures.
    /// </summary>
    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        Node.On = gameDetails.remixHistory is { Length: > 0 };
        if (Node.On)
            Setup(gameDetails.remixHistory!);
    }

    /// <summary>Finds the nearest ancestor that is published. If there is none, it uses the original game.</summary>
    private async void Setup(string[] remixHistory)
    {
        var token = _latest.Begin();
        // A fade still running from the previous game would raise the alpha again after it is set
        // to 0.
        Tweens.Kill(_canvasGroup);
        _canvasGroup.Alpha = 0;
        // Cleared before loading, so that a tap in the meantime cannot open the parent of the
        // previous game.
        ParentGameDetails = null;
        // The direct parent is asked for alone, since it is often enough and then no other request
        // is needed.
        var parent = await _miniGameManager.GetMinigameDetails(remixHistory[^1]);
        if (token.Stale)
            return;
        // Load several ancestors at once, because a long history of deleted games would take seconds.
        foreach (var ancestors in remixHistory.Reverse().Skip(1).Chunk(AskedAtOnce))
        {
            if (parent is { state: MinigameState.Published })
                break;
            var games = await Task.WhenAll(ancestors.Select(_miniGameManager.GetMinigameDetails));
            if (token.Stale)
                return;
            // Task.WhenAll keeps the order of the requests, so Find returns the nearest published
            // game. Without one, the oldest of the group is kept, which after the last group is
            // the original game, or null if it has no details.
            parent = Array.Find(games, game => game is { state: MinigameState.Published }) ?? games[^1];
        }
        ParentGameDetails = parent;
        if (parent == null)
        {
            ShowNothing();
            return;
        }
        if (parent.state == MinigameState.Hidden)
        {
            ShowRemoved();
            return;
        }
        // Without a known creator the face stays as it is, and the parent is still shown.
        if (_playerManager.Get(parent.creatorId) is { } creator)
        {
            await creator.RefreshPlayer(false);
            if (token.Stale)
                return;
            _creatorWidget.Show(creator);
            _creatorLabel.Text = creator.shortenedName;
        }
        // Comes after the creator's name is written, because a subclass may replace that text, as
        // PanelRemixParentWidget does with the title.
        ShowParent(parent, isOrigin: parent.key == remixHistory[0]);
    }

    protected abstract void ShowNothing();
    protected abstract void ShowRemoved();
    protected abstract void ShowParent(MinigameDetails parent, bool isOrigin);

    protected virtual void GoToGame()
    {
        // The pattern also fails for null, so a tap does nothing before a parent is found or when
        // it is hidden.
        if (ParentGameDetails is { state: not MinigameState.Hidden, key: var key })
            _displayManager.PushGeneric<GameDetailsPanel>().Setup(key, MiniGameContext.Discover);
    }

    protected override void OnHide()
    {
        // The next ApplyContext calls Begin on this same object, so Latest has to remain usable
        // after Dispose.
        _latest.Dispose();
        ParentGameDetails = null;
        _creatorLabel.Text = "";
    }
}

/// <summary>The maker's face in a frame, which is gold when the parent is the original game.</summary>
public sealed class RemixParentWidget : RemixParentBadge
{
    private static readonly Rgba OriginFrame = Look.Gold,
        DefaultFrame = Look.Line;

    private Box _frameGraphic = null!;
    private Node _remixOriginGroup = null!,
        _groupNormal = null!,
        _groupGameRemoved = null!;

    /// <summary>
    /// The badge stays invisible, because Setup has already set the alpha to 0 and nothing fades it
    /// in.
    /// </summary>
    protected override void ShowNothing() => Log.Error(NotFound);

    protected override void ShowRemoved() => Appear(removed: true, DefaultFrame.WithAlpha(0.5f));

    protected override void ShowParent(MinigameDetails parent, bool isOrigin)
    {
        _remixOriginGroup.On = isOrigin;
        Appear(removed: false, isOrigin ? OriginFrame : DefaultFrame);
    }

    private void Appear(bool removed, Rgba frame)
    {
        (_groupNormal.On, _groupGameRemoved.On) = (!removed, removed);
        // The with expression makes a changed copy, so the fill, corner and border width stay as
        // On set them.
        _frameGraphic.Style = _frameGraphic.Style with { BorderColor = frame };
        _canvasGroup.FadeTo(1, FadeTime);
    }

    /// <param name="node">A node of 120 by 168 pixels.</param>
    public static RemixParentWidget On(Node node)
    {
        var badge = node.Add<RemixParentWidget>();
        badge._canvasGroup = node.Add<OpacityGroup>();
        badge._frameGraphic = node.AddBox(
            new BoxStyle
            {
                Fill = Look.Night7,
                Corner = 28,
                Border = 4,
                BorderColor = DefaultFrame,
            }
        );
        node.Text("Remix of", TextStyle.Small.At(20), 0, 10, 120, 28, Align.Middle).Tone(Look.Mist);
        var normal = badge._groupNormal = node.Fill("Normal");
        badge._creatorWidget = Avatar.On(normal.Put("Maker", 24, 42, 72, 72), "avatars/default-player");
        badge._creatorLabel = normal.Text("", TextStyle.Strong.At(20), 8, 124, 104, 30, Align.Middle).Shrink(20).OneLine();
        // Lies inside the normal group, so the star disappears with it when the parent is removed,
        // whatever its own state.
        badge._remixOriginGroup = normal.Sprite("icons/star", 78, 34, 34, 34).Node;
        badge._groupGameRemoved = node.Fill("Removed");
        badge._groupGameRemoved.Sign(Material.Icons.MaterialIconKind.Lock, Look.Line, 34, 52, 52);
        badge._groupGameRemoved.Text("hidden", TextStyle.Strong.At(20), 8, 124, 104, 30, Align.Middle).Tone(Look.Mist);
        node.Add<ClickReaction>().Clicked += badge.GoToGame;
        return badge;
    }
}

/// <summary>The same as a single line, for a page.</summary>
public sealed class PanelRemixParentWidget : RemixParentBadge
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    /// <summary>
    /// Turns the whole line off. ApplyContext turns it on again for the next game that has a
    /// history.
    /// </summary>
    protected override void ShowNothing() => Node.On = false;

    protected override void ShowRemoved()
    {
        // Switches off the node around the avatar. On nests the avatar in a Face node, so a parent
        // exists here.
        _creatorWidget.Node.Parent!.On = false;
        _creatorLabel.Text = "deleted by user";
        _canvasGroup.FadeTo(0.5f, FadeTime);
    }

    protected override void ShowParent(MinigameDetails parent, bool isOrigin)
    {
        _creatorWidget.Node.Parent!.On = true;
        _creatorLabel.Text = "Remix of " + parent.ShownTitle;
        _canvasGroup.FadeTo(1, FadeTime);
    }

    /// <summary>
    /// Unlike the base method, it answers a tap with a message when there is nothing to open, and
    /// leaves only the visible parent to the base.
    /// </summary>
    protected override void GoToGame()
    {
        if (ParentGameDetails == null)
            _signalBus.Fire(new AlertSignal(NotFound).SetTimer(2));
        else if (ParentGameDetails.state == MinigameState.Hidden)
            _signalBus.Fire(new AlertSignal("Unable to view game.\n Original has either been hidden or deleted by user").SetTimer(3));
        else
            base.GoToGame();
    }

    /// <param name="node">A node that is 64 high.</param>
    public static PanelRemixParentWidget On(Node node)
    {
        var badge = node.Add<PanelRemixParentWidget>();
        badge._canvasGroup = node.Add<OpacityGroup>();
        badge._canvasGroup.Alpha = 0;
        node.AddBox(Styles.Capsule);
        badge._creatorWidget = Avatar.On(node.Put("Face", 6, 6, 52, 52).Put("Maker", 0, 0, 52, 52), "avatars/default-player");
        // In a node 380 wide the label is 292 wide and ends at 362, which leaves 18 free at the
        // right.
        badge._creatorLabel = node.Text("", TextStyle.Strong.At(22), 70, 0, node.Box.Size.X - 88, 64).Shrink(20).OneLine();
        node.Add<ClickReaction>().Clicked += badge.GoToGame;
        return badge;
    }
}
