/*
 * Shows a card that starts a duel with a random game and opponent, by its button or by a click
 * anywhere on it. On builds the card and connects both clicks to Play_OnClick, which locks the
 * card, waits for FindRandomGameAndPlayer and reports a failure.
 */
namespace Velmora;

/// <summary>A card that starts a duel with a random opponent and game.</summary>
public sealed class RandomMatchRelationshipCard : Component
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly QuickDuel _quickDuel = null!;

    private RaisedButton _button = null!;
    /// <summary>
    /// Blocks a second start while the first is awaited. A click on the card does not pass through
    /// the button, so the button's Busy alone would not cover it.
    /// </summary>
    private bool _justClickedPlay;

    public InfiniteLayoutElement LayoutElement { get; private set; } = null!;

    public async void Play_OnClick()
    {
        if (_justClickedPlay)
            return;
        _justClickedPlay = _button.Busy = true;
        // Only the last step of the search, Play, can report a reason. This stays null when no
        // game or no opponent is found.
        Error? why = null;
        var started = await FindRandomGameAndPlayer(reason => why = reason);
        _justClickedPlay = _button.Busy = false;
        if (!started)
            _signalBus.TellWhyNot(why, "No opponent found.\nPlease try again later");
    }

    /// <summary>
    /// The game comes first because the opponent is searched for that game. A null from either step
    /// ends the chain with false, and Play is not called.
    /// </summary>
    private async Task<bool> FindRandomGameAndPlayer(Action<Error> whyNot) =>
        await _quickDuel.DrawGame() is { } game
        && await _quickDuel.FindOpponent(game.key) is { } opponent
        && await _quickDuel.Play(
            opponent,
            game,
            PingPongCreateRelationshipPlacement.HomeScreenRandom,
            Node.FindParent<AppPanel>()!,
            whyNot
        );

    public static RandomMatchRelationshipCard On(Node parent)
    {
        var node = PingPongRelationshipListItem.BuildStall("RandomMatch", Look.Sky, out _);
        node.SetParent(parent, Keep.Local);
        var card = node.Add<RandomMatchRelationshipCard>();
        card.LayoutElement = new() { Transform = node };
        // The card starts switched off; the caller has to switch its node on.
        node.On = false;
        node.AddUnknownFace(12, 60, 98);
        var dice = node.Put("Any game", 118, 70, 80, 80);
        dice.Angle = 6;
        GamePicture.On(dice, "tiles/sliceanddice");
        node.Text("Anyone", TextStyle.Name, 206, 66, 132, 32).Shrink(20).OneLine();
        node.Text("A random game", TextStyle.Label, 206, 98, 126, 54).Tone(Look.Mist).FromTop();
        node.Text("Meet someone new", TextStyle.SmallButton, 20, 162, 306, 30).Tone(Look.SkyText).OneLine();
        card._button = node.AddButton("Surprise me", ButtonKind.Light, 14, 196, 314, 64);
        card._button.Clicked += card.Play_OnClick;
        node.Add<ClickReaction>().Clicked += card.Play_OnClick;
        return card;
    }
}
