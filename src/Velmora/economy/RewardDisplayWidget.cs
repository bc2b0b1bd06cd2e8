/*
 * Shows what a reward contains as a picture with a short text, and holds the table of features
 * that levels unlock. Setting the reward property clears the widget through Reset and then calls
 * Show, or leaves that to OnShow while the widget is inactive. Show picks one kind of content and
 * hands it to ShowIcon, ShowDecoration, ShowGame or ShowFeature, and Pop animates the result. On
 * builds the parts in a node, and InRow rearranges them for a narrow row.
 */
namespace Velmora;

/// <summary>How a feature that a level unlocks is shown. The first picture is the main one.</summary>
public sealed record FeatureAssets(FeatureUnlock Type, string Title, string Description, params string[] Pictures)
{
    /// <summary>
    /// Every entry needs at least three pictures, because ShowFeature reads indexes 0 to 2.
    /// </summary>
    public static readonly FeatureAssets[] All =
    [
        new(FeatureUnlock.Multiplayer, "Duels", "Challenge other players to a game.", "avatars/mei", "icons/nav-duels", "avatars/leo"),
        new(
            FeatureUnlock.GameLab,
            "Game Lab",
            "Build games of your own and see others play them.",
            "icons/nav-game-lab",
            "tools/hammer",
            "tools/brush"
        ),
        new(FeatureUnlock.Chat, "Chat", "Say hello to the players you meet.", "icons/nav-friends", "avatars/amara", "avatars/nils"),
        new(
            FeatureUnlock.Tournaments,
            "Tournaments",
            "Everybody gets the same games. Who is best?",
            "icons/trophy",
            "icons/medal-2",
            "icons/medal-3"
        ),
        new(
            FeatureUnlock.Leagues,
            "Leagues",
            "Earn points all week and rise with the best.",
            "icons/crown",
            "icons/medal-1",
            "icons/flame"
        ),
        new(
            FeatureUnlock.Rewards,
            "Daily rewards",
            "Come back every day: a chest waits for you.",
            "icons/chest-gold",
            "icons/chest-turquoise",
            "icons/chest-pink"
        ),
    ];

    /// <summary>
    /// Returns null for a feature without an entry, such as None.
    /// </summary>
    public static FeatureAssets? Of(FeatureUnlock feature) => Array.Find(All, assets => assets.Type == feature);
}

/// <summary>Shows one reward: a decoration, a game, a feature, or the first currency in it.</summary>
public sealed class RewardDisplayWidget : Component
{
    /// <summary>
    /// Amounts above these get the larger icon: 25 coins still show coin-1, 26 show coin-7.
    /// </summary>
    private const int ManyCoins = 25,
        ManyGems = 12,
        ManyReplays = 5;
    private const float PopTime = 0.5f,
        Side = 200;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly DecorationsManager _decorationsManager = null!;

    private SpritePicture _rewardIcon = null!;
    private Node _minigameGroup = null!,
        _featuresGroup = null!,
        _decorationGroup = null!;
    private MiniGameWidget _minigame = null!;
    /// <summary>
    /// Hands out a token per title lookup, so that ShowGame can tell whether its answer is still
    /// wanted.
    /// </summary>
    private Latest _latest = null!;
    private RewardConfig? _reward;

    public Label RewardDescriptionText { get; private set; } = null!;

    /// <summary>The feature that is shown; null for other rewards.</summary>
    public FeatureAssets? RewardedFeature { get; private set; }

    public RewardConfig? reward
    {
        get => _reward;
        set
        {
            // Has to come before the assignment, because Reset also clears _reward.
            Reset();
            _reward = value;
            if (ActiveAndEnabled)
                Show();
        }
    }

    /// <summary>
    /// Runs again each time the widget is shown, so the Show methods must cope with content that is
    /// already there.
    /// </summary>
    protected override void OnShow() => Show();

    public void Reset()
    {
        // Ends a title lookup that is still under way, so that its answer does not land on the
        // next reward.
        _latest.Dispose();
        _reward = null;
        RewardedFeature = null;
        RewardDescriptionText.Text = "";
        _rewardIcon.Node.On = _minigameGroup.On = _featuresGroup.On = _decorationGroup.On = false;
        // These pictures are made anew for each feature, unlike the other groups, which are only
        // switched off.
        foreach (var picture in _featuresGroup.Children)
            picture.Destroy();
    }

    /// <summary>
    /// The order of the tests decides what is seen, and only the first match is shown. A reward of
    /// 100 coins and 5 gems shows "+100", and one with a decoration shows no amount at all.
    /// </summary>
    private void Show()
    {
        if (_reward is not { } shown)
            return;
        if (!string.IsNullOrEmpty(shown.decoration))
        {
            // This version of the game may not know the decoration yet.
            if (_decorationsManager.GetDecoration(shown.decoration) is not { } decoration)
                ShowIcon("icons/gift-box", "New Look!");
            else
                ShowDecoration(decoration);
        }
        else if (!string.IsNullOrEmpty(shown.minigame))
        {
            ShowGame(shown.minigame);
        }
        else if (shown.feature != FeatureUnlock.None)
        {
            ShowFeature(shown.feature);
            // The feature's pictures pop one by one, so the widget as a whole does not.
            return;
        }
        else if (shown.coins > 0)
        {
            ShowIcon(shown.coins > ManyCoins ? "icons/coin-7" : "icons/coin-1", $"+{shown.coins:N0}");
        }
        else if (shown.gems > 0)
        {
            ShowIcon(shown.gems > ManyGems ? "icons/gem-7" : "icons/gem-1", $"+{shown.gems:N0}");
        }
        else if (shown.replays > 0)
        {
            ShowIcon(shown.replays > ManyReplays ? "icons/replay-token-7" : "icons/replay-token-1", $"+{shown.replays:N0}");
        }
        else if (shown.xp > 0)
        {
            ShowIcon("icons/xp-1", $"+{shown.xp:N0}");
        }

        Pop(Node, 0);
    }

