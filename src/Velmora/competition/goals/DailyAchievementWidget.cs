/*
 * Shows a daily goal as a row, adding a check mark for a claimed goal and a button that exchanges
 * an open one. On builds the row with the base's BuildRow and adds its own nodes. An exchange runs
 * from the click through a rewarded video to the achievement manager, whose answer is shown with
 * Init or Take.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A daily goal. An open one can be replaced with another by watching a video.</summary>
public sealed class DailyAchievementWidget : AchievementWidget
{
    /// <summary>
    /// Number of characters skipped at the start of a key before RefreshActionLabel compares the
    /// rest. That rest must match exactly; a key no longer than this gets "Go".
    /// </summary>
    private const int Prefix = 2;

    private RaisedButton _respinButton = null!;
    private Node _claimedGroup = null!;
    private OpacityGroup _iconGroup = null!;

    protected override void RefreshActionLabel() =>
        _goButton!.Text =
            _achievement!.key.Length <= Prefix
                ? "Go"
                : _achievement.key[Prefix..] switch
                {
                    "Daily_Tournament_Enter" => "Enter",
                    "Daily_Minigame_Play" or "Daily_PVP_Play" or "Daily_PVP_Win" or "Daily_Play_Genre" or "Daily_Play_Games" => "Play",
                    "Daily_Gift_Send" => "Send",
                    "Daily_Decoration_Change" => "Customize",
                    _ => "Go",
                };

    protected override void SetGroupState(bool isCompleted, bool canClaim)
    {
        // The base runs first because it may turn the progress group on. A claimed goal then hides
        // it, and PlaceWords reads the result.
        base.SetGroupState(isCompleted, canClaim);
        var claimed = isCompleted && !canClaim;
        if (claimed)
            _progressGroup.On = false;
        _respinButton.Node.On = _achievement is { details.respin: 1 } && !isCompleted;
        // Leave room for the exchange button below the description.
        PlaceWords(_respinButton.Node.On ? 36 : 68);
        _rewardDisplay.Node.On = !claimed;
        // Must come before the line that turns the mark on, as the mark grows in only if it was
        // off until now.
        if (claimed && !_claimedGroup.On && Node.OnInTree)
            _claimedGroup.ScaleTo(1, 0.3f).From(new(0)).Ease(Ease.OutBack);
        _claimedGroup.On = claimed;
        _iconGroup.Alpha = claimed ? 0.55f : 1;
        _descriptionText.Tone(claimed ? Look.Mist : Look.Cream);
    }

    private void OnClick_Respin()
    {
        if (_achievement is not { key: var key })
        {
            Log.Error("Daily goal Spin error - _achievement == null for " + Node.Name);
            return;
        }
        // The key is taken at the click, so the goal exchanged is the one the player chose, even
        // if the row changes during the video. Without a watched video nothing happens.
        _signalBus.Fire(
            new RewardedVideoSignal
            {
                from = "WATCH_AD_DAILY_ACHIEVEMENT_RESPIN",
                placement = "daily_achievement_respin",
                adClosedCallback = watched =>
                {
                    if (watched > 0)
                        Respin(key);
                },
            }
        );
    }

    private void Respin(string key) =>
        _achievementManager.RespinDailyAchievement(
            key,
            next =>
            {
                if (!this.Exists())
                    return;
                // If the manager has progress for the new goal, Init loads it by key. Otherwise
                // the returned config is shown directly, provided the row still holds the old
                // goal.
                if (_achievementManager.getAchievementProgress(next.key) != null)
                    Init(next.key);
                else if (_achievement?.key == key)
                    Take(next);
            },
            why => _signalBus.TellWhyNot(why)
        );

    public static DailyAchievementWidget On(Node row)
    {
        var goal = row.Add<DailyAchievementWidget>();
        // Comes first: RefreshActionLabel needs the button made here, and the next line needs the
        // "Icon" node.
        goal.BuildRow(row, hasButton: true);
        goal._iconGroup = row.Find("Icon")!.Add<OpacityGroup>();
        goal._respinButton = row.AddIconButton(MaterialIconKind.Autorenew, ButtonKind.Secondary, 414, 124);
        goal._respinButton.Clicked += goal.OnClick_Respin;
        // Centred vertically in the row: (218 - 80) / 2 = 69.
        goal._claimedGroup = row.Put("Claimed", 584, 69, 80, 80);
        goal._claimedGroup.AddBox(new BoxStyle { Fill = Look.Mint, Corner = 40 });
        goal._claimedGroup.Sign(MaterialIconKind.CheckBold, Look.Ink, 15, 15, 50);
        goal._claimedGroup.On = false;
        return goal;
    }
}
