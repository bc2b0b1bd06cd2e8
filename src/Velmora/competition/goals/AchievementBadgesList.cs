/*
 * Lays out a player's achievements as a grid of badges. Init disposes the badges of the previous
 * call, then creates one for each progress record that has a trophy name. Any tells whether the
 * last filling left something to show.
 */
namespace Velmora;

/// <summary>The badges of a player, four in a row.</summary>
public sealed class AchievementBadgesList : Component
{
    private const int Columns = 4;
    private const float StepX = 185,
        StepY = AchievementBadgeWidget.Height + 48;

    [Inject]
    private readonly AchievementBadgeWidget.Factory _widgetFactory = null!;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    private readonly List<AchievementBadgeWidget> _spawnedWidgets = [];

    public bool Any => _spawnedWidgets.Count > 0;

    public void Init(IPlayer? player)
    {
        // A null player leaves the present badges in place.
        if (player == null)
            return;
        foreach (var widget in _spawnedWidgets)
            widget.Dispose();
        _spawnedWidgets.Clear();
        foreach (var progress in player.achievements.Where(progress => _achievementManager.getCharacterName(progress.key).Length > 0))
        {
            var badge = _widgetFactory.Create(Node);
            // The count before adding is the index of the new badge. The sixth has index 5, so row
            // 1 and column 1, at x 185 and y 212.
            var (row, column) = Math.DivRem(_spawnedWidgets.Count, Columns);
            badge.Node.At(column * StepX, row * StepY, AchievementBadgeWidget.Width, AchievementBadgeWidget.Height);
            badge.Achievement = progress;
            _spawnedWidgets.Add(badge);
        }
    }
}