    private void ShowIcon(string sprite, string description)
    {
        _rewardIcon.Key = sprite;
        _rewardIcon.Node.On = true;
        RewardDescriptionText.Text = description;
    }

    private void ShowDecoration(DecorationsManager.Decoration decoration)
    {
        _decorationGroup.On = true;
        DecorationListItem.ShowPicture(decoration, _decorationGroup, _decorationGroup);
        RewardDescriptionText.Text = "New Look!";
    }

    /// <summary>
    /// The picture appears at once, and the title follows when the details arrive.
    /// </summary>
    private async void ShowGame(string key)
    {
        _minigameGroup.On = true;
        _minigame.MiniGameKey = key;
        var token = _latest.Begin();
        var details = await _miniGameManager.GetMinigameDetails(key);
        // Another reward may have been set during the wait, and its text must not be overwritten.
        // Unknown games get an empty title.
        if (!token.Stale)
            RewardDescriptionText.Text = details?.ShownTitle ?? "";
    }

    private void ShowFeature(FeatureUnlock feature)
    {
        _featuresGroup.On = true;
        // When the widget is shown again with the same reward, the pictures already exist, and
        // adding them again would double them. Reset clears RewardedFeature to allow new ones. The
        // description label stays empty; title and description can be read from RewardedFeature.
        if (RewardedFeature != null || FeatureAssets.Of(feature) is not { } assets)
            return;
        RewardedFeature = assets;
        // With a width of 600 the middle is 300. The side pictures are 140 wide with centres at
        // 130 and 470, and the main one is 200 wide at 300.
        var width = _featuresGroup.Box.CurrentSize.X;
        // The main picture is in the middle, in front of the others.
        (string Key, float X, float Size)[] places =
        [
            (assets.Pictures[1], width / 2 - Side * 0.85f, Side * 0.7f),
            (assets.Pictures[2], width / 2 + Side * 0.85f, Side * 0.7f),
            (assets.Pictures[0], width / 2, Side),
        ];
        for (var i = 0; i < places.Length; i++)
        {
            var (key, x, size) = places[i];
            // Turns the centre into a left edge, 130 - 70 = 60, and centres smaller pictures
            // vertically, (200 - 140) / 2 = 30. The delays are 0.25, 0.5 and 0.75, so the main
            // picture comes last.
            Pop(_featuresGroup.Sprite(key, x - size / 2, (Side - size) / 2, size, size).Node, (i + 1) * 0.25f);
        }
    }

    private static void Pop(Node node, float delay)
    {
        // Stops an earlier pop that may still be running. The scale is 0 before the delay starts,
        // so the node stays invisible until its turn.
        Tweens.Kill(node);
        node.Scale = new(0);
        node.ScaleTo(1, PopTime).Delay(delay).Ease(Ease.OutBounce);
    }

    /// <summary>Shows a reward with its description in a node that is 260 high.</summary>
    public static RewardDisplayWidget On(Node node)
    {
        // Centres the square content: a node 600 wide gives (600 - 200) / 2 = 200. The text below
        // ends at 200 + 4 + 56 = 260.
        float width = node.Box.Size.X,
            left = (width - Side) / 2;
        var widget = node.Add<RewardDisplayWidget>();
        widget._latest = new Latest(widget);
        widget._rewardIcon = node.Sprite("icons/coin-1", left, 0, Side, Side);
        widget._decorationGroup = node.Put("Decoration", left, 0, Side, Side);
        widget._minigameGroup = node.Put("Game", left, 0, Side, Side);
        widget._minigame = MiniGameWidget.On<MiniGameWidget>(widget._minigameGroup, Side, words: false);
        // Takes the full width, because three pictures side by side do not fit into the square of
        // the other groups.
        widget._featuresGroup = node.Put("Feature", 0, 0, width, Side);
        widget.RewardDescriptionText = node.Text("", TextStyle.BigNumber, 0, Side + 4, width, 56, Align.Middle).Tone(Look.Gold).Shrink(28);
        // Comes last, because Reset touches the parts assigned above.
        widget.Reset();
        return widget;
    }

    /// <summary>Shows an amount in a row on paper: the icon is as high as the node, the number is beside it.</summary>
    public static RewardDisplayWidget InRow(Node node)
    {
        // Only the icon and the text are moved, so this layout suits currencies; the other groups
        // keep their places from On. In a node of 300 by 60 the icon is 60 wide, and the text
        // starts at 68 and is 232 wide.
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        var widget = On(node);
        widget._rewardIcon.Node.At(0, 0, height, height);
        var words = widget.RewardDescriptionText;
        words.Node.At(height + 8, 0, width - height - 8, height);
        words.Color = Look.Ink;
        return widget;
    }
}
