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
