/*
 * Shows a goal's game as a small tile inside the icon. Setup passes the game's key to the tile,
 * OnShow passes it again after hiding, and Reset clears both the goal and the tile.
 */
namespace Velmora;

/// <summary>The tile of the game that must be played.</summary>
public sealed class AchievementIconWidget_PlayGame : AchievementIconWidget
{
    [WidgetPool("Achievements/AchievementIconWidget_PlayGame", 1)]
    public new sealed class Factory : WidgetFactory<AchievementIconWidget_PlayGame>;

    private MiniGameWidget _miniGameWidget = null!;

    // A tile forgets its game when it is hidden.
    protected override void OnShow()
    {
        // The icon can be shown before Setup or after Reset, when it has no goal.
        if (Achievement != null)
            _miniGameWidget.MiniGameKey = Achievement.details.minigame;
    }

    public override void Setup(AchievementManager.AchievementConfig achievement)
    {
        base.Setup(achievement);
        _miniGameWidget.MiniGameKey = achievement.details.minigame;
    }

    public override void Reset()
    {
        base.Reset();
        _miniGameWidget.MiniGameKey = null;
    }

    [Template("Injected/Widgets/Achievements/AchievementIconWidget_PlayGame")]
    private static Node Build()
    {
        var icon = On<AchievementIconWidget_PlayGame>("AchievementIconWidget_PlayGame");
        // A margin of 6 on each side leaves a tile of 148 - 12 = 136.
        icon._miniGameWidget = MiniGameWidget.On<MiniGameWidget>(
            icon.Node.Put("Tile", 6, 6, Side - 12, Side - 12),
            Side - 12,
            words: false
        );
        return icon.Node;
    }
}
