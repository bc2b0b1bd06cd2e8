using System.Globalization;

namespace Velmora;

/// <summary>The game's picture on its own colours, as big as the page is wide.</summary>
public sealed class GameHero : Component, IMinigameContextual
{
    private GradientEffect _ground = null!;
    private SpritePicture _picture = null!;

    public static GameHero On(Node node)
    {
        var hero = node.Add<GameHero>();
        node.Dress(Styles.Ground(Pair.Dusk)).Hits = false;
        hero._ground = node.Add<GradientEffect>();
        node.Fill("Rays").Add<TentRays>().Strength = 0.1f;
        var frame = node.Put("Picture", 105, 64, 540, 540);
        frame.Add<Mask>().Corner = 60;
        hero._picture = frame.Fill("Art").Add<SpritePicture>();
        hero._picture.Hits = false;
        return hero;
    }

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        var tone = gameDetails.background;
        _ground.Gradient = new Gradient(tone, Shapes.Shade(tone, 0.55f));
        _picture.Key = $"tutorials/{gameDetails.assetId}-1";
    }
}

/// <summary>Title, maker, how often it was played, and what it is about.</summary>
public sealed class GameFacts : Component, IMinigameContextual
{
    [Inject] private readonly MiniGameManager _miniGameManager = null!;
    [Inject] private readonly PlayerManager _playerManager = null!;
    [Inject] private readonly ILocalUser _localUser = null!;

    private Label _title = null!, _maker = null!, _plays = null!, _description = null!, _best = null!;

    public static GameFacts On(Node node)
    {
        var facts = node.Add<GameFacts>();
        var width = node.Box.Size.X;
        facts._title = node.Text("", TextStyle.Title, 0, 0, width, 70).Shrink(36).OneLine();
        facts._maker = node.Text("", TextStyle.Strong, 0, 76, 330, 40).OneLine();
        facts._plays = node.Text("", TextStyle.Body, width - 340, 76, 340, 40, Align.End).Tone(Look.Mist);
        facts._description = node.Text("", TextStyle.Body, 0, 122, width, 72).FromTop();
        facts._description.MaxLines = 2;
        facts._description.Ellipsis = true;
        facts._best = node.Text("", TextStyle.Name, 0, 200, width, 36).Tone(Look.Gold);
        return facts;
    }

    public async void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        _title.Text = gameDetails.title ?? "";
        _maker.Text = gameDetails.IsPlayerGame ? $"by {_playerManager.Get(gameDetails.creatorId)?.name ?? "a player"}" : "by @zingoriginals";
        _description.Text = gameDetails.description ?? "";
        var best = _localUser.GetPlayerMinigameInfo(gameDetails.key)?.bestScore ?? 0;
        _best.Text = best > 0 ? $"Your best: {VelmoraPrefs.FormatScoreForDisplay(best)}" : "No best score yet";
        _plays.Text = "";
        var key = gameDetails.key;
        if (await _miniGameManager.GetMinigameDynamicDetails(key) is { playCount: > 0 } counters && _title.Text == gameDetails.title)
            _plays.Text = $"{Short(counters.playCount)} {(counters.playCount == 1 ? "play" : "plays")}";
    }

    /// <summary>48213 is 48.2K.</summary>
    private static string Short(long count) => count switch
    {
        >= 1_000_000 => (count / 1_000_000.0).ToString("0.#", CultureInfo.InvariantCulture) + "M",
        >= 1000 => (count / 1000.0).ToString("0.#", CultureInfo.InvariantCulture) + "K",
        _ => count.ToString(CultureInfo.InvariantCulture),
    };
}

/// <summary>The best players of this week.</summary>
public sealed class TopScores : Component, IMinigameContextual
{
    private const int Rows = 4;
    private static readonly Rgba[] Medals = [Look.Gold, "#CFD6F5", "#F0A56B", Look.Row];

    [Inject] private readonly MiniGameManager _miniGameManager = null!;
    [Inject] private readonly PlayerManager _playerManager = null!;
    [Inject] private readonly ILocalUser _localUser = null!;

    private readonly List<Node> _rows = [];
    private Node _empty = null!;
    private Latest _latest = null!;

    public static TopScores On(Node node)
    {
        var scores = node.Add<TopScores>();
        scores._latest = new Latest(scores);
        node.Text("Top scores", TextStyle.Head, 0, 0, 400, 50);
        scores._empty = node.Put("Empty", 0, 70, node.Box.Size.X, 360);
        scores._empty.Sprite("icons/trophy", node.Box.Size.X / 2 - 80, 30, 160, 160);
        scores._empty.Text("Nobody has played this week. Be the first!", TextStyle.Body, 0, 210, node.Box.Size.X, 50, Align.Middle).Tone(Look.Mist);
        return scores;
    }

    public async void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        var token = _latest.Begin();
        var entries = await _miniGameManager.GetMinigameLeaderboard(gameDetails.key, Rows, false);
        if (token.Stale) return;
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
        var row = Node.AddRow("Row", 0, 66 + index * 92, width, own: own);
        var rank = row.Put("Rank", 16, 21, 38, 38);
        rank.Dress(new BoxStyle { Fill = Medals[index], Corner = 12 });
        rank.Fill("Number").Write((index + 1).ToString(CultureInfo.InvariantCulture), TextStyle.SmallButton, Align.Middle)
            .Tone(index < 3 ? Look.Ink : Look.Cream);
        Avatar.On(row.Put("Face", 70, 12, 56, 56), player?.portrait ?? "avatars/default-player");
        row.Text(own ? "You" : player?.shortenedName ?? entry.UserName ?? "", TextStyle.Name, 142, 0, 300, 80).OneLine();
        row.Text(VelmoraPrefs.FormatScoreForDisplay(entry.score ?? 0), TextStyle.Number, width - 220, 0, 200, 80, Align.End);
        return row;
    }
}
