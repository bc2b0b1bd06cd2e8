/*
 * Shows one goal, as a row or a card, with a way to go and do it or to collect its reward. A
 * subclass builds the nodes first, with BuildRow or the smaller Build methods, and then Init picks
 * the goal. Refresh reads its progress from the achievement manager and passes two flags to
 * SetGroupState, which decides what is visible and ends by drawing the progress. While the widget
 * is shown, achievement signals lead back to Refresh. Collecting goes through CollectAchievement,
 * whose answer may come after the widget is gone or holds another goal.
 */
namespace Velmora;

/// <summary>A goal with description, progress and reward, and a button to do it or to collect the reward.</summary>
public abstract class AchievementWidget : AbstractInjectableWidget
{
    public const float Height = 218;
    public const string RateOurApp = "RateOurApp";

    /// <summary>
    /// Share of the bar filled per second: a full bar takes two seconds, a share of 0.75 takes 1.5.
    /// </summary>
    private const float BarSpeed = 0.5f;

    [Inject]
    protected readonly SignalBus _signalBus = null!;

    [Inject]
    protected readonly DisplayManager _displayManager = null!;

    [Inject]
    protected readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    [Inject]
    private readonly MinigameSurfacingManager _minigameSurfacingManager = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly AchievementIconWidget.Factory _iconFactory = null!;

    private Node? _iconParent;
    private Slider _progressSlider = null!;
    private Label _progressText = null!;
    private AchievementIconWidget? _spawnedIconWidget;
    private bool _collecting;
    /// <summary>
    /// Goal and share the bar was last drawn for. Null makes the next RefreshProgress draw it again
    /// even if nothing changed.
    /// </summary>
    private (string Key, float Share)? _shownProgress;

    protected AchievementManager.AchievementConfig? _achievement { get; private set; }
    protected AchievementManager.AchievementProgress _progress { get; private set; } = new();
    protected Label _descriptionText { get; private set; } = null!;
    protected Label? _descriptionTextB { get; private set; }
    protected Node _progressGroup { get; private set; } = null!;
    protected Label _rewardDisplay { get; private set; } = null!;
    protected RaisedButton? _goButton { get; private set; }
    protected RaisedButton _claimButton { get; private set; } = null!;
    protected Node _incompleteGroup { get; private set; } = null!;
    protected Node _completeGroup { get; private set; } = null!;

    public string Key => _achievement?.key ?? "";

    private int Requirement => _achievement?.details.count ?? 1;

    /// <summary>
    /// A finished goal counts as its full requirement, whatever number is stored. An unfinished
    /// saga goal of the group CompleteWorldInQuest gets one added, so a stored 2 is shown as 3.
    /// </summary>
    private int Progress =>
        _progress.isCompleted
            ? Requirement
            : _progress.progress
                + (
                    _achievement?.details is { category: AchievementManager.AchievementCategory.saga, group: "CompleteWorldInQuest" }
                        ? 1
                        : 0
                );

    /// <summary>
    /// 3 of 4 gives 0.75. Max avoids a division by zero when the requirement is 0, and the clamp
    /// keeps 5 of 4 at 1.
    /// </summary>
    private float NormalizedProgress => _progress.isCompleted ? 1 : Math.Clamp((float)Progress / Math.Max(1, Requirement), 0, 1);

    protected virtual Node CurrencyAnimationSource => _claimButton.Node;

    /// <summary>
    /// The subscriptions end on hiding, so showing has to refresh to catch what changed meanwhile.
    /// Clearing _shownProgress makes the bar fill again.
    /// </summary>
    protected override void OnShow()
    {
        _signalBus
            .Subscribe<AchievementClaimedSignal>(signal =>
            {
                if (signal.achievement.key == _achievement?.key)
                    Refresh();
            })
            .In(UntilHidden);
        _signalBus.Subscribe<AchievementUpdateSignal>(Refresh).In(UntilHidden);
        _shownProgress = null;
        if (_achievement != null)
            Refresh();
    }

    /// <summary>
    /// Needs the nodes to be built, since Refresh writes to them. A key without a config turns the
    /// node off; missing progress is replaced by an empty one.
    /// </summary>
    public void Init(string key)
    {
        _achievement = _achievementManager.getAchievementConfig(key);
        _progress = _achievementManager.getAchievementProgress(key) ?? new();
        Node.On = _achievement != null;
        if (_achievement != null)
            Refresh();
    }

