/*
 * Fills a board of four fixed rows with the leaderboard of the shown game. On creates the rows
 * once, inside the content of a FromServer, which also gets the texts for an empty board.
 * ApplyContext remembers the game and calls Ask, and Ask hands the board both the request and Show
 * as the receiver of the entries. While the page is shown, a signal about the same game asks
 * again.
 */
using System.Globalization;

namespace Velmora;

/// <summary>The best players of the shown game this week.</summary>
public sealed class TopScores : Component, IMinigameContextual
{
    private const int Rows = 4;
    /// <summary>
    /// Rows are 80 high, so 12 remain between them, and four rows take 368 of the board.
    /// </summary>
    private const float RowApart = 92;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private readonly TopScoreRow[] _rows = new TopScoreRow[Rows];
    private FromServer _board = null!;
    private string? _game;

    public static TopScores On(Node node)
    {
        var scores = node.Add<TopScores>();
        var width = node.Box.Size.X;
        node.Text("Best this week", TextStyle.Head, 0, 0, 360, 50);
        MinigameBestScoreButton.On(node.Put("Best", width - 310, -6, 310, 60));
        scores._board = FromServer.On(
            node.Put("Board", 0, 72, width, Rows * RowApart),
            "icons/trophy",
            "The board is empty",
            "Each week begins anew: play a round to get on the board."
        );
        for (var i = 0; i < Rows; i++)
            scores._rows[i] = TopScoreRow.On(scores._board.Content.Put("Row", 0, i * RowApart, width, 80), i);
        return scores;
    }

    protected override void OnShow() =>
        _signalBus
            .Subscribe<DynamicDetailsUpdatedSignal>(update =>
            {
                // While the board is waiting, a request is already on its way, so a second is not
                // started. Before the first ApplyContext _game is null and matches no game.
                if (update.GameId == _game && _board.Shows != FromServer.Showing.Waiting)
                    Ask(update.GameId);
            })
            .In(UntilHidden);

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame) =>
        Ask(_game = gameDetails.key);

    private void Ask(string game) => _board.Ask(() => _miniGameManager.GetMinigameLeaderboard(game, Rows, false), Show, about: game);

    private void Show(IReadOnlyList<MinigameLeaderboardData> entries)
    {
        // Visits all rows even when fewer entries arrive, because rows keep their old content.
        // With two entries, rows 0 and 1 are filled and rows 2 and 3 become free.
        for (var i = 0; i < Rows; i++)
        {
            if (i >= entries.Count)
                _rows[i].ShowFree();
            else if (entries[i].UserId == _localUser.velmoraID)
                _rows[i].Show(entries[i], _localUser, own: true);
            else
                _rows[i].Show(entries[i], _playerManager.Get(entries[i].UserId), own: false);
        }
    }
}
