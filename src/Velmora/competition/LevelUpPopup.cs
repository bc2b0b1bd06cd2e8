/*
 * Walks the player through the levels gained since the last celebration, one ShowLevel call per
 * level. Each call stores the level, fills in its reward and puts the next step of the button into
 * _onTap. A tap then runs either OnClick_Claim, which flies the currencies and goes on, or
 * CheckForNextFeature, which first previews the next unlock. Both end in GoOn, which shows another
 * level while newIQ is true and closes the popup otherwise. Build must have assigned the widgets
 * before any of this runs.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Celebrates a new level with its reward and shows which features the next levels unlock.</summary>
[Screen("Popups")]
public sealed class LevelUpPopup : ConditionalPopup
{
    private const string LastLevelUp = "LastLevelUp";
    private const float DescriptionTime = 1,
        CloseAfter = 2,
        AwardTime = 1.5f,
        SignTime = 0.4f;
    private const float ButtonTop = 720,
        WordsHeight = 124,
        Height = 872;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly IIQXPManager _iqXpManager = null!;

    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    /// <summary>
    /// Filled once and kept between levels, so entries that the player has passed stay in it until
    /// CheckForNextFeature pops them.
    /// </summary>
    private readonly Stack<IQXP> _nextRewardsCache = new();
    private Label _levelLabel = null!,
        _rewardTitleLabel = null!,
        _withIt = null!,
        _rewardDescriptionLabel = null!,
        _nextFeatureTitle = null!,
        _nextFeatureLevel = null!;
    private RewardDisplayWidget _rewardDisplayWidget = null!;
    private SpritePicture _nextFeatureImage = null!;
    private Node _nextFeaturePopup = null!,
        _sign = null!;
    private RaisedButton _claimButton = null!;
    /// <summary>
    /// What the next tap does. It is null while a claim or preview is running, so that a second tap
    /// in that time has no effect.
    /// </summary>
    private Action? _onTap;
    /// <summary>
    /// Resting place of the sign, recorded in Build. The entrance tween starts and ends relative to
    /// it, so repeated shows do not move the sign away.
    /// </summary>
    private Vector2 _signPlace;
    /// <summary>
    /// Highest iq in the table whose reward unlocks a feature. Zero means that no such entry has
    /// been cached.
    /// </summary>
    private int maxUnlockLevel;

    public LevelUpPopup() => overlayType = OverlayTypes.Popup_LevelUp;

    public RewardConfig Reward { get; private set; } = new();

    /// <summary>Text of the last button.</summary>
    public string WayOn { get; set; } = "";

    /// <summary>The currencies of the reward.</summary>
    private RewardConfig Amounts =>
        new()
        {
            coins = Reward.coins,
            gems = Reward.gems,
            replays = Reward.replays,
        };

    /// <summary>
    /// Without a root panel the base conditions are skipped, but newIQ must be true in either case.
    /// </summary>
    public override bool shouldShow => (rootPanel == null || base.shouldShow) && _localUser.newIQ;

    protected override void OnStart()
    {
        base.OnStart();
        // Subscribed once, and looks up _onTap at each tap, so steps can swap the action without
        // touching the subscription.
        _claimButton.Clicked += () => _onTap?.Invoke();
    }

    protected override void OnShow()
    {
        // Set again on each show, so a caller that wants another text must assign it after this.
        WayOn = "Keep playing";
        ShowLevel();
    }

    /// <summary>Shows the next level, because one award can reach several, or closes the popup.</summary>
    private void GoOn()
    {
        if (_localUser.newIQ)
            ShowLevel();
        else
            Close();
    }

    private void ShowLevel()
    {
        // Moves one level at a time and never beyond the current one. With 4 stored and an iq of
        // 6, the first call shows 5 and the second 6. With nothing stored, the first level shown
        // is 2 at most.
        var level = Math.Min(VelmoraPrefs.Store.GetInt(LastLevelUp, 1) + 1, _localUser.iq);
        // Stored on display and not on claim, so a level counts as celebrated even if the popup is
        // closed before the tap. It also has to come before newIQ is read below.
        VelmoraPrefs.Store.Set(LastLevelUp, level);
        // Caching again would push the same entries twice, so this runs only while no feature
        // level is known.
        if (maxUnlockLevel == 0)
            CacheNextFeatures(level);
        _levelLabel.Text = $"{level}";
        // The reward for reaching a level is kept one level lower: level 5 reads the entry for 4.
        // A missing reward becomes an empty one.
        Reward = _iqXpManager.IQXPForIQ(level - 1).reward ?? new();
        _rewardDisplayWidget.reward = Reward;
        // The widget is asked first, after it has received the reward; the feature named in the
        // reward is the fallback.
        var feature = _rewardDisplayWidget.RewardedFeature ?? FeatureAssets.Of(Reward.feature);
        _rewardTitleLabel.Text = feature != null ? feature.Title + " Unlocked!" : "Your Rewards";
        _rewardDescriptionLabel.Node.On = feature != null;
        _rewardDescriptionLabel.Text = feature?.Description ?? "";
        _withIt.Text = feature != null ? Amounts.Words : "";
        // Only a new feature has a description below its picture.
        var words = feature != null ? WordsHeight : 0;
        // Card and button move by the same amount, which keeps 48 below the button: 872 - 720 -
        // 104 without a feature, 996 - 844 - 104 with one.
        _chrome.Node.Box.Size = new(650, Height + words);
        _claimButton.Node.At(48, ButtonTop + words, 554, 104);
        // A tween left from the previous level would compete with the new one for the same node.
        Tweens.Kill(_sign);
        _sign.PlaceTo(_signPlace, SignTime).From(_signPlace + new Vector2(0, 500)).Ease(Ease.OutBack);
        Tweens.Kill(_rewardDescriptionLabel);
        _rewardDescriptionLabel.Color = Look.Mist.WithAlpha(0);
        // Starts after one second and ends after two, since delay and duration share the constant.
        _rewardDescriptionLabel.FadeTo(1, DescriptionTime).Delay(DescriptionTime);
        // The next feature is shown after the last level.
        var last = !_localUser.newIQ;
        // The preview needs a later unlock to exist. If the highest unlock is at 10, level 6
        // without a feature of its own leads to the preview, while level 10 goes straight to
        // claiming.
        _onTap = last && feature == null && level < maxUnlockLevel ? () => Run(CheckForNextFeature()) : OnClick_Claim;
        // Undoes what the previous level left behind: OnClick_Claim hides the button, and the
        // preview swaps the reward for the next feature.
        _claimButton.Node.On = _claimButton.Interactable = true;
        _claimButton.Text = "Claim";
        _nextFeaturePopup.On = false;
        _rewardDisplayWidget.Node.On = true;
        Confetti.Throw(Node, 60);
        App.Timers.After(
                1,
                () =>
                {
                    _soundManager?.PlayOneShot("levelUp");
                    _levelLabel.Node.PunchScale(0.15f, 0.5f, 1, 0);
                }
            )
            .In(UntilHidden);
    }

    // A stack, filled from the last level down, so that the nearest feature is on top.
    private void CacheNextFeatures(int level)
    {
        // Index level - 1 is the lowest one visited. A missing table counts as empty and leaves
        // maxUnlockLevel at 0.
        var table = _iqXpManager.IQXPs ?? [];
        for (var i = table.Length - 1; i >= level - 1; i--)
        {
            if (table[i].reward is { feature: not FeatureUnlock.None })
            {
                _nextRewardsCache.Push(table[i]);
                maxUnlockLevel = Math.Max(maxUnlockLevel, table[i].iq);
            }
        }
    }

    public void OnClick_Claim()
    {
        // Cleared before anything else, so that one level cannot be claimed twice. If currencies
        // fly, the popup waits two seconds for them; otherwise it goes on at once.
        _onTap = null;
        _claimButton.Node.On = false;
        if (AnimateReward())
            App.Timers.After(CloseAfter, GoOn).In(UntilHidden);
        else
            GoOn();
    }

    /// <summary>
    /// Leaves the feature out and passes on the result of Fly, which tells OnClick_Claim whether to
    /// wait.
    /// </summary>
    private bool AnimateReward() => Amounts.Fly(_signalBus, _rewardDisplayWidget.Node);

    public IEnumerator<Wait> CheckForNextFeature()
    {
        _onTap = null;
        _claimButton.Interactable = false;
        AnimateReward();
        yield return Wait.Seconds(AwardTime);
        // The cache dates from the first level shown. If that was 5, the player is now at 7 and
        // features sit at 6 and 10, the entry for 6 is dropped and 10 is previewed.
        while (_nextRewardsCache.TryPeek(out var passed) && passed.iq <= _localUser.iq)
            _nextRewardsCache.Pop();
        // Peeking leaves the entry in place for a later preview. Its reward is not null, because
        // CacheNextFeatures pushes only entries with a reward.
        if (_nextRewardsCache.TryPeek(out var next) && FeatureAssets.Of(next.reward!.feature) is { } feature)
        {
            _nextFeatureTitle.Text = feature.Title;
            _nextFeatureLevel.Text = $"Level {next.iq}";
            _nextFeatureImage.Key = feature.Pictures[0];
            _rewardDisplayWidget.Node.On = false;
            _rewardTitleLabel.Text = "Coming next";
            _nextFeaturePopup.On = true;
            _nextFeaturePopup.Scale = new(0.5f);
            _nextFeaturePopup.ScaleTo(1, animDuration).Ease(Ease.OutBack);
        }
        // ShowLevel picks this path only when newIQ is false, so "Next level" appears if that
        // changed during the wait.
        _claimButton.Text = _localUser.newIQ ? "Next level" : WayOn;
        _onTap = GoOn;
        // Keeps the button disabled for another second, so that a quick tap does not skip the
        // preview.
        yield return Wait.Seconds(1);
        _claimButton.Interactable = true;
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<LevelUpPopup>(Height, out var card, Look.Gold);
        card.Box.Place = new(0, -100);
        var light = popup.Node.Put("Light", -25, -100, 800, 800);
        light.Add<Lamp>().Strength = 0.4f;
        light.Index = 1;
        var sign = popup._sign = card.Put("Sign", 125, -190, 400, 340);
        popup._signPlace = sign.Box.Place;
        ScoreSign.On(sign);
        sign.Text("Level", TextStyle.Title.At(56), 40, 40, 320, 60, Align.Middle);
        popup._levelLabel = sign.Text("", TextStyle.Board.At(210), 40, 84, 320, 220, Align.Middle).Tone(Look.Gold).Shrink(60);
        popup._rewardTitleLabel = card.Text("", TextStyle.Title.At(66), 30, 176, 590, 76, Align.Middle).Shrink(40).OneLine();
        var scene = card.Put("Scene", 48, 274, 554, 410);
        scene.AddBox(Styles.Ground(Pair.Tournaments, 36));
        var rings = scene.Fill("Rings");
        rings.Add<Mask>().Corner = 36;
        // Both rings are centred on (277, 190). The larger one reaches from -33 to 587 across a
        // scene 554 wide, so the mask has to clip it.
        foreach (var side in new[] { 620, 400 })
        {
            rings
                .Put("Ring", 277 - side / 2, 190 - side / 2, side, side)
                .AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.15f), Corner = side / 2 });
        }
        // Enlarged, because the reward display is drawn for smaller cards.
        var stage = scene.Put("Stage", 0, 72, 554, 260);
        stage.Scale = new(1.12f);
        popup._rewardDisplayWidget = RewardDisplayWidget.On(stage.Put("Reward", 0, 0, 554, 260));
        popup._rewardDisplayWidget.RewardDescriptionText.Tone(Look.Ink);
        popup._rewardDescriptionLabel = card.Text("", TextStyle.Body, 30, 696, 590, 72, Align.Middle);
        popup._withIt = card.Text("", TextStyle.BigNumber.At(42), 40, 770, 570, 54, Align.Middle).Tone(Look.Gold);
        popup._withIt.Rich = true;

        var next = popup._nextFeaturePopup = scene.Put("Next", 77, 20, 400, 370);
        popup._nextFeatureImage = next.Sprite("icons/lock", 90, 10, 220, 220);
        popup._nextFeatureTitle = next.Text("", TextStyle.Title, 0, 244, 400, 66, Align.Middle).Tone(Look.Ink).Shrink(30).OneLine();
        popup._nextFeatureLevel = next.Text("", TextStyle.Head, 0, 308, 400, 48, Align.Middle).Tone(Look.Ink);
        next.On = false;
        new Node("Guide", popup.Node) { On = false }.Add<FTUE_LevelUp>();

        popup._claimButton = card.AddButton("Claim", ButtonKind.Primary, 48, ButtonTop, 554, 104);
        return popup.Node;
    }
}