    /// <summary>Shows another goal, without progress.</summary>
    protected void Take(AchievementManager.AchievementConfig achievement)
    {
        (_achievement, _progress) = (achievement, new());
        // Reads the progress from the manager again, so the empty one stays only if the manager
        // has none for this key.
        Refresh();
    }

    public virtual void Refresh()
    {
        if (_achievement is not { } achievement)
            return;
        RefreshDescription();
        RefreshActionLabel();
        // Signals can call this often, so the icon is replaced only when the goal differs from the
        // one it was made for.
        if (_iconParent != null && _spawnedIconWidget?.Achievement != achievement)
        {
            _spawnedIconWidget?.Dispose();
            _spawnedIconWidget = _iconFactory.Create(_iconParent, achievement);
        }
        _progress = _achievementManager.getAchievementProgress(achievement.key) ?? new();
        var (isCompleted, canClaim) = (_progress.isCompleted, _progress.canCollect);
        // Both flags come from checkCanClaim here, not from the stored progress, so this goal is
        // either open or ready to collect, and not shown as claimed.
        if (achievement.key == RateOurApp)
            isCompleted = canClaim = _achievementManager.checkCanClaim(RateOurApp);
        SetGroupState(isCompleted, canClaim);
    }

    /// <summary>
    /// Chooses between three states. Open: the incomplete group is on. Ready to collect (true,
    /// true): the complete group is on. Claimed (true, false): both are off, while the progress
    /// group and the reward text stay as they were, so a subclass has to hide them itself.
    /// </summary>
    protected virtual void SetGroupState(bool isCompleted, bool canClaim)
    {
        if (!isCompleted || canClaim)
        {
            _completeGroup.On = isCompleted;
            _progressGroup.On = Requirement > 1;
            RefreshRewardDisplay();
        }
        else
        {
            _completeGroup.On = false;
        }
        _incompleteGroup.On = !isCompleted;
        RefreshProgress();
    }

    /// <summary>Places the description. Without a progress bar below, it is centred vertically.</summary>
    protected void PlaceWords(float middle = 68)
    {
        // The visibility of _progressGroup must be settled before this call. With the bar the two
        // lines sit at 24 and 66, as in BuildRow; without it, at 68 and 110 by default.
        var top = _progressGroup.On ? 24 : middle;
        _descriptionText.Node.At(182, top, 340, 42);
        _descriptionTextB!.Node.At(182, top + 42, 316, 32);
    }

    /// <summary>Places the progress bar. Without a button beside it, it is longer.</summary>
    protected void PlaceProgress(bool besideButton)
    {
        var width = besideButton ? 206 : 378;
        _progressSlider.Node.At(0, 10, width, 30);
        _progressText.Node.At(width + 10, 0, besideButton ? 84 : 100, 50);
        _progressText.Across = besideButton ? Align.Start : Align.End;
    }

    protected virtual void RefreshDescription()
    {
        // Equal texts are split at the first space to fill both labels: "Win three games" becomes
        // "Win" and "three games". A single word leaves the second label empty.
        var (name, description) = (_achievement!.name, _achievement.description);
        if (name == description)
            (name, description) = name.Split(' ', 2) is [var first, var rest] ? (first, rest) : (name, "");
        _descriptionText.Text = name;
        if (_descriptionTextB != null)
            _descriptionTextB.Text = description;
    }

    protected virtual void RefreshActionLabel()
    {
        if (_goButton != null)
            _goButton.Text = "Go";
    }

    // Animate the bar only when the progress has changed.
    protected virtual void RefreshProgress()
    {
        _progressText.Text = $"{Progress:N0}";
        var now = (_achievement!.key, NormalizedProgress);
        if (_shownProgress == now)
            return;
        _shownProgress = now;
        // A fill still running would go on writing its old values over the new ones.
        Tweens.Kill(_progressSlider);
        // A completed goal jumps straight to full. Others start from 0, not from the share shown
        // before, and the tween fills them.
        _progressSlider.SetSilently(_progress.isCompleted ? NormalizedProgress : 0);
        if (!_progress.isCompleted && NormalizedProgress > 0)
        {
            TweenExtensions.Value(
                _progressSlider,
                () => _progressSlider.Value,
                _progressSlider.SetSilently,
                NormalizedProgress,
                NormalizedProgress / BarSpeed
            );
        }
    }

    protected virtual void RefreshRewardDisplay() => _rewardDisplay.Text = _achievement!.details.rewards?.Words ?? "";

    // ---- collecting

    protected virtual void OnClick_Claim() => CollectAchievement(null);

