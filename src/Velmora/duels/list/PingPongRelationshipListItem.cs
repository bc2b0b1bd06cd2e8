using State = Velmora.PingPongRelationship.State;

namespace Velmora;

/// <summary>
/// A duel as a card of the home screen: opponent, game, whose turn it is, and a button. The colour of the roof shows its state.
/// </summary>
public class PingPongRelationshipListItem : InfiniteListItem<PingPongRelationship>
{
    public const float Width = 342,
        Height = 272;

    [WidgetPool("PVP/PingPongRelationshipListItem_Card", 8)]
    public sealed class CardFactory : WidgetFactory<PingPongRelationshipListItem>;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private Awning _awning = null!;
    private Node _rewardAvailableGroup = null!;

    /// <summary>Fires when the player opens the duel.</summary>
    public event Action? Opened;

    protected Avatar _opponent = null!;
    protected Label _nameLabel = null!,
        _messageLabel = null!;
    protected DuelGameWidget _minigameWidget = null!;
    protected RaisedButton _button = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        _button.Clicked += OnClick;
        _signalBus
            .Subscribe<PingPongRelationshipUpdateSignal>(signal =>
            {
                if (Data != null && signal.updatedRelationship == Data)
                    Refresh();
            })
            .In(UntilDestroyed);
    }

    public override void Refresh()
    {
        // The duel was withdrawn. The list removes this card.
        if (Data is not { Opponent: { } opponent } duel)
            return;
        var look = DuelCardLook.Of(duel.CurrentState, duel.HasAnyReward);
        _opponent.Introduce(opponent);
        _nameLabel.Text = opponent.shortenedName;
        _minigameWidget.Show(duel.ShownMinigame);
        // Hide the number of wins while a result is unseen, as it would give the result away.
        var shows = duel.CurrentState is not (State.Invited or State.InvitePending) && !duel.HasAnyReward;
        _messageLabel.Text = shows ? $"{look.Message} · {duel.LocalPlayerWinCount}–{duel.OpponentWinCount}" : look.Message;
        _messageLabel.Color = look.TextTone;
        (_button.Text, _button.Kind) = (look.Button, look.Kind);
        Dress(duel, look);
    }

    protected virtual void Dress(PingPongRelationship duel, DuelCardLook look)
    {
        if (_awning.Tone != look.Tone)
            _awning.Tone = look.Tone;
        // Show no amount, as it would tell who won. A player who gave up earns nothing.
        _rewardAvailableGroup.On = duel.HasGameReward && duel.PendingRewardsGame is not { PlayerSurrendered: true };
    }

    protected override bool TakesClicks => true;

    protected override void OnClick()
    {
        base.OnClick();
        if (Data is not { } duel)
            return;
        OpenDuel(duel, _displayManager, _signalBus);
        Opened?.Invoke();
    }

    /// <summary>Opens a duel on its own screen, or an invitation in a popup.</summary>
    public static void OpenDuel(PingPongRelationship duel, DisplayManager display, SignalBus signals)
    {
        signals.Fire(new PingPongUpdateSourceSignal { PlacementId = PingPongCreateRelationshipPlacement.RelationshipList });
        if (duel.CurrentState == State.Invited)
        {
            signals.Fire(new GameSelectionSourceSignal { PlacementId = "RelationshipAcceptedInvite" });
            display.OpenPopup<PvpStartGameToastPopup>().SetRelationship(duel);
            return;
        }
        signals.Fire(new GameSelectionSourceSignal { PlacementId = "RelationshipOtherPlayerChoice" });
        display.PushGeneric<PingPongPvpSummaryPanel>().SetRelationship(duel);
    }

    public override void Reset()
    {
        base.Reset();
        _minigameWidget.Show(null);
    }

    /// <summary>Builds the empty card with its roof.</summary>
    public static Node BuildStall(string name, Rgba tone, out Awning awning)
    {
        var node = new Node(name);
        node.Box.Size = new(Width, Height);
        node.AddBox(Styles.Card);
        awning = Awning.Over(node, AwningSize.Card, tone);
        return node;
    }

    [Template("Injected/Widgets/PVP/PingPongRelationshipListItem_Card")]
    private static Node Build()
    {
        var node = BuildStall("Duel", Look.Gold, out var awning);
        var card = node.Add<PingPongRelationshipListItem>();
        card._awning = awning;
        card._opponent = Avatar.On(node.Put("Opponent", 12, 60, 98, 98), "avatars/default-player");
        card._nameLabel = node.Text("", TextStyle.Name, 206, 66, 132, 32).Shrink(20).OneLine();
        var title = node.Text("", TextStyle.Label, 206, 98, 126, 54).Tone(Look.Mist).FromTop().Shrink(20);
        (title.Ellipsis, title.MaxLines) = (true, 2);
        card._minigameWidget = DuelGameWidget.On(node.Put("Game", 118, 70, 80, 80), title);
        card._messageLabel = node.Text("", TextStyle.SmallButton, 20, 162, 306, 30).Shrink(20).OneLine();
        card._button = node.AddButton("Play", ButtonKind.Primary, 14, 196, 314, 64);
        var reward = card._rewardAvailableGroup = node.Put("Reward", 292, -22, 58, 58);
        reward.Angle = -5;
        reward.AddBox(
            new BoxStyle
            {
                Fill = Look.Cream,
                Corner = 18,
                Shadow = Styles.ButtonShadow,
            }
        );
        reward.Sprite("icons/coin-1", 6, 6, 46, 46);
        return node;
    }
}

/// <summary>The game of a duel: its tile, and its title if the card has room.</summary>
public sealed class DuelGameWidget : MiniGameWidget
{
    private Node _unknown = null!;

    public static DuelGameWidget On(Node node, Label? title)
    {
        var side = node.Box.Size.X;
        var widget = On<DuelGameWidget>(node, side, words: false);
        widget._gameTitle = title;
        // Shown until a game is picked.
        widget._unknown = node.Fill("Unknown");
        widget._unknown.AddBox(Styles.Tile(Pair.Focus, side * 0.23f));
        widget._unknown.Fill("Mark").Write("?", TextStyle.Hero.At(side * 0.72f), Align.Middle).Rim(Look.Violet);
        return widget;
    }

    public void Show(string? key)
    {
        if (key != MiniGameKey)
            MiniGameKey = key;
        _unknown.On = key == null;
        if (key == null)
            SetTitle("Any game");
    }
}
