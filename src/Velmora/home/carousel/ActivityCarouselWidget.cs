using System.Numerics;

namespace Velmora;

/// <summary>The row of large cards on the home screen with today's activities.</summary>
public sealed class ActivityCarouselWidget : Component
{
    private const float Spacing = 28,
        Hint = 100,
        HintTime = 0.5f,
        HintDelay = 0.35f;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private readonly List<ActivityCarouselCard> _cards = [];
    private SnapScroller _scrollSnap = null!;
    private Node _inactiveCardGroup = null!;
    private Node? _lastSelectedCard;
    private Action<CarouselCard>? _onCardCentered;
    private Tween? _hintTween;
    private float _snapSpeed;

    public void NotifyOnCardCentered(Action<CarouselCard> callback) => _onCardCentered = callback;

    private void OnCardCentered(CarouselCard card) => _onCardCentered?.Invoke(card);

    protected override void OnShow()
    {
        _signalBus.Subscribe<LoginCalendarSignal>(Renew).In(UntilHidden);
        _signalBus.Subscribe<DailyRewardClaimedSignal>(Renew).In(UntilHidden);
        Fill();
    }

    /// <summary>
    /// Updates the cards while the row is visible, because a day can start or a reward be claimed. A new card moves to the middle.
    /// </summary>
    private void Renew()
    {
        var changed = _cards.FindAll(card => card.shouldShow != (card.Node.Parent == _scrollSnap.Content));
        if (changed.Count == 0)
            return;
        Release();
        _lastSelectedCard = changed.Find(card => card.shouldShow)?.Node ?? _lastSelectedCard;
        Fill();
    }

    private void Fill()
    {
        // Keep the same card in the middle as before.
        var (first, count) = (0, 0);
        foreach (var card in _cards)
        {
            card.OnCentered = OnCardCentered;
            var shown = card.shouldShow;
            card.Node.SetParent(shown ? _scrollSnap.Content : _inactiveCardGroup, Keep.Local);
            card.Node.Index = int.MaxValue;
            card.Node.On = true;
            if (!shown)
                continue;
            if (card.Node == _lastSelectedCard)
                first = count;
            count++;
        }
        _scrollSnap.StartingPanel = first;
        _scrollSnap.Infinite = count > 2;
        _scrollSnap.Setup();
        if (count > 0)
            _scrollSnap.Panels[first].Index = int.MaxValue;
        StartHintAnimation();
    }

    protected override void OnHide() => Release();

    private void Release()
    {
        EndHintAnimation();
        if (_scrollSnap.Panels.Count > 0)
            _lastSelectedCard = _scrollSnap.Panels[_scrollSnap.CurrentPanel];
        _scrollSnap.Release();
    }

    protected override void OnFrame()
    {
        if (_hintTween != null && _scrollSnap.Dragging)
            EndHintAnimation();
    }

    /// <summary>Slides the row in from the right, as a hint that it can be swiped.</summary>
    private void StartHintAnimation()
    {
        EndHintAnimation();
        (_snapSpeed, _scrollSnap.SnapSpeed) = (_scrollSnap.SnapSpeed, 0);
        var row = _scrollSnap.Content;
        var rest = row.Position.X;
        row.Position += new Vector2(Hint, 0);
        _hintTween = row.MoveXTo(rest, HintTime).Delay(HintDelay).Ease(Ease.InOutQuad).OnEnd(EndHintAnimation);
    }

    private void EndHintAnimation()
    {
        if (_hintTween == null)
            return;
        _hintTween.Kill();
        _hintTween = null;
        _scrollSnap.SnapSpeed = _snapSpeed;
    }

    /// <summary>Builds the row in the node's full width. Each function builds one card.</summary>
    public static ActivityCarouselWidget On(Node node, params Func<Node, ActivityCarouselCard>[] cards)
    {
        var carousel = node.Add<ActivityCarouselWidget>();
        node.Add<TapArea>();
        var row = carousel._scrollSnap = node.Add<SnapScroller>();
        row.Content = new Node("Row", node);
        row.Spacing = row.EndSpacing = Spacing;
        carousel._inactiveCardGroup = new Node("Inactive", node) { On = false };
        foreach (var make in cards)
            carousel._cards.Add(make(carousel._inactiveCardGroup));
        return carousel;
    }
}