    /// <param name="instead">Shows the reward in place of the usual animation.</param>
    protected void CollectAchievement(Action<AchievementManager.AchievementConfig>? instead)
    {
        // Drops a click while a request is running. The goal is kept in a local because the widget
        // may take another before the answer comes.
        if (_collecting || _achievement is not { } asked)
            return;
        Collecting = true;
        _achievementManager.CollectAchievement(
            asked.key,
            collected =>
            {
                if (!this.Exists())
                    return;
                Collecting = false;
                // If the widget has moved on to another goal, that goal's buttons must stay.
                if (_achievement?.key == collected.key)
                    _incompleteGroup.On = _completeGroup.On = false;
                // With a replacement, neither AnimateReward nor FinishCollect runs here; the
                // callback has to call them, as AllDailyAchievementWidget does.
                if (instead != null)
                {
                    instead(collected);
                    return;
                }
                AnimateReward(collected.details.rewards);
                FinishCollect(collected);
            },
            why =>
            {
                // Comes before the check, so a failure is logged even when the widget is gone.
                Log.Error($"{why} - Name = {asked.key}");
                if (!this.Exists())
                    return;
                Collecting = false;
                _signalBus.TellWhyNot(why, safe: Refusals.RewardIsSafe);
            }
        );
    }

    /// <summary>
    /// Changes the flag and the button's busy state together, so that they agree on success and on
    /// failure.
    /// </summary>
    private bool Collecting
    {
        set
        {
            _collecting = value;
            _claimButton.Busy = value;
        }
    }

    protected void AnimateReward(RewardConfig? rewards)
    {
        if (rewards == null)
            return;
        _soundManager.PlayOneShot("reward");
        rewards.Fly(_signalBus, CurrencyAnimationSource);
        rewards.KeepItems(_localUser);
    }

    protected virtual void FinishCollect(AchievementManager.AchievementConfig achievement) { }

    /// <summary>
    /// Forgets the goal so that Init can set another. The icon field is cleared too, or Refresh
    /// could take the disposed icon for a current one.
    /// </summary>
    public override void Reset()
    {
        _achievement = null;
        _progress = new();
        _shownProgress = null;
        _collecting = false;
        _rewardDisplay.Text = "";
        _spawnedIconWidget?.Dispose();
        _spawnedIconWidget = null;
    }

    // ---- the button to do the goal

    private static readonly (Func<string, bool> Fits, Action<AchievementWidget> Go)[] Ways =
    [
        (key => key.Contains("Tournament"), row => row._displayManager.SetRootPanelGeneric<TournamentListPanel>()),
        (key => key.StartsWith("Referral_Installs_", StringComparison.Ordinal), row => row._displayManager.OpenPopup<InviteFriendsPopup>()),
        (
            key => key.StartsWith("AddPeopleToYourFavorites", StringComparison.Ordinal),
            row => row._displayManager.PushGeneric<BrowserPanel>()
        ),
        (
            key =>
                key.StartsWith("Game", StringComparison.Ordinal)
                || key.Contains("Daily_Play_Category_Games")
                || key.Contains("Daily_Minigame_Speed")
                || key.Contains("Daily_Play_Games"),
            row => row.GoToGames()
        ),
        (key => key.Contains("Daily_Minigame_Play"), row => row.GoToGame()),
        (
            key => key.Contains("Daily_Gift_Send"),
            row => row._displayManager.SetRootPanelGeneric<SocialPanel>().SetSocialMode(SocialPanel.SocialMode.Chat)
        ),
        (key => key.Contains("Daily_Decoration_Change"), row => row._displayManager.PushGeneric<DecorationEditorPanel>()),
        (
            key => key.Contains("Daily_PVP_Play") || key.Contains("Daily_PVP_Win") || key.Contains("Daily_PVP_Complete"),
            row => row.GoToDuels()
        ),
        (key => key.Contains("Daily_Play_Genre"), row => row.GoToGenre()),
    ];

    /// <summary>
    /// The first entry of Ways that fits wins, so their order matters: a key with both "Tournament"
    /// and "Daily_Play_Games" opens the tournaments. If none fits, Array.Find returns a default
    /// tuple whose Go is null, which leads to the last error.
    /// </summary>
    protected void OnClick_Go()
    {
        if (_achievement is not { key: var key })
            Log.Error("Achievement widget not created correctly. Achievement data is null!");
        else if (Array.Find(Ways, way => way.Fits(key)).Go is { } go)
            go(this);
        else
            Log.Error("Achievement Widget could not perform an action on click for ach key: " + key);
    }

