using System.Globalization;

namespace Velmora;

/// <summary>The best players of this week.</summary>
public sealed class TopScores : Component, IMinigameContextual
{
    private const int Rows = 4;
    private const float RowApart = 92;

    [Inject] private readonly MiniGameManager _miniGameManager = null!;
    [Inject] private readonly PlayerManager _playerManager = null!;
    [Inject] private readonly ILocalUser _localUser = null!;

    private readonly TopScoreRow[] _rows = new TopScoreRow[Rows];
    private Node _empty = null!, _loading = null!;
    private Label _best = null!;
    private Latest _latest = null!;
    private string _key = "";

    public static TopScores On(Node node)
    {
        var scores = node.Add<TopScores>();
        scores._latest = new Latest(scores);
        var width = node.Box.Size.X;
        node.Text("Top scores", TextStyle.Head, 0, 0, 400, 50);
        scores._best = node.Text("", TextStyle.Name, width - 400, 4, 400, 46, Align.End).Tone(Look.Gold);
        for (var i = 0; i < Rows; i++) scores._rows[i] = TopScoreRow.On(node.Put("Row", 0, 66 + i * RowApart, width, 80), i);
        scores._empty = node.Put("Empty", (width - 600) / 2, 86, 600, 360);
        scores._empty.AddEmpty("icons/trophy", "The board is empty", "Play a round and take the first place.");
        scores._loading = node.Put("Loading", 0, 200, width, 60);
        scores._loading.AddLoading();
        return scores;
    }

    public async void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        var best = _localUser.GetPlayerMinigameInfo(gameDetails.key)?.bestScore ?? 0;
        _best.Text = best > 0 ? $"Your best: {VelmoraPrefs.FormatScoreForDisplay(best)}" : "";
        // The same game's board stays until the new one is there.
        if (_key != gameDetails.key) Show(_loading);
        _key = gameDetails.key;
        var token = _latest.Begin();
        var entries = await _miniGameManager.GetMinigameLeaderboard(gameDetails.key, Rows, false);
        if (token.Stale) return;
        Show(entries.Count == 0 ? _empty : null);
        for (var i = 0; i < Rows; i++)
        {
            if (i >= entries.Count) _rows[i].ShowFree();
            else if (entries[i].UserId == _localUser.velmoraID) _rows[i].Show(entries[i], _localUser, own: true);
            else _rows[i].Show(entries[i], _playerManager.Get(entries[i].UserId), own: false);
        }
    }

    /// <summary>The notice in place of the rows, or the rows.</summary>
    private void Show(Node? notice)
    {
        _empty.On = notice == _empty;
        _loading.On = notice == _loading;
        foreach (var row in _rows) row.Node.On = notice == null;
    }
}

/// <summary>A place on a board: rank, face, name and points; or free for the next one.</summary>
public sealed class TopScoreRow : Component
{
    private static readonly Rgba[] Medals = [Look.Gold, "#CFD6F5", "#F0A56B", Look.Row];
    private static readonly BoxStyle Free = Styles.Row with { Fill = Look.Row.WithAlpha(0.4f) };

    private Box _ground = null!;
    private Avatar _face = null!;
    private Label _name = null!, _points = null!;
    private IPlayer? _player;

    public static TopScoreRow On(Node node, int index)
    {
        var row = node.Add<TopScoreRow>();
        var width = node.Box.Size.X;
        row._ground = node.Dress(Styles.Row);
        var rank = node.Put("Rank", 16, 21, 38, 38);
        rank.Dress(new BoxStyle { Fill = Medals[index], Corner = 12 });
        rank.Fill("Number").Write((index + 1).ToString(CultureInfo.InvariantCulture), TextStyle.SmallButton, Align.Middle).Tone(index < 3 ? Look.Ink : Look.Cream);
        row._face = Avatar.On(node.Put("Face", 70, 12, 56, 56), "avatars/default-player");
        row._name = node.Text("", TextStyle.Name, 142, 0, 300, 80).OneLine();
        row._points = node.Text("", TextStyle.Number, width - 220, 0, 200, 80, Align.End);
        return row;
    }

    public async void Show(MinigameLeaderboardData entry, IPlayer? player, bool own)
    {
        _player = player;
        _ground.Style = own ? Styles.OwnRow : Styles.Row;
        _face.Node.On = true;
        _name.Color = Look.Cream;
        _name.Text = own ? "You" : entry.UserName ?? "";
        _points.Text = VelmoraPrefs.FormatScoreForDisplay(entry.score ?? 0);
        if (player == null) return;
        _face.Show(player);
        if (own) return;
        // The board only knows ids and names.
        await player.RefreshPlayer(false);
        if (_player != player || !this.Exists()) return;
        _face.Show(player);
        _name.Text = player.shortenedName;
    }

    public void ShowFree()
    {
        _player = null;
        _ground.Style = Free;
        _face.Node.On = false;
        _name.Color = Look.Mist;
        _name.Text = "Still free";
        _points.Text = "";
    }
}
