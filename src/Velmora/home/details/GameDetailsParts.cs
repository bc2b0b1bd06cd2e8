/*
 * Shows the player's own best score and up to four leaderboard rows for a game. On builds the
 * fixed parts, and ApplyContext then fills them each time a game is set. Rows are not reused: each
 * answer destroys the old ones and AddRow builds new ones. Introduce completes a row later, once
 * the player's profile has been refreshed.
 */
using System.Globalization;

namespace Velmora;

/// <summary>The best players of this week.</summary>
public sealed class TopScores : Component, IMinigameContextual
{
    private const int Rows = 4;
    /// <summary>
    /// One colour for each rank, indexed by row, so it needs at least as many entries as Rows.
    /// </summary>
    private static readonly Rgba[] Medals = [Look.Gold, "#CFD6F5", "#F0A56B", Look.Row];

    [Inject] private readonly MiniGameManager _miniGameManager = null!;
    [Inject] private readonly PlayerManager _playerManager = null!;
    [Inject] private readonly ILocalUser _localUser = null!;

    private readonly List<Node> _rows = [];
    private Node _empty = null!;
    private Label _best = null!;
    /// <summary>
    /// Set by On, because it needs the component. ApplyContext cannot run before that.
    /// </summary>
    private Latest _latest = null!;

    public static TopScores On(Node node)
    {
        var scores = node.Add<TopScores>();
        scores._latest = new Latest(scores);
        var width = node.Box.Size.X;
        node.Text("Top scores", TextStyle.Head, 0, 0, 400, 50);
        scores._best = node.Text("", TextStyle.Name, width - 400, 4, 400, 46, Align.End).Tone(Look.Gold);
        scores._empty = node.Put("Empty", (width - 600) / 2, 86, 600, 360);
        scores._empty.AddEmpty("icons/trophy", "The board is empty", "Nobody has played this week. Be the first!");
        return scores;
    }

    public async void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        // No record and a best score of 0 look the same: the label stays empty.
        var best = _localUser.GetPlayerMinigameInfo(gameDetails.key)?.bestScore ?? 0;
        _best.Text = best > 0 ? $"Your best: {VelmoraPrefs.FormatScoreForDisplay(best)}" : "";
        var token = _latest.Begin();
        var entries = await _miniGameManager.GetMinigameLeaderboard(gameDetails.key, Rows, false);
        if (token.Stale) return;
        // The old rows go only now, after the answer, so the board does not stand empty during a
        // reload.
        foreach (var row in _rows) row.Destroy();
        _rows.Clear();
        _empty.On = entries.Count == 0;
        for (var i = 0; i < Math.Min(Rows, entries.Count); i++) _rows.Add(AddRow(i, entries[i]));
    }

    private Node AddRow(int index, MinigameLeaderboardData entry)
    {
        var own = entry.UserId == _localUser.velmoraID;
        IPlayer? player = own ? _localUser : _playerManager.Get(entry.UserId);
        var width = Node.Box.Size.X;
        // Rows are 92 apart below the heading, so the four start at 66, 158, 250 and 342.
        var row = Node.AddRow("Row", 0, 66 + index * 92, width, own: own);
        var rank = row.Put("Rank", 16, 21, 38, 38);
        rank.Dress(new BoxStyle { Fill = Medals[index], Corner = 12 });
        rank.Fill("Number").Write((index + 1).ToString(CultureInfo.InvariantCulture), TextStyle.SmallButton, Align.Middle)
            .Tone(index < 3 ? Look.Ink : Look.Cream);
        var face = Avatar.On(row.Put("Face", 70, 12, 56, 56), player?.portrait ?? "avatars/default-player");
        var name = row.Text(own ? "You" : entry.UserName ?? "", TextStyle.Name, 142, 0, 300, 80).OneLine();
        if (!own && player != null) Introduce(player, face, name);
        row.Text(VelmoraPrefs.FormatScoreForDisplay(entry.score ?? 0), TextStyle.Number, width - 220, 0, 200, 80, Align.End);
        return row;
    }

    // The board only knows ids and names.
    private static async void Introduce(IPlayer player, Avatar face, Label name)
    {
        await player.RefreshPlayer(false);
        // The row may have been destroyed by a newer answer during the await.
        if (!face.Exists()) return;
        face.Show(player);
        name.Text = player.shortenedName;
    }
}
