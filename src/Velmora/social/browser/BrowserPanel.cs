/*
 * Shows suggested players on three cards that are reused in turn. Matches from SmartMatchService
 * gather in _allMatches, and ApplyFilters derives _filteredMatches from them, loading more while
 * too few pass. ShowPlayer then deals the chosen player and both neighbours to the cards. A swipe
 * runs through GoToNext or GoToPrev to AnimateCards, which rotates the _cards array when the
 * movement ends. A swipe past the last loaded player is remembered in _pendingTransition and
 * carried out by OnMatchesLoaded.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Suggested players to swipe through: one full card, with the neighbours partly visible.</summary>
[Screen("Social")]
public sealed class BrowserPanel : AppPanel
{
    /// <summary>
    /// Players added per request, matches that suffice for showing, and passes of ApplyFilters
    /// without progress before the search ends.
    /// </summary>
    private const int LoadStep = 20,
        Enough = 5,
        Attempts = 5;
    private const float CardWidth = 570,
        CardHeight = 1196,
        CardTop = 136,
        OuterCardShow = 0.06f;
    /// <summary>
    /// Distance between the centres of neighbouring cards. It leaves 6% of a neighbour inside the
    /// screen: 0.06 * 570 = 34.2 units.
    /// </summary>
    private const float Offset = Look.Width / 2 + CardWidth / 2 - OuterCardShow * CardWidth;
    private const float TransitionDuration = 0.25f;
    private const string Visited = "RererazovLanding_visited";

    [Inject]
    private readonly SmartMatchService _matchService = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private readonly Latest _latest;
    /// <summary>
    /// Only grows, and outlives both hiding the panel and changing the filters.
    /// </summary>
    private readonly List<IPlayer> _allMatches = [];
    /// <summary>
    /// The players of _allMatches that pass the filters, in the same order. _selectedIndex counts
    /// in this list.
    /// </summary>
    private List<IPlayer> _filteredMatches = [];

    // Left, centre, right.
    private PlayerProfileCard[] _cards = [];
    private RaisedButton _previousButton = null!,
        _nextButton = null!;
    private FromServer _answer = null!;
    private Node _loadingGroup = null!;
    private PlayerFilters _filters = null!;
    private Sequence? _transition;
    /// <summary>
    /// Remembered besides the index, so that OnMatchesLoaded finds the same player again after the
    /// list has changed.
    /// </summary>
    private IPlayer? _selectedPlayer;
    private int _selectedIndex,
        _refreshAttempts;
    private bool _endOfData,
        _pendingTransition;

    public BrowserPanel() => _latest = new(this);

    public override string AnalyticsName => "BrowserPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnCreate()
    {
        base.OnCreate();
        // Created here and not in the constructor, because it needs the injected user.
        _filters = new(_localUser);
    }

    protected override void OnShow()
    {
        VelmoraPrefs.Store.Set(Visited, 1);
        _answer.Expect(LookForPlayers, about: new());
    }

    /// <summary>
    /// Starts the search afresh from the matches at hand. Emptying _filteredMatches matters:
    /// ApplyFilters compares the new count with the old one, and an unchanged count would pass for
    /// no progress.
    /// </summary>
    private void LookForPlayers()
    {
        (_refreshAttempts, _endOfData, _pendingTransition, _filteredMatches) = (Attempts, false, false, []);
        foreach (var card in _cards)
            card.Node.On = false;
        // A swipe that OnHide stopped halfway has left its cards out of place.
        PlaceCards();
        Add(_matchService.GetAllExistingPVPMatches());
        // With 20 or more known players no request is needed; the empty array only sends them
        // through filtering and display.
        if (_allMatches.Count < LoadStep)
            LoadMoreMatches();
        else
            OnMatchesLoaded([]);
    }

    protected override void OnHide()
    {
        _transition?.Kill();
        _transition = null;
        base.OnHide();
    }

    // ---- players

    private void LoadMoreMatches()
    {
        var token = _latest.Begin();
        // Without players the page itself shows that it is loading.
        _loadingGroup.On = _answer.Shows == FromServer.Showing.Content;
        // Asks for 20 more than are known, so 60 when 40 are known. Add drops those already in the
        // list.
        _matchService.FetchPVPMatches(
            _allMatches.Count + LoadStep,
            players =>
            {
                // A stale answer must not change the list or use up an attempt.
                if (!token.Stale)
                    OnMatchesLoaded(players);
            }
        );
    }

    /// <summary>
    /// Sorts only the new players and appends them, so those already listed keep their places.
    /// ToList finishes the query, which searches _allMatches, before that list is changed.
    /// </summary>
    private void Add(IEnumerable<IPlayer> players) =>
        _allMatches.AddRange(
            players
                .Where(player => !player.IsChatGeneralBlocked && !_allMatches.Exists(known => known.velmoraID == player.velmoraID))
                // People before robots.
                .OrderBy(player => player.isBot)
                .ThenByDescending(player => player.isOnline)
                .ToList()
        );

    private void OnMatchesLoaded(IPlayer[] players)
    {
        Add(players);
        // False means that another request is under way, and its answer comes back to this method.
        if (!ApplyFilters())
            return;
        _loadingGroup.On = false;
        // FindIndex gives -1 when the selected player is gone or none was chosen yet; Max turns
        // that into the first player.
        if (_filteredMatches.Count > 0)
            ShowPlayer(Math.Max(0, _filteredMatches.FindIndex(player => player == _selectedPlayer)));
        if (!_pendingTransition)
            return;
        // Cleared before the call, because GoToNext may set it again.
        _pendingTransition = false;
        GoToNext();
    }

    /// <returns>False when too few players were left, so that more are being loaded.</returns>
    private bool ApplyFilters()
    {
        var before = _filteredMatches.Count;
        _filteredMatches = _allMatches.FindAll(_filters.DoesPlayerPassFilters);
        var now = _filteredMatches.Count;
        // Progress is a changed count of at least 5, and it refills the attempts. Any other pass
        // uses one up: starting from 5, the first four such passes each load more, and the fifth
        // sets _endOfData.
        if (now >= Enough && now != before)
        {
            _refreshAttempts = Attempts;
        }
        else if (--_refreshAttempts > 0)
        {
            LoadMoreMatches();
            return false;
        }
        else
        {
            _endOfData = true;
            // A short list that still changed on the last attempt, say from 2 to 3 players, is
            // shown as usual.
            if (now == before || now == 0)
            {
                NoMoreMatchesDisplay();
                return true;
            }
        }
        _answer.Arrived(any: true);
        return true;
    }

    private void NoMoreMatchesDisplay()
    {
        if (_filteredMatches.Count > 0)
        {
            _answer.Arrived(any: true);
            // Still set at this point if a swipe is waiting, since OnMatchesLoaded clears it only
            // after filtering.
            if (_pendingTransition)
                _signalBus.Fire(new AlertSignal("No more players available.\n Please try again later.").SetTimer(2));
            return;
        }
        // Tells a failed request apart from a search that found nobody.
        if (_matchService.PVPMatchesLost)
            _answer.Lost();
        else
            _answer.Arrived(any: false);
        _answer.Node.GetOrAdd<OpacityGroup>().FadeTo(1, TransitionDuration).From(0);
        foreach (var card in _cards)
            card.Node.On = false;
        // ShowPlayer, which otherwise switches the buttons, is not called for an empty list.
        _previousButton.Node.On = _nextButton.Node.On = false;
    }

    private void OpenCommunityFiltersPopup() =>
        _displayManager
            .OpenPopup<CommunityFiltersPopup>()
            .Init(
                _filters,
                () =>
                {
                    // Hides the players chosen by the old filters until Filter has run.
                    foreach (var card in _cards)
                        card.Node.On = false;
                    _answer.Expect(Filter, about: new());
                }
            );

    /// <summary>
    /// Applies changed filters to the players already known. If too few pass, ApplyFilters requests
    /// more and OnMatchesLoaded shows the result instead.
    /// </summary>
    private void Filter()
    {
        (_endOfData, _refreshAttempts, _filteredMatches) = (false, Attempts, []);
        if (ApplyFilters() && _filteredMatches.Count > 0)
            ShowPlayer(0);
    }

    // ---- swiping

    private void ShowPlayer(int index)
    {
        // Loading more players may have made the list shorter since the tap.
        index = Math.Min(index, _filteredMatches.Count - 1);
        if (!ActiveAndEnabled || index < 0)
            return;
        (_selectedIndex, _selectedPlayer) = (index, _filteredMatches[index]);
        // The card at position 1 is the centre: index 4 puts players 3, 4 and 5 on the cards.
        for (var i = 0; i < _cards.Length; i++)
            Show(_cards[i], index + i - 1);
        _previousButton.Node.On = index > 0;
        // Stays on at the last loaded player until the data ends, because going on from there
        // loads more.
        _nextButton.Node.On = index + 1 < _filteredMatches.Count || !_endOfData;
    }

    private void Show(PlayerProfileCard card, int index)
    {
        // At either end of the list a neighbour is missing: for the first player the left card
        // gets index -1 and is hidden.
        card.Node.On = index >= 0 && index < _filteredMatches.Count;
        if (card.Node.On)
            card.player = _filteredMatches[index];
    }

    private void GoToNext()
    {
        // Finish a running swipe first: _selectedIndex moves on only when it ends, and the next
        // step counts from there.
        _transition?.Complete();
        if (_selectedIndex + 1 < _filteredMatches.Count)
        {
            AnimateCards(1);
        }
        else if (!_endOfData)
        {
            _pendingTransition = true;
            LoadMoreMatches();
        }
    }

    private void GoToPrev()
    {
        _transition?.Complete();
        if (_selectedIndex > 0)
            AnimateCards(-1);
        else
            _soundManager.PlayOneShot("browserEnd");
    }

    /// <summary>Moves all cards by one. The card that leaves the screen returns on the other side with the next player.</summary>
    /// <param name="step">1 for the next player, -1 for the previous one.</param>
    private void AnimateCards(int step)
    {
        _soundManager.PlayOneShot("browserSwipe");
        // Going back mirrors the roles, so the steps below serve both directions.
        var (leaving, centre, coming) = step > 0 ? (_cards[0], _cards[1], _cards[2]) : (_cards[2], _cards[1], _cards[0]);
        coming.Node.Index = int.MaxValue;
        // A third of 0.25 seconds, about 0.083: the leaving card takes one third, the centre card
        // two and the coming card all three.
        const float quick = TransitionDuration / 3;
        var target = _selectedIndex + step;
        // For step 1 the right card moves from place 1 to 0, the centre card to -1 and the left
        // card from -1 to -2, out of sight.
        _transition = new Sequence(Node)
            .Append(coming.Node.PlaceTo(At(0), TransitionDuration).Ease(Ease.OutQuad))
            .Join(centre.Node.PlaceTo(At(-step), 2 * quick).Ease(Ease.OutQuad))
            .Join(leaving.Node.PlaceTo(At(-2 * step), quick).Ease(Ease.OutQuad));
        _transition.OnEnd(() =>
        {
            _transition = null;
            // Restores the order left, centre, right that ShowPlayer and PlaceCards rely on. For
            // step 1, [A, B, C] becomes [B, C, A], and ShowPlayer then gives A its new player.
            _cards = step > 0 ? [centre, coming, leaving] : [leaving, coming, centre];
            PlaceCards();
            ShowPlayer(target);
            // Off when no player follows on that side; otherwise the card slides in from two
            // places out.
            if (leaving.Node.On)
                leaving.Node.PlaceTo(At(step), quick).From(At(2 * step)).Ease(Ease.OutQuad);
        });
    }

    private void PlaceCards()
    {
        for (var i = 0; i < _cards.Length; i++)
        {
            // A movement still running would carry the card away from the place set next.
            Tweens.Kill(_cards[i].Node);
            _cards[i].Node.Box.Place = At(i - 1);
        }
    }

    /// <summary>
    /// Centre of a card at a place: -1 left, 0 middle, 1 right, and 2 or -2 off the screen. The
    /// height is the same for all: -136 - 1196 / 2 = -734.
    /// </summary>
    private static Vector2 At(int place) => new(Look.Width / 2 + place * Offset, -CardTop - CardHeight / 2);

    // ---- template

    [Template]
    private static Node Build()
    {
        var page = new Node("BrowserPanel");
        page.Add<OpacityGroup>();
        page.Ground(Styles.Ground(Pair.Dusk));
        var light = page.Put("Light", -125, 250, 1000, 1000).Add<Lamp>();
        (light.Tone, light.Strength) = ("#FFB36B", 0.18f);
        var panel = page.Add<BrowserPanel>();
        page.AddPageHead("Meet players").Clicked += () => panel._displayManager.Pop();
        page.AddButton("Filters", ButtonKind.Secondary, 545, 24, 180, 72, MaterialIconKind.TuneVertical).Clicked +=
            panel.OpenCommunityFiltersPopup;

        var home = page.Put("Cards", 0, 0, Look.Width, Look.Height);
        panel._cards = [Card(), Card(), Card()];
        home.Index = 3;
        var swipes = home.Add<SwipeArea>();
        swipes.TakesKeys = true;
        swipes.Ways = SwipeWay.Left | SwipeWay.Right;
        swipes.Swiped += direction =>
        {
            // The cards follow the finger, so a swipe to the left brings the next player from the
            // right.
            if (direction == SwipeWay.Left)
                panel.GoToNext();
            else
                panel.GoToPrev();
        };

        panel._answer = FromServer.On(
            page.Put("Nobody", 0, 130, Look.Width, 1270),
            "critters/owl",
            "Nobody like that is here",
            "Ask for less, and more players come.",
            "Change the filters",
            panel.OpenCommunityFiltersPopup,
            rowHeight: 0
        );
        panel._loadingGroup = page.Put("Loading", 0, 1400, Look.Width, 60);
        panel._loadingGroup.AddLoading();
        panel._previousButton = page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Light, 90, 1380, 112);
        panel._previousButton.Clicked += panel.GoToPrev;
        panel._nextButton = page.AddIconButton(MaterialIconKind.ChevronRight, ButtonKind.Light, 548, 1380, 112);
        panel._nextButton.Clicked += panel.GoToNext;
        return page;

        PlayerProfileCard Card()
        {
            // The x of 0 is provisional; PlaceCards sets the real place before players are shown.
            var card = home.Put("Card", 0, CardTop, CardWidth, CardHeight);
            card.AddBox(Styles.Popup);
            return PlayerProfileCard.On(card, 500);
        }
    }
}