    private void GoToGames()
    {
        var daily = _achievement!.key.StartsWith("Daily", StringComparison.Ordinal);
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = daily ? "GoalsDaily" : "GoalsOngoing" });
        _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>();
    }

    private void GoToGame()
    {
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "GoalsDaily" });
        if (_achievement!.details.minigame is { Length: > 0 } game)
            _displayManager.PushGeneric<GameDetailsPanel>().Setup(game, MiniGameContext.Discover);
        else
            _displayManager.PushGeneric<PvpGameSelectorPanel>();
    }

    private void GoToDuels()
    {
        // Opens the first active duel if there is one, otherwise the selector to start from.
        if (_pingPongManager.ActiveRelationships.FirstOrDefault() is { } duel)
            _displayManager.PushGeneric<PingPongPvpSummaryPanel>(completion: panel => panel?.SetRelationship(duel));
        else
            _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>();
    }

    private async void GoToGenre()
    {
        // Read before the await, since the widget may hold another goal or none when the genres
        // arrive.
        var wanted = _achievement!.details.genre;
        var genres = await _minigameSurfacingManager.GetEnabledGenres();
        if (genres.Find(genre => genre.tag == wanted) is { } found)
            _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>().OnClick_PickGenre(found);
        else
            Log.Error($"Achievement details contains genre {wanted} but that genre is not enabled");
    }

    // ---- template

    /// <param name="hasButton">Add a button to do the goal. Without it the progress bar is longer.</param>
    protected void BuildRow(Node row, bool hasButton)
    {
        // Centred vertically: (218 - 148) / 2 = 35. DailyAchievementWidget looks this node up by
        // the name "Icon", so both must change together.
        _iconParent = row.Put("Icon", 14, (Height - 148) / 2, 148, 148);
        _descriptionText = row.Text("", TextStyle.Name.At(29), 182, 24, 340, 42).OneLine().Shrink(20);
        _descriptionTextB = row.Text("", TextStyle.Label.At(23), 182, 66, 316, 32).Tone(Look.Mist).OneLine().Shrink(20);
        BuildReward(row, 486, 18, 184, 38);
        // With a button, bar and number end at 182 + 160 + 10 + 52 = 404, which leaves room for
        // the button DailyAchievementWidget puts at 414.
        BuildProgress(row, 182, 142, hasButton ? 160 : 250, 30, Look.Mint, hasButton ? 52 : 84);
        // The two groups share one place, since SetGroupState turns on at most one of them.
        _incompleteGroup = row.Put("Incomplete", 498, 124, 172, 72);
        _completeGroup = row.Put("Complete", 498, 124, 172, 72);
        if (hasButton)
        {
            _goButton = _incompleteGroup.AddButton("Go", ButtonKind.Secondary, 0, 0, 172, 72);
            _goButton.Clicked += OnClick_Go;
        }
        BuildClaim(_completeGroup);
    }

    /// <summary>
    /// Sets _descriptionText alone, so a widget built this way must not call PlaceWords, which
    /// needs the second label.
    /// </summary>
    protected void BuildTitle(Node card, float x, float y, float width) =>
        _descriptionText = card.Text("", TextStyle.SmallTitle.At(46), x, y, width, 54).OneLine().Shrink(30);

    protected void BuildReward(Node row, float x, float y, float width, float size)
    {
        _rewardDisplay = row.Text("", TextStyle.Number.At(size), x, y, width, 54, Align.End).OneLine();
        _rewardDisplay.Rich = true;
    }

    /// <summary>
    /// The group starts 10 above y and holds the bar at 10, so the bar itself lands at y. Turning
    /// the group off hides bar and number together.
    /// </summary>
    protected void BuildProgress(Node row, float x, float y, float width, float height, Rgba color, float numberWidth = 52)
    {
        _progressGroup = row.Put("Progress", x, y - 10, width + 10 + numberWidth, 50);
        _progressSlider = _progressGroup.AddBar(0, 10, width, height, color);
        _progressText = _progressGroup.Text("", TextStyle.Number.At(34), width + 10, 0, numberWidth, 50).OneLine().Shrink(20);
    }

    protected void BuildGroups(Node incomplete, Node complete) => (_incompleteGroup, _completeGroup) = (incomplete, complete);

    protected void BuildClaim(Node group)
    {
        _claimButton = group.AddButton("Collect", ButtonKind.Primary, 0, 0, group.Box.Size.X, group.Box.Size.Y);
        _claimButton.Clicked += OnClick_Claim;
    }
}
