/*
 * Extends the shared achievement row with buttons for rating the app and uploading photos, and
 * with a fade once the reward is collected. Build creates the row and both buttons; SetGroupState
 * and RefreshProgress then choose what is visible for the current goal. Widgets come from a pool,
 * so Reset has to undo the fade before the next use.
 */
namespace Velmora;

/// <summary>A permanent goal.</summary>
public sealed class OngoingAchievementWidget : AchievementWidget
{
    private const string PhotoUpload = "Photo_Upload",
        FBConnect = "FB_Connect";
    private const float FadeTime = 0.5f;

    [WidgetPool("Achievements/OngoingAchievementWidget", 8)]
    public sealed class Factory : WidgetFactory<OngoingAchievementWidget>;

    private Node _rateUsButton = null!,
        _uploadPhotosButton = null!;
    private OpacityGroup _canvasGroup = null!;

    protected override void SetGroupState(bool isCompleted, bool canClaim)
    {
        base.SetGroupState(isCompleted, canClaim);
        _rateUsButton.On = !isCompleted && _achievement!.key == RateOurApp;
        _uploadPhotosButton.On = !isCompleted && _achievement!.key == PhotoUpload;
        // The group is shown only if one of its buttons is, so both have to be set first.
        _incompleteGroup.On = _rateUsButton.On || _uploadPhotosButton.On;
    }

    protected override void RefreshProgress()
    {
        base.RefreshProgress();
        if (_achievement!.key is RateOurApp or PhotoUpload or FBConnect)
            _progressGroup.On = false;
        // Runs after the groups are set, since the place of the progress depends on whether the
        // complete group is visible.
        PlaceProgress(besideButton: _completeGroup.On);
        PlaceWords();
    }

    protected override void FinishCollect(AchievementManager.AchievementConfig achievement)
    {
        // A claim for another goal must not fade this row.
        if (achievement.key != _achievement?.key)
            return;
        // Input goes off before the fade, so a second tap can't land on a row that is vanishing.
        _canvasGroup.Interactable = false;
        _canvasGroup.FadeTo(0, FadeTime);
    }

    public override void Reset()
    {
        base.Reset();
        // A fade still running would go on lowering the alpha after it is set back to 1.
        Tweens.Kill(_canvasGroup);
        (_canvasGroup.Alpha, _canvasGroup.Interactable) = (1, true);
    }

    [Template("Injected/Widgets/Achievements/OngoingAchievementWidget")]
    private static Node Build()
    {
        var node = new Node("OngoingAchievementWidget");
        node.Box.Size = new(686, Height);
        var widget = node.Add<OngoingAchievementWidget>();
        widget._canvasGroup = node.Add<OpacityGroup>();
        widget.BuildRow(node.AddRow("Row", 0, 0, 686, Height), hasButton: false);
        // Both buttons can share one place, as a goal's key matches at most one of them.
        var rate = widget._incompleteGroup.AddButton("Rate", ButtonKind.Secondary, 0, 0, 172, 72);
        rate.Click.Node.Add<RateUsButton>();
        widget._rateUsButton = rate.Node;
        var photo = widget._incompleteGroup.AddButton("Upload", ButtonKind.Secondary, 0, 0, 172, 72);
        photo.Clicked += () => widget._displayManager.PushGeneric<FullPlayerProfilePanel>();
        widget._uploadPhotosButton = photo.Node;
        return node;
    }
}
