namespace Velmora;

/// <summary>The trophies of a player, one beside the other.</summary>
public sealed class AchievementBadgesList : Component
{
    private const float Step = AchievementBadgeWidget.Width + 12;

    [Inject] private readonly AchievementBadgeWidget.Factory _widgetFactory = null!;
    [Inject] private readonly AchievementManager _achievementManager = null!;

    private readonly List<AchievementBadgeWidget> _spawnedWidgets = [];

    public void Init(IPlayer? player)
    {
        if (player == null) return;
        foreach (var widget in _spawnedWidgets) widget.Dispose();
        _spawnedWidgets.Clear();
        foreach (var progress in player.achievements.Where(progress => _achievementManager.getCharacterName(progress.key).Length > 0))
        {
            var badge = _widgetFactory.Create(Node);
            badge.Node.At(_spawnedWidgets.Count * Step, 0, AchievementBadgeWidget.Width, AchievementBadgeWidget.Height);
            badge.Achievement = progress;
            _spawnedWidgets.Add(badge);
        }
    }
}
