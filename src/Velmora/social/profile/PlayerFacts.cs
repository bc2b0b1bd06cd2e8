/*
 * Fills a row of number cells and, below it, a pie chart of rounds per category or a notice that
 * nothing was played. On builds the parts once, and ApplyContext works out all of them again for
 * each player it gets. Cells that do not apply are switched off before the rest are spread over
 * the row. The running duels come from PingPongManager, the other numbers from the player.
 */
namespace Velmora;

/// <summary>Number of games, duels and tournaments of a player, and the most played games.</summary>
public sealed class PlayerFacts : Component, IPlayerContextual
{
    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    private Label _totalVsMatchesLabel = null!,
        _totalGamesPlayedLabel = null!,
        _totalTournamentsLabel = null!,
        _ongoingMatchesLabel = null!;
    private Node[] _cells = [];
    private PieChartWidget _gamesByCategoryChart = null!;
    private Node _noGames = null!;
    private RaisedButton _playButton = null!;

    public void ApplyContext(IPlayer player)
    {
        // Lists of players come without these numbers, so show them when the full profile has loaded.
        var rounds = player.basicMinigameStats.allTime.roundCount;
        // A count of 0 may only mean that it is not loaded. A listed player with 0 rounds and no
        // top games shows "–", and shows "0" once top games are there. The local player's 0 is
        // taken as real.
        var known = rounds > 0 || player.isLocalPlayer || player.detailedMinigameStats.topGames.allTime != null;
        _totalVsMatchesLabel.Text = known ? $"{player.basicMinigameStats.allTime.pvpTotal:N0}" : "–";
        _totalGamesPlayedLabel.Text = known ? $"{rounds:N0}" : "–";
        _totalTournamentsLabel.Text = $"{player.tournaments?.allTime:N0}";
        // The parent of the number's node is the cell, so number and caption vanish together.
        // Missing tournaments and a count of 0 both hide it.
        _totalTournamentsLabel.Node.Parent!.On = player.tournaments is { allTime: > 0 };
        _ongoingMatchesLabel.Text = $"{_pingPongManager.ActiveRelationships.Count()}";
        _ongoingMatchesLabel.Node.Parent!.On = player.isLocalPlayer;
        // Must follow the switches above, because Spread counts only visible cells. Four cells get
        // (686 - 36) / 4 = 162.5 each, two get (686 - 12) / 2 = 337.
        _cells.Spread(686, 12);

        var categories = player.detailedMinigameStats.categories;
        // Goes through allCategories rather than the player's dictionary, so the slices keep that
        // order. Categories without an entry or without rounds get no slice.
        PieChartWidget.PieChartDataItem[] played =
        [
            .. MiniGameCategory
                .allCategories.Where(category => categories.TryGetValue(category, out var there) && there.allTime.roundCount > 0)
                .Select(category => new PieChartWidget.PieChartDataItem(
                    category,
                    MiniGameCategory.CatgColor(category),
                    categories[category].allTime.roundCount
                )),
        ];
        _gamesByCategoryChart.Init(played);
        // Needs a known 0 and an empty chart, so a profile that is still loading does not claim
        // that nothing was played.
        _noGames.On = known && rounds == 0 && played.Length == 0;
        _playButton.Node.On = player.isLocalPlayer;
    }

    /// <param name="node">A node of 686 by 536 pixels.</param>
    public static void On(Node node)
    {
        var facts = node.Add<PlayerFacts>();
        facts._totalVsMatchesLabel = Cell("Duels");
        facts._totalGamesPlayedLabel = Cell("Games played");
        facts._totalTournamentsLabel = Cell("Tournaments");
        facts._ongoingMatchesLabel = Cell("Running duels");
        // Taken before the chart is added, so it holds just the cells. The node must have no other
        // children when On is called.
        facts._cells = [.. node.Children];
        var chart = node.AddRow("Chart", 0, 116, 686, 420);
        facts._gamesByCategoryChart = chart.Put("Ring", 206, 73, 274, 274).Add<PieChartWidget>();
        facts._noGames = chart.Put("NoGames", 43, 30, 600, 360);
        facts._playButton = facts._noGames.AddEmpty(
            "critters/fox",
            "No games played yet",
            "What you play most shows up here.",
            "Play",
            ButtonKind.Secondary,
            380
        )!;
        facts._playButton.Leads(InjectedNavigationButton.ActionType.SetRoot, typeof(PvpGameSelectorPanel));

        Label Cell(string what)
        {
            var cell = node.AddRow(what, 0, 0, 220, 104);
            var number = Line(cell, 14, 50).Write("", TextStyle.BigNumber.At(46), Align.Middle);
            Line(cell, 64, 30).Write(what, TextStyle.Label, Align.Middle).Tone(Look.Mist).Shrink(20).OneLine();
            return number;
        }

        static Node Line(Node cell, float y, float height)
        {
            // Turns a top offset and a height into insets for a cell 104 high. The number with y
            // 14 and height 50 gets 104 - 14 - 50 = 40 below and 14 above.
            var line = cell.Fill("Line");
            (line.Box.InsetMin, line.Box.InsetMax) = (new(4, 104 - y - height), new(-4, -y));
            return line;
        }
    }
}
