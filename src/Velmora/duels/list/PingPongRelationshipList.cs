using State = Velmora.PingPongRelationship.State;

namespace Velmora;

/// <summary>The player's duels, those that wait for a move first. It updates itself while it is visible.</summary>
public sealed class PingPongRelationshipList : InfiniteList<PingPongRelationship, PingPongRelationshipListItem>
{
    public enum Style
    {
        Card = 0,
        Row = 5,
    }

    private const int RoundsUntilRandomMatch = 3,
        FewDuels = 5;

    [Inject]
    private readonly PingPongRelationshipListItem.CardFactory _cardFactory = null!;

    [Inject]
    private readonly PingPongRelationshipRowItem.RowFactory _rowFactory = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly ILocalUser _localPlayer = null!;

    private IDisposable? _refreshing;
    private bool _listening;

    public Style _itemStyle { get; set; }

    /// <summary>From this number of waiting duels on, no random match is suggested.</summary>
    public int _maxItems { get; set; } = 8;
    public RandomMatchRelationshipCard? _randomMatchRelationshipCard { get; set; }
    public EndOfWeekCard? _endOfWeekCard { get; set; }

    /// <summary>Shown at the end while there are few duels, and beside a card that would be alone in its row.</summary>
    public StartMatchSlotWidget? _freeSlot { get; set; }

    /// <summary>Replaces the free slot with a full-width row when the slot would be alone in its row.</summary>
    public StartMatchSlotWidget? _freeRow { get; set; }

    /// <summary>Fires after every change, with the number of duels that wait for the player.</summary>
    public event Action<int>? Refreshed;

    private static bool Waits(PingPongRelationship duel) => duel.CurrentState <= State.PlayerChoice;

    /// <summary>Shows the duels and updates them until the list is hidden.</summary>
    public void Init()
    {
        if (!_listening)
        {
            _listening = true;
            _signalBus
                .Subscribe<PingPongRelationshipUpdateSignal>(signal =>
                {
                    if (signal.updatedRelationship is null || Waits(signal.updatedRelationship))
                        RefreshSoon();
                })
                .In(UntilHidden);
            _signalBus.Subscribe<PingPongRelationshipAddedSignal>(RefreshSoon).In(UntilHidden);
            _signalBus.Subscribe<PingPongRelationshipRemovedSignal>(signal => RemoveItem(signal.removedRelationship)).In(UntilHidden);
            _signalBus.Subscribe<PingPongWeeklyRewardClaimedSignal>(RefreshSoon).In(UntilHidden);
        }
        RefreshList();
    }

    protected override void OnHide()
    {
        base.OnHide();
        _listening = false;
        _refreshing?.Dispose();
        _refreshing = null;
    }

    // One reply may update dozens of duels, each with its own signal.
    private void RefreshSoon() => _refreshing ??= Frames.Next(() => Refresh(duels => Rearrange(duels, recalculateLayout: false)));

    public void RefreshList() => Refresh(duels => Init(duels));

    private void Refresh(Action<List<PingPongRelationship>> fill)
    {
        _refreshing?.Dispose();
        _refreshing = null;
        var relationships = GetSortedRelationships();
        fill(relationships);
        RefreshRandomMatchWidget(relationships);
        RefreshEndOfWeekWidget();
        RefreshFreeSlot(relationships);
        Layout.ForceLayoutCalculations();
        UpdateItemVisibility();
        Refreshed?.Invoke(relationships.Count(Waits));
    }

    public List<PingPongRelationship> GetSortedRelationships() =>
        [
            .. _pingPongManager
                .ShownRelationships.Where(duel => !duel.IsCompletedBotRelationship)
                .OrderBy(Rank)
                .ThenByDescending(duel => duel.LastUpdatedTime),
        ];

    private static int Rank(PingPongRelationship duel) =>
        (duel.CurrentState, duel.HasAnyReward) switch
        {
            (State.Invited, _) => 0,
            (State.PlayerTurn or State.PlayerChoice, true) => 1,
            (State.PlayerTurn, _) => 2,
            (State.PlayerChoice, _) => 3,
            (_, true) => 4,
            _ => 5,
        };

    // ---- the cards among the duels

    public bool ShouldShowRandomMatchWidget(List<PingPongRelationship> relationships) =>
        _localPlayer.basicMinigameStats.allTime.roundCount >= RoundsUntilRandomMatch && relationships.Count(Waits) < _maxItems;

    private void RefreshRandomMatchWidget(List<PingPongRelationship> relationships)
    {
        if (_randomMatchRelationshipCard is not { } card)
            return;
        card.Node.On = ShouldShowRandomMatchWidget(relationships);
        // Place it after the duels that wait for the player.
        if (card.Node.On)
            Layout.AddChild(card.LayoutElement, relationships.Count(Waits));
    }

    private void RefreshEndOfWeekWidget()
    {
        if (_endOfWeekCard is not { } card)
            return;
        card.Node.On = _pingPongManager.CompletedWeeks.Count > 0;
        if (card.Node.On)
            Layout.AddChild(card.LayoutElement, 0);
    }

    private void RefreshFreeSlot(List<PingPongRelationship> relationships)
    {
        if (_freeSlot is not { } slot || _freeRow is not { } row)
            return;
        var others = new[] { _randomMatchRelationshipCard?.Node, _endOfWeekCard?.Node }.Count(card => card is { On: true });
        var oneIsAlone = (relationships.Count + others) % 2 == 1;
        slot.Node.On = relationships.Count > 0 && oneIsAlone;
        row.Node.On = relationships.Count is > 0 and < FewDuels && !oneIsAlone;
        if (slot.Node.On)
            Layout.AddChild(slot.LayoutElement);
    }

    // ---- rows

    protected override WidgetFactory<PingPongRelationshipListItem> GetItemFactory() => _itemStyle == Style.Row ? _rowFactory : _cardFactory;

    protected override void InitLayoutElement(PingPongRelationship data, InfiniteLayoutElement layoutElement) =>
        layoutElement.minHeight = PingPongRelationshipRowItem.Height;
}
