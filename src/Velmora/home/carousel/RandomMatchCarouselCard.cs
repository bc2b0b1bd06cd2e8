/*
 * Opens the search for a random opponent and tells it, through Placement, that the request came
 * from this card. The avatar is filled with the local player on every show.
 */
namespace Velmora;

/// <summary>Starts a duel with a random player. It shows the local player beside a question mark.</summary>
public sealed class RandomMatchCarouselCard : ActivityCarouselCard, ICreateRelationshipPlacementProvider
{
    [Inject]
    private readonly ILocalUser _localUser = null!;

    private Avatar _playerWidget = null!;

    public PingPongCreateRelationshipPlacement Placement => PingPongCreateRelationshipPlacement.CarouselRandom;

    protected override void OnShow() => _playerWidget.Show(_localUser);

    protected override void Act()
    {
        // The popup gets its source before it opens, so the order of these two calls matters.
        _displayManager.FindPanel<SmartMatchToaster>().Init(this);
        _displayManager.OpenPopup<SmartMatchToaster>();
    }

    public static RandomMatchCarouselCard On(Node parent)
    {
        var card = Build<RandomMatchCarouselCard>(parent, new("#8DE9FF", "#4E9DF0"), "#2A62B0", "Meet\nsomeone", "A random game", "Play");
        card._playerWidget = Avatar.On(card.Face.Put("Player", 234, 36, 130, 130), "avatars/default-player");
        Sway(card.Face.AddUnknownFace(304, 130, 130), 0);
        return card;
    }
}
