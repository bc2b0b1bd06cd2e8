namespace Velmora;

/// <summary>The games of one week of a duel, newest first. The game that is still to be picked is on top.</summary>
public sealed class MatchRecordList : InfiniteList<PingPongGame, MatchRecordWidget>
{
    public const float RowStep = MatchRecordWidget.Height + Gap;
    public const float CountTime = 1.2f;
    private const float LoadMoreCooldown = 2,
        Gap = 14;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    // Games that were shown before and do not fade in again when the list is refilled.
    private readonly HashSet<string> _seenGames = [];

    // Games whose scores have already counted up.
    private readonly HashSet<string> _revealedGames = [];
    private ListFoot _foot = null!;
    private float _scrolledTo;
    private double _nextBottomOfListTime = double.PositiveInfinity;

    /// <summary>Set these before <see cref="Init"/>.</summary>
    public PingPongRelationship? PingPongRelationship { get; set; }
    public string? TargetWeek { get; set; }

    /// <summary>A result is shown or follows, so no row for the next game appears above it.</summary>
    public bool HasResult { get; set; }

    /// <summary>A turn was just played, so its score counts up.</summary>
    public bool HasScoreToAnimate { get; set; }

    /// <summary>The scores of the newest game have just started to count up.</summary>
    public bool ScoresCountUp { get; private set; }

    /// <summary>Fires when the last row becomes visible, at most every two seconds, or when the player taps retry.</summary>
    public event Action? BottomReached;

    public override void Init(
        IEnumerable<PingPongGame> dataSet,
        Action<PingPongGame>? onItemClicked = null,
        Action<List<PingPongGame>>? onSelectionChanged = null
    )
    {
        var duel = PingPongRelationship!;
        var week = duel.GetWeeklyRecordById(TargetWeek);
        var isRunning = week != null && week == duel.ActiveWeeklyRecord;
        var games = Arrange([.. dataSet], duel, isRunning);

        var number = week == null ? games.Count : week.playerOneWinCount + week.playerTwoWinCount;
        if (isRunning && !HasResult)
            number++;
        foreach (var game in games)
        {
            game.MatchNumber = number--;
            game.Opponent = duel.Opponent;
            game.IsActiveGame = isRunning && game == games[0];
            game.HasLocalScoreToAnimate = game is { IsActiveGame: true, PlayerScore: not null } && HasScoreToAnimate;
            game.HasOpponentScoreToAnimate =
                game is { IsActiveGame: true, PlayerScore: not null, OpponentScore: not null }
                && !duel.HasWeeklySummary
                && _revealedGames.Add(game.GameId);
        }
        ScoresCountUp = games is [{ HasLocalScoreToAnimate: true } or { HasOpponentScoreToAnimate: true }, ..];
        base.Init(games, onItemClicked, onSelectionChanged);
        ShowFoot(more: false);
        _seenGames.UnionWith(games.Select(game => game.GameId));
        _nextBottomOfListTime = App.Clock.Time + LoadMoreCooldown;
    }

    private List<PingPongGame> Arrange(List<PingPongGame> games, PingPongRelationship duel, bool isRunning)
    {
        if (!isRunning)
            return games;
        if (HasResult)
        {
            games.RemoveAll(game => game is { IsComplete: false, PlayerSurrendered: false, OpponentSurrendered: false });
            return games;
        }
        if (duel.CurrentState is PingPongRelationship.State.PlayerChoice or PingPongRelationship.State.OpponentChoice)
            games.Insert(0, NextGame(duel));
        return games;
    }

    /// <summary>A placeholder for the game that is still to be picked.</summary>
    private PingPongGame NextGame(PingPongRelationship duel)
    {
        var game = new PingPongGame("", _localUser.velmoraID);
        game.Update(
            new()
            {
                playerSelected =
                    duel.CurrentState == PingPongRelationship.State.PlayerChoice ? _localUser.velmoraID : duel.Opponent?.velmoraID,
                lastUpdateTime = App.Clock.UtcNow.ToUnixTimeMilliseconds(),
            }
        );
        return game;
    }

    protected override void InitLayoutElement(PingPongGame data, InfiniteLayoutElement layoutElement) =>
        (layoutElement.minHeight, layoutElement.preferredWidth) = (MatchRecordWidget.Height, MatchRecordWidget.Width);

    protected override void InitListItem(MatchRecordWidget listItem, PingPongGame data)
    {
        base.InitListItem(listItem, data);
        listItem.ToggleVisibility(show: true, animated: !_seenGames.Contains(data.GameId));
    }

    protected override void OnShow()
    {
        base.OnShow();
        ScrollRect!.Moved += CheckBottom;
    }

    protected override void OnHide()
    {
        ScrollRect!.Moved -= CheckBottom;
        Clear();
    }

    /// <summary>Removes all rows.</summary>
    public void Clear()
    {
        ClearListData();
        ShowFoot(more: false);
        // The next games are shown from the newest on.
        ScrollRect!.StopGlide();
        ScrollRect.Offset = default;
        _scrolledTo = 0;
        _seenGames.Clear();
        _nextBottomOfListTime = double.PositiveInfinity;
    }

    /// <summary>Appends older games of the week.</summary>
    public void AddOlder(IReadOnlyList<PingPongGame> games)
    {
        var number = Data is [.., var last] ? last.MatchNumber : null;
        foreach (var game in games)
        {
            game.MatchNumber = --number;
            game.Opponent = PingPongRelationship!.Opponent;
            game.IsActiveGame = game.HasLocalScoreToAnimate = game.HasOpponentScoreToAnimate = false;
        }
        AddItems(games);
    }

    /// <summary>Shows below the last row that older games are loading or have failed to load.</summary>
    public void ShowFoot(bool more, bool failed = false) => _foot.Show(ScrollRect, more, failed);

    private void CheckBottom(System.Numerics.Vector2 position)
    {
        var (before, now) = (_scrolledTo, ScrollRect!.Offset.Y);
        _scrolledTo = now;
        if (now <= before || App.Clock.Time < _nextBottomOfListTime)
            return;
        if (Data is not { Count: >= 2 } games || GetListItemForData(games[^2]) == null)
            return;
        _nextBottomOfListTime = App.Clock.Time + LoadMoreCooldown;
        BottomReached?.Invoke();
    }

    public static MatchRecordList On(Node node)
    {
        // Room to scroll the last row above the button.
        node.AddScrollingColumn(Gap, new(32, 32, 8, 180));
        var list = node.Add<MatchRecordList>();
        list._foot = ListFoot.On(node, () => list.BottomReached?.Invoke());
        return list;
    }
}
