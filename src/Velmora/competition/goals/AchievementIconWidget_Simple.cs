/*
 * Shows a goal as a single badge picture named after its group. The factory uses it for keys that
 * fit no other icon.
 */
namespace Velmora;

/// <summary>The badge of the goal's group.</summary>
public sealed class AchievementIconWidget_Simple : AchievementIconWidget
{
    [WidgetPool("Achievements/AchievementIconWidget_Simple", 4)]
    public new sealed class Factory : WidgetFactory<AchievementIconWidget_Simple>;

    private SpritePicture _picture = null!;

    public override void Setup(AchievementManager.AchievementConfig achievement)
    {
        base.Setup(achievement);
        // The group is used as it is, without a check that the picture exists: group "wins" gives
        // "badges/wins".
        _picture.Key = "badges/" + achievement.details.group;
    }

    public override void Reset()
    {
        base.Reset();
        // Keeps a reused icon from showing the badge of its previous goal.
        _picture.Key = "";
    }

    [Template("Injected/Widgets/Achievements/AchievementIconWidget_Simple")]
    private static Node Build()
    {
        var icon = On<AchievementIconWidget_Simple>("AchievementIconWidget_Simple");
        icon._picture = icon.Node.Sprite("", 0, 0, Side, Side);
        return icon.Node;
    }
}
