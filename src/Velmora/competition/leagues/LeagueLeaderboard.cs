/*
 * Shows the ranking of a league group and inserts a promotion and a relegation line between its
 * rows. KickLeaderboard stores which group is wanted and opens the list; Load and LoadOwn pass
 * that code on to the leagues. OnRows then works out from the page's first entry where the lines
 * belong, as a page may start far down the board.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The leaderboard of a league's group, with lines that mark promotion and demotion.</summary>
public sealed class LeagueLeaderboard : BoardList<_LeaderboardEntry_LeaguePoints, LeagueRankWidget>
{
    private const float LineHeight = 108;

    [Inject]
    private readonly Leagues _leagues = null!;

    private string? _leaderboardShortCode;
    private Node _promotionZone = null!,
        _relegationZone = null!;

    /// <param name="leaderboardShortcode">Null for the player's own group.</param>
    public void KickLeaderboard(string? leaderboardShortcode)
    {
        // Stored before Open, because the requests read the code from this field and would
        // otherwise ask for the former group.
        _leaderboardShortCode = leaderboardShortcode;
        Open(leaderboardShortcode ?? "");
    }

    protected override Task<BoardPage<_LeaderboardEntry_LeaguePoints>?> Load(int count, int offset) =>
        _leagues.SendLeaderboardRequest(_leaderboardShortCode, count, offset);

    protected override Task<IReadOnlyList<_LeaderboardEntry_LeaguePoints>?> LoadOwn() => _leagues.RetrieveMyBoard(_leaderboardShortCode);

    protected override void OnRows(BoardPage<_LeaderboardEntry_LeaguePoints> page)
    {
        // The two line nodes are reused for all pages, so they are hidden until this page proves
        // to contain their position.
        _promotionZone.On = _relegationZone.On = false;
        // An empty page or an unknown division leaves the board without lines.
        if (page is not { Total: >= 0, Entries: [var first, ..] } || _leagues.getLeagueDivisionInfo(first.Division) is not { } division)
            return;
        var (promote, demote) = division.Lines((int)page.Total);
        // Number of places before this page. If the first rank is 21, then 20 lie above, and a
        // promotion line after place 25 goes below the fifth row. A missing rank counts as 1.
        var above = (int)(first.Rank ?? 1) - 1;
        var rises = PutLine(_promotionZone, promote - above, page.Entries.Count, 0);
        // With the limit at or past the total nobody stands below the line, so it is left out. A
        // promotion line already takes up one slot in the layout, which moves this one down by 1.
        if (demote < page.Total)
            PutLine(_relegationZone, demote - above, page.Entries.Count, rises ? 1 : 0);
        Layout.ForceLayoutCalculations();
    }

    /// <summary>Adds a line after this number of rows. Returns false when the position is not among the loaded rows.</summary>
    private bool PutLine(Node line, int after, int rows, int linesAbove)
    {
        // A line may follow the last loaded row but can't stand before the first.
        if (after < 1 || after > rows)
            return false;
        line.On = true;
        // With promotion after 5 rows and relegation after 20, the lines get the child indexes 5
        // and 21.
        Layout.AddChild(new() { minHeight = LineHeight, Transform = line }, after + linesAbove);
        return true;
    }

    /// <param name="covered">Height of the lower part that the page's footer covers.</param>
    public static LeagueLeaderboard On(Node place, float covered = 0)
    {
        var list = Put<LeagueLeaderboard>(
            place,
            LeagueRankWidget.Height,
            "Nobody is here yet",
            "Play a round to get on the board.",
            covered
        );
        list._promotionZone = Line("Promotion", MaterialIconKind.ArrowUpBold, Look.Mint);
        list._relegationZone = Line("Relegation", MaterialIconKind.ArrowDownBold, Look.Coral);
        return list;

        Node Line(string text, MaterialIconKind sign, Rgba tone)
        {
            // Created once and hidden under the layout's node; PutLine later gives it a slot among
            // the rows.
            var line = new Node(text, list.Layout.Node) { On = false };
            line.Box.Size = new(Look.Width, LineHeight);
            line.Put("Wire", Look.Margin, 46, Look.Content, 4).AddBox(new BoxStyle { Fill = tone, Corner = 2 });
            var tag = line.Put("Tag", 255, 22, 240, 52);
            tag.AddBox(new BoxStyle { Fill = tone, Corner = 26 });
            tag.Sign(sign, Look.Ink, 20, 10, 32);
            tag.Text(text, TextStyle.Name, 60, 0, 170, 52).Tone(Look.Ink).OneLine();
            return line;
        }
    }
}
