/*
 * Leads to the panel for building games and reports the tap to analytics first.
 */
namespace Velmora;

/// <summary>Opens the Game Lab.</summary>
public sealed class GameLabCarouselCard : ActivityCarouselCard
{
    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    /// <summary>
    /// Reaching the configured level exactly is enough. The carousel reads this when it fills the
    /// row, so a card below the level waits in the inactive group.
    /// </summary>
    public override bool shouldShow => _localUser.iq >= _config.iqToUnlockGameLab;

    protected override void Act()
    {
        _analytics.SendQuickReactionForceEvent("GameLab", "Carousel");
        _displayManager.SetRootPanelGeneric<GameLabCreatePanel>();
    }

    public static GameLabCarouselCard On(Node parent)
    {
        var card = Build<GameLabCarouselCard>(parent, Pair.GameLab, "#5A3FB0", "Build\na game", "Game Lab", "Build");
        Sway(card.Face.Sprite("icons/nav-game-lab", 230, 34, 200, 200).Node, 0);
        return card;
    }
}
