using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>
/// The sheet on a duel's page with the games of the week. It is as high as they need. The player can move it down, and the page does so
/// to show a result.
/// </summary>
public sealed class DuelWeekSheet : Component
{
    /// <summary>Distance from the top of the page to the sheet when it is down.</summary>
    public const float Low = 1110;
    private const float High = 660,
        HelperFrom = 960;
    private const float Head = 100,
        ButtonRoom = Look.Height - Kit.MainTop + Kit.FooterRoom,
        HelperWidth = 260,
        HelperHeight = 325,
        SlideTime = 0.35f;
    private const int PageSize = 8,
        LostWeekRows = 4;
    private const double ShortestFirstBulbs = 0.5,
        ShortestPageBulbs = 1,
        Patience = 4;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    private Label _weekTitle = null!;
    private RaisedButton _expandOrRetractButton = null!;
    private MatchRecordList _matchRecordList = null!;
    private FromServer _lostWeek = null!;
    private Node _loadingGroupRecordList = null!,
        _helper = null!;

    private PingPongRelationship? _duel;
    private string? _weekId;
    private List<PingPongGame> _games = [];
    private bool _loadingPage,
        _lowered;

    /// <summary>The page is playing its animations, so the sheet does not react to the player.</summary>
    public Func<bool> IsBusy { get; set; } = () => false;

    /// <summary>Whether the page is about to show a result of this duel.</summary>
    public Func<PingPongRelationship, bool> HasResult { get; set; } = _ => false;

    /// <summary>Fires each time the list is filled, with its newest game, or null for an empty one.</summary>
    public event Action<PingPongGame?>? Filled;

    /// <summary>Completes when the scores of the newest game have counted up.</summary>
    public Task Counted { get; private set; } = Task.CompletedTask;

    /// <summary>The row of the newest game, where rewards start to fly; the list itself while it is empty.</summary>
    public Node Newest => _matchRecordList.ListItems is [var row, ..] ? row.Node : _matchRecordList.Node;

    // ---- the games

    /// <summary>Shows the week's games. While their list loads slowly, the cached ones are shown.</summary>
    /// <param name="turnPlayed">The player has just played a turn, so its score counts up.</param>
    public async Task Show(PingPongRelationship duel, bool turnPlayed, Latest.Token pass)
    {
        (_duel, _weekId) = (duel, duel.ActiveWeeklyRecord?.weekId);
        (_matchRecordList.PingPongRelationship, _matchRecordList.TargetWeek) = (duel, _weekId);
        _matchRecordList.HasScoreToAnimate = turnPlayed;
        _weekTitle.Text = duel.HasWeeklySummary ? "Last week" : "This week";
        _lostWeek.Node.On = false;
        var known = _weekId == null || _pingPongManager.HasInitialDataLoadedForWeek(_weekId, PageSize);
        var answer = Load(from: 0);
        if (!known)
        {
            await WaitFor(answer, _games.Count == 0 ? ShortestFirstBulbs : 0, pass);
            if (pass.Stale)
                return;
        }
        // Down for a result and up after it. In between the player can move the sheet, and a late answer leaves it there.
        if (_matchRecordList.HasResult != HasResult(duel))
            _matchRecordList.HasResult = _lowered = !_matchRecordList.HasResult;
        if (!answer.IsCompleted)
        {
            Fill([.. new[] { duel.ActivePingPongGame, duel.PendingRewardsGame }.OfType<PingPongGame>()]);
            _ = FillLater(answer, pass);
            return;
        }
        var (success, games) = answer.Result;
        Fill(games);
        if (!success && games.Count == 0)
            OfferAgain(answer, pass);
    }

    private async Task FillLater(Task<(bool, List<PingPongGame>)> answer, Latest.Token pass)
    {
        var (success, games) = await answer;
        if (pass.Stale)
            return;
        if (games.Count > 0)
            Fill(games);
        else if (!success && _games.Count == 0)
            OfferAgain(answer, pass);
    }

    /// <summary>Shows an error with a button to retry. An empty list would look as if no game had been played.</summary>
    private void OfferAgain(Task<(bool, List<PingPongGame>)>? failed, Latest.Token pass)
    {
        _matchRecordList.Clear();
        _lostWeek.Node.On = true;
        Move();
        _lostWeek.Ask(
            async () =>
            {
                var (success, games) = await (failed ?? Load(from: 0));
                failed = null;
                return success ? games : null;
            },
            games =>
            {
                _lostWeek.Node.On = false;
                if (!pass.Stale)
                    Fill(games);
            },
            pass
        );
    }

    private void Fill(List<PingPongGame> games)
    {
        _games = games;
        _matchRecordList.Init(games);
        Counted = _matchRecordList.ScoresCountUp ? Pause(MatchRecordList.CountTime) : Task.CompletedTask;
        if (_matchRecordList.ScoresCountUp)
            _soundManager.PlayOneShot("progressScore");
        Filled?.Invoke(games.FirstOrDefault());
        Move();
    }

    private async void LoadNextPage()
    {
        if (
            IsBusy()
            || _loadingPage
            || _weekId is not { } week
            || !_pingPongManager.RelationshipExists(_duel!.RelationshipId)
            || _pingPongManager.IsAllDataLoadedForWeek(week)
        )
        {
            return;
        }
        _loadingPage = true;
        _matchRecordList.ShowFoot(more: true);
        var shortest = Pause(ShortestPageBulbs);
        var (success, games) = await Load(from: _games.Count);
        await shortest;
        _loadingPage = false;
        if (!ActiveAndEnabled || IsBusy() || week != _weekId)
            return;
        _matchRecordList.ShowFoot(more: !success, failed: !success);
        _games = games;
        var shown = _matchRecordList.Data!;
        _matchRecordList.AddOlder(games.Where(game => !shown.Contains(game)).ToList());
    }

