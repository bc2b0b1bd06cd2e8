/*
 * Shows the tournament screen as one scrolling column of cells: first the rooms in which the
 * player still competes, then the offers by category. OnShow subscribes to TournamentManager, asks
 * it for fresh data and draws what is already known; a later room event runs UpdateUI again, which
 * reuses the cells by position. A click leads to the locked popup, the leaderboard or the details
 * popup. Build sets the node fields that UpdateUI relies on, so it must have run before the panel
 * is shown.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>The rooms that the player has entered, and below them the available tournaments.</summary>
[Screen("Tournaments")]
public sealed class TournamentListPanel : AppPanel
{
    private const float SheetTop = Kit.AreaHead,
        Gap = 16,
        PopTime = 0.3f,
        PopStep = 0.025f;

    /// <summary>
    /// The order here is the order on screen, and an offer whose category is not listed gets no
    /// cell.
    /// </summary>
    private static readonly string[] Categories =
    [
        TournamentCategory.Short,
        TournamentCategory.PARTICIPANTS_15,
        TournamentCategory.UNLIMITED_PARTICIPANTS,
    ];

    [Inject]
    private readonly TournamentManager _tournamentManager = null!;

    [Inject]
    private readonly TournamentCell.Factory _tournamentCellFactory = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private readonly List<TournamentCell> _spawnedCells = [];
    private ScrollView _scrollRect = null!;
    private Node _emptyListBanner = null!,
        _waiting = null!,
        _subtitle = null!;

    public override string AnalyticsName => "TournamentListPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnShow()
    {
        // Subscribe before the two requests, so that no answer can arrive unheard.
        _tournamentManager.OnLocalPlayerTournamentsUpdated += OnRoomsUpdated;
        _tournamentManager.GetMissingResults();
        // Refresh clears isListed until the new list arrives, so UpdateUI below shows the waiting
        // rows instead of the empty banner when nothing is known yet.
        _tournamentManager.Refresh();
        _scrollRect.Position = Vector2.One;
        UpdateUI();
        // Runs after UpdateUI, which creates the cells. Each starts 0.025 later than the one above
        // it, so the fifth (i = 4) waits 0.1.
        for (var i = 0; i < _spawnedCells.Count; i++)
            _spawnedCells[i].Node.ScaleTo(1, PopTime).From(new(0.8f)).Delay(i * PopStep).Ease(Ease.OutBack);
    }

    protected override void OnHide()
    {
        base.OnHide();
        _tournamentManager.OnLocalPlayerTournamentsUpdated -= OnRoomsUpdated;
        KeepCells(0);
    }

    /// <summary>
    /// The argument is ignored because it also holds completed rooms; UpdateUI reads the filtered
    /// activeTournaments.
    /// </summary>
    private void OnRoomsUpdated(IReadOnlyList<ITournament> rooms) => UpdateUI();

    /// <summary>
    /// Disposes the cells from index count on and keeps the rest. The count must not exceed the
    /// list's length, or RemoveRange throws; 0 drops them all.
    /// </summary>
    private void KeepCells(int count)
    {
        foreach (var cell in _spawnedCells.Skip(count))
            cell.Dispose();
        _spawnedCells.RemoveRange(count, _spawnedCells.Count - count);
    }

    private void UpdateUI()
    {
        // Reuse the existing cells, because an answer may arrive while they are still being animated.
        var used = 0;
        var rooms = _tournamentManager.activeTournaments;
        foreach (var room in rooms)
            NextCell().tournament = room;
        var offers = _tournamentManager.GetTournamentDescriptions();
        foreach (var category in Categories)
        {
            // A category without offers may yield null, hence the empty fallback.
            foreach (var offer in (offers[category] ?? []).Where(IsForPlayer).OrderBy(offer => offer.minSkillRank))
                NextCell().tournamentDescriptor = offer;
        }
        KeepCells(used);
        // Exactly one of these three nodes is on: the subtitle when there are rooms or offer
        // categories, the banner when the list has arrived empty, the waiting rows before that.
        _subtitle.On = rooms.Count + offers.categoryCount > 0;
        _emptyListBanner.On = !_subtitle.On && _tournamentManager.isListed;
        _waiting.On = !_subtitle.On && !_tournamentManager.isListed;

        // Stacks the cells by their own heights. Two cells of height 200 would sit at 32 and 248,
        // leaving y at 464 and the content inset at -480.
        var y = 32f;
        foreach (var cell in _spawnedCells)
        {
            cell.Node.At(Look.SheetMargin, y, Look.Width - 2 * Look.SheetMargin, cell.Height);
            y += cell.Height + Gap;
        }
        _scrollRect.Content.Box.InsetMin = new(0, -(y + Gap));

        TournamentCell NextCell()
        {
            if (used == _spawnedCells.Count)
                _spawnedCells.Add(_tournamentCellFactory.Create(_scrollRect.Content));
            var cell = _spawnedCells[used++];
            // A reused cell may have shown another room or offer, so it is reset before the caller
            // assigns the new one.
            cell.Reset();
            cell.NotifyOnClicked(TournamentSelected);
            return cell;
        }

        // Hides offers for which the player already has an active room, and those whose upper rank
        // limit the player has passed: with a maximum of 50, iq 50 still sees it and 51 does not.
        // A maximum below 1 means no limit. The minimum is not tested, so offers above the
        // player's rank stay visible.
        bool IsForPlayer(ITournamentDescriptor offer) =>
            rooms.All(room => room.descriptorId != offer.descriptorId) && (offer.maxSkillRank < 1 || offer.maxSkillRank >= _localUser.iq);
    }

    private void TournamentSelected(TournamentCell cell)
    {
        // Room cells need a descriptor too, because the rank check comes before the room is looked
        // at.
        var offer = cell.tournamentDescriptor!;
        if (!offer.IsOpenTo(_localUser.iq))
        {
            _displayManager
                .OpenPopup<TournamentLockedPopup>()
                .Init(
                    offer.maxSkillRank < 1
                        ? $"Reach <b>Rank {offer.minSkillRank}</b> to unlock."
                        : $"Entry requires Rank {offer.minSkillRank:N0} - {offer.maxSkillRank}."
                );
        }
        else if (cell.tournament is { doesLocalPlayerHaveScore: true } room)
        {
            _displayManager.PushGeneric<TournamentLeaderboardPanel>().Show(room, enableBack: true);
        }
        else
        {
            _displayManager.OpenPopup<TournamentDetailsToastPopup>().tournamentDescriptor = offer;
        }
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("TournamentListPanel");
        page.Ground(view: FarView.Carousel);
        page.Add<OpacityGroup>();
        var panel = page.Add<TournamentListPanel>();
        page.AddAreaHead("Tournaments", Pair.Tournaments, "icons/trophy").Leads(InjectedNavigationButton.ActionType.Pop);
        var subtitle = page.Text("Everybody gets the same games. Who is best?", TextStyle.Strong.At(26), 122, 112, 350, 80);
        panel._subtitle = subtitle.Tone(Look.Ink).FromTop().Node;
        var sheet = page.PutSheet(SheetTop, FarView.Carousel);
        // Starts 8 below the sheet's top and is 8 shorter, so it still ends at the bottom of the
        // screen.
        panel._scrollRect = sheet.Put("Tournaments", 0, 8, Look.Width, Look.Height - SheetTop - 8).AddScrollView();
        panel._waiting = WaitingRows.On(sheet.Put("Place", 0, 40, Look.Width, 800), 200);
        panel._emptyListBanner = sheet.Fill("Nothing");
        const float room = Look.Height - SheetTop;
        panel
            ._emptyListBanner.Put("Words", 75, 0, 600, room * 0.84f)
            .AddEmpty(
                "icons/trophy",
                "No tournament today",
                "The next one is being prepared. Come back soon!",
                "To the games",
                height: room
            )!
            .Leads(InjectedNavigationButton.ActionType.SetRoot, typeof(PvpGameSelectorPanel));
        LandingPageWidget.On(
            page,
            "Tournaments",
            "icons/trophy",
            "Your first tournament",
            "The best total wins. Keep the window open between the games, or your entry ends."
        );
        return page;
    }
}
