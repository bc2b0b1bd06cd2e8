/*
 * Draws one achievement of a player as a badge with a title. Build creates the node and its parts,
 * and setting Achievement then fills them through RefreshUI. Title, picture and description are
 * looked up by key in AchievementManager, while the progress record itself decides between colour
 * and grey.
 */
namespace Velmora;

/// <summary>A badge on a player's profile, grey until it is earned. A tap tells how to earn it.</summary>
public sealed class AchievementBadgeWidget : AbstractInjectableWidget
{
    public const float Width = 130,
        Height = 164;

    private static readonly Rgba Unearned = "#00000044";

    [WidgetPool("Achievements/AchievementBadgeWidget")]
    public sealed class Factory : WidgetFactory<AchievementBadgeWidget>;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private SpritePicture _iconImage = null!,
        _greyImage = null!;
    private Label _titleLabel = null!;
    private AchievementManager.AchievementProgress? _achievement;

    public AchievementManager.AchievementProgress? Achievement
    {
        get => _achievement;
        set
        {
            // Compares references. A record that was changed in place counts as the same one, so
            // call RefreshUI to show such a change.
            if (_achievement == value)
                return;
            _achievement = value;
            RefreshUI();
        }
    }

    public void RefreshUI()
    {
        // Without a record the previous title and pictures stay.
        if (_achievement is not { } shown)
            return;
        _titleLabel.Text = _achievementManager.getCharacterName(shown.key);
        _iconImage.Key = _achievementManager.GetSprite(shown.key);
        // A reached goal stays grey until its reward is collected: complete 1 with collect 1 is
        // not earned yet, complete 1 with collect 0 is.
        var earned = shown is { isCompleted: true, canCollect: false };
        _iconImage.Color = earned ? Rgba.White : Unearned;
        // The locked picture needs the grey badge behind it: alone it is too dark for the background.
        _greyImage.Key = _iconImage.Key.Replace("badges/", "badges/locked/");
        _greyImage.Node.On = !earned;
    }

    private void OnClick()
    {
        // The text is looked up at the tap. Without a config or a description the tap shows
        // nothing.
        if (_achievement != null && _achievementManager.getAchievementConfig(_achievement.key)?.description is { Length: > 0 } description)
            _signalBus.Fire(new AlertSignal(description) { Mood = Mood.Calm }.SetTimer(2));
    }

    public override void Reset() { }

    [Template("Injected/Widgets/Achievements/AchievementBadgeWidget")]
    private static Node Build()
    {
        var node = new Node("AchievementBadgeWidget");
        node.Box.Size = new(Width, Height);
        var badge = node.Add<AchievementBadgeWidget>();
        node.Add<TapArea>();
        badge._greyImage = node.Sprite("", 5, 0, 120, 120);
        badge._iconImage = node.Sprite("", 5, 0, 120, 120);
        badge._titleLabel = node.Text("", TextStyle.Name, -20, 124, Width + 40, 36, Align.Middle).OneLine().Shrink(20).OnSky();
        node.Add<ClickReaction>().Clicked += badge.OnClick;
        return node;
    }
}