    private Task<(bool success, List<PingPongGame> games)> Load(int from) =>
        _weekId == null
            ? Task.FromResult((true, new List<PingPongGame>()))
            : _pingPongManager.ListRelationshipGames(new(_duel!.RelationshipId, _weekId, PageSize, from));

    /// <summary>Removes the games. Otherwise they would stay while those of another duel or week are loading.</summary>
    public void Clear()
    {
        _matchRecordList.HasResult = _lowered = _loadingGroupRecordList.On = false;
        _games = [];
        _matchRecordList.Clear();
    }

    /// <summary>Waits a few seconds for an answer of the server and shows loading bulbs meanwhile.</summary>
    /// <param name="shortest">Minimum time of the bulbs in seconds, because a short flash looks like an error; 0 for no bulbs.</param>
    public async Task WaitFor(Task answer, double shortest, Latest.Token pass)
    {
        _loadingGroupRecordList.On = shortest > 0;
        var shown = Pause(shortest);
        await Task.WhenAny(answer, Pause(Patience));
        await shown;
        // The bulbs may already belong to another duel.
        if (!pass.Stale)
            _loadingGroupRecordList.On = false;
    }

    private static Task Pause(double seconds) => Task.Delay(TimeSpan.FromSeconds(seconds), App.Timers);

    // ---- its height

    /// <summary>Moves the sheet down to uncover a result.</summary>
    public void Lower()
    {
        _matchRecordList.HasResult = _lowered = true;
        Move();
    }

    private void OnClick_ExpandOrRetract()
    {
        if (IsBusy())
            return;
        _lowered = !_lowered;
        Move();
    }

    /// <summary>Makes the sheet as high as its games need, or moves it down. The panda fills the room above it, unless a result is there.</summary>
    private void Move()
    {
        var rows = _lostWeek.Node.On ? LostWeekRows : _matchRecordList.Data?.Count ?? 0;
        var open = Math.Clamp(Look.Height - Head - ButtonRoom - rows * MatchRecordList.RowStep, High, Low);
        _expandOrRetractButton.Node.On = open < Low;
        var top = _lowered ? Low : open;
        var helps = top >= HelperFrom && !_matchRecordList.HasResult;
        if (helps && !_helper.On)
            RiseHelper();
        _helper.On = helps;
        _helper.At(245, top - 318, HelperWidth, HelperHeight);
        _expandOrRetractButton.Sign!.Kind = _lowered ? MaterialIconKind.ChevronUp : MaterialIconKind.ChevronDown;
        if (_lowered)
            _matchRecordList.ScrollRect!.Position = new(0, 1);
        var goal = Node.Box.Place with { Y = -top };
        Tweens.Kill(Node);
        Node.PlaceTo(goal, SlideTime).Ease(Ease.InOutSine);
    }

    /// <summary>Lets the panda rise from behind the sheet after the result has faded.</summary>
    private void RiseHelper()
    {
        var panda = _helper.Children[0];
        Tweens.Kill(panda);
        var place = new Vector2(HelperWidth / 2, -HelperHeight / 2);
        panda.PlaceTo(place, SlideTime).From(place with { Y = place.Y - HelperHeight }).Delay(SlideTime).Ease(Ease.OutSine);
    }

    public static DuelWeekSheet On(Node page)
    {
        // Behind the sheet.
        var helper = page.Put("Helper", 0, 0, HelperWidth, HelperHeight);
        helper.Sprite("helpers/red-panda-greeting", 0, 0, HelperWidth, HelperHeight);
        helper.On = false;

        var node = new Node("Week", page);
        node.Box.Pin(0, 1);
        node.Box.Size = new(Look.Width, Look.Height - High + 40);
        node.Box.Place = new(0, -Low);
        node.AddBox(Styles.Sheet);
        var sheet = node.Add<DuelWeekSheet>();
        sheet._helper = helper;
        node.Put("Handle", 333, 14, 84, 8).AddBox(new() { Fill = Look.Line, Corner = 4 });
        sheet._weekTitle = node.Text("This week", TextStyle.Head, 32, 34, 400, 50);
        sheet._expandOrRetractButton = node.AddIconButton(MaterialIconKind.ChevronDown, ButtonKind.Secondary, 654, 28, 64);
        sheet._expandOrRetractButton.Clicked += sheet.OnClick_ExpandOrRetract;
        sheet._matchRecordList = MatchRecordList.On(node.Put("Records", 0, Head - 8, Look.Width, Look.Height - High - Head + 8));
        sheet._matchRecordList.BottomReached += sheet.LoadNextPage;
        sheet._lostWeek = FromServer.On(
            node.Put("Lost", 0, Head, Look.Width, 480),
            "avatars/robot-1003",
            "Nothing played yet",
            "The first game opens the week.",
            rowHeight: MatchRecordWidget.Height
        );
        sheet._lostWeek.LeavesGold = true;
        sheet._lostWeek.Node.On = false;
        sheet._loadingGroupRecordList = node.Put("Loading", 0, Head + 30, Look.Width, 60);
        sheet._loadingGroupRecordList.AddLoading();
        sheet._loadingGroupRecordList.On = false;
        return sheet;
    }
}
