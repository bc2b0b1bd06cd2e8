/*
 * Shows the two players of a duel with their win counts on a board between them. On builds the
 * nodes, then Show fills them for a duel and clears what an earlier result left behind, so Crown
 * has to come after Show. While visible, it also follows profile updates of the opponent and
 * level-ups of the local user. The component sits on the board, but awning and faces are its
 * siblings on the page, reached through the stored fields.
 */
using State = Velmora.PingPongRelationship.State;

namespace Velmora;

/// <summary>The top of a duel's page: both players, and between them their wins of the week. The awning's colour tells the state.</summary>
public sealed class DuelPlayers : Component
{
    private const float Face = 216,
        WinsGrow = 0.35f;

    private static readonly Rgba Results = "#E37DF5",
        Invitation = Look.Mint,
        Winner = "#FFAD40";

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private PlayerDisplayWidget _localPlayerWidget = null!,
        _opponentWidget = null!;
    private Label _opponentName = null!,
        _ourWinCountLabel = null!,
        _theirWinCountLabel = null!;
    private SpritePicture _localPlayerCrown = null!,
        _opponentCrown = null!;
    private Awning _awning = null!;

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                // The signal can concern another player, and painting that one would put a wrong
                // face beside the board.
                if (signal.player == _opponentWidget.RepresentedPlayer)
                    ShowPresence(signal.player);
            })
            .In(UntilHidden);
        _signalBus.Subscribe<LocalUserLevelUpSignal>(ShowLevel).In(UntilHidden);
    }

    /// <param name="hasResult">The page is about to show a result of the duel.</param>
    public void Show(PingPongRelationship duel, bool hasResult)
    {
        var opponent = duel.Opponent!;
        _localPlayerWidget.RepresentedPlayer = _localUser;
        // Both sides get 264 units: 5 to 269 here and 481 to 745 for the opponent, which leaves 5
        // units to either edge of the board (274 to 476).
        Stand(_localPlayerWidget, 5);
        ShowLevel();
        _opponentWidget.RepresentedPlayer = opponent;
        Stand(_opponentWidget, 481);
        ShowPresence(opponent);
        _opponentName.Text = opponent.shortenedName;
        _ourWinCountLabel.Text = $"{duel.LocalPlayerWinCount}";
        _theirWinCountLabel.Text = $"{duel.OpponentWinCount}";
        // Undoes the colours and crowns of an earlier Crown call.
        _ourWinCountLabel.Color = _theirWinCountLabel.Color = Look.Cream;
        _localPlayerCrown.Node.On = _opponentCrown.Node.On = false;
        // The first arm ignores the state, so a pending result wins over whose turn it is. States
        // not named here, such as the opponent's turn, fall through to violet.
        _awning.Tone = duel.CurrentState switch
        {
            _ when hasResult => Results,
            State.Invited => Invitation,
            State.PlayerTurn or State.PlayerChoice => Look.Gold,
            _ => Look.Violet,
        };
    }

    private void ShowLevel() => _localPlayerWidget.Node.Get<Avatar>()!.Level = _localUser.iq;

    private void ShowPresence(IPlayer opponent) => _opponentWidget.Node.Get<Avatar>()!.Introduce(opponent);

    /// <summary>Crowns the winner of a finished week; both after a draw.</summary>
    public void Crown(int mine, int theirs)
    {
        // Both comparisons include equality: 3 to 3 crowns both players and colours both counts, 3
        // to 5 does so for the opponent alone.
        _awning.Tone = Results;
        (_localPlayerCrown.Node.On, _opponentCrown.Node.On) = (mine >= theirs, theirs >= mine);
        _ourWinCountLabel.Color = mine >= theirs ? Winner : Look.Cream;
        _theirWinCountLabel.Color = theirs >= mine ? Winner : Look.Cream;
    }

    /// <summary>Lets the wins of a new week pop up.</summary>
    public void PopWins()
    {
        foreach (var count in new[] { _ourWinCountLabel, _theirWinCountLabel })
            count.Node.ScaleTo(1, WinsGrow).From(new(0.3f)).Ease(Ease.OutBack);
    }

    public static DuelPlayers On(Node page)
    {
        // The cords run from y 40 to 230. They begin inside the awning (0 to 90) and reach 8 units
        // into the board, which starts at 222, so no gap shows at either end.
        foreach (var x in new[] { 306f, 438f })
            page.Put("Cord", x, 40, 6, 190).AddBox(Cord);
        var awning = Awning.Over(page.Put("Top", 0, 0, Look.Width, 90), AwningSize.Page, Look.Gold);

        var board = page.Put("Board", 274, 222, 202, 170);
        board.AddBox(Board);
        var players = board.Add<DuelPlayers>();
        players._awning = awning;
        players._ourWinCountLabel = board.Text("", TextStyle.Board.At(124), 6, 10, 82, 140, Align.Middle).Shrink(50);
        players._theirWinCountLabel = board.Text("", TextStyle.Board.At(124), 114, 10, 82, 140, Align.Middle).Shrink(50);
        board.Put("Dash", 91, 74, 20, 9).AddBox(Dash);

        (players._localPlayerWidget, players._localPlayerCrown, var you) = Side(page.Put("Me", 29, 216, Face, Face));
        (players._opponentWidget, players._opponentCrown, players._opponentName) = Side(page.Put("Opponent", 505, 216, Face, Face));
        you.Text = "You";
        return players;
    }

    private static readonly BoxStyle Cord = new() { Fill = Look.Ink.WithAlpha(0.8f) },
        Dash = new() { Fill = Look.Line, Corner = 4 };
    private static readonly BoxStyle Board = new()
    {
        Fill = Look.Well,
        Corner = 32,
        Border = 5,
        BorderColor = Look.Line,
        Lip = 10,
        LipColor = "#2A3180",
        Shadow = Styles.CardShadow,
    };

    /// <summary>Builds a player's face with crown and name.</summary>
    private static (PlayerDisplayWidget Face, SpritePicture Crown, Label Name) Side(Node side)
    {
        var figure = side.Put("Figure", 0, 0, Face, Face);
        var face = PlayerDisplayWidget.On(figure.Put("Face", 0, 0, Face, Face));
        face.Node.Add<ProfileTap>();
        var plate = side.Put("Name", (Face - 186) / 2, Face + 10, 186, 52);
        plate.AddBox(Styles.Capsule).Hits = false;
        var name = plate.Fill("Text", 10).Write("", TextStyle.Name.At(28), Align.Middle).Shrink(24).OneLine();
        // The crown hangs on the figure and is scaled with the face in Stand; the name plate hangs
        // on the side and keeps its size.
        return (face, figure.Sprite("icons/crown", (Face - 120) / 2, -84, 120, 109), name);
    }

    /// <summary>Scales the face and its accessories to the room beside the board.</summary>
    private static void Stand(PlayerDisplayWidget face, float edge)
    {
        const float room = 264,
            above = 220;
        // Reach is used in multiples of the face's size, measured to both sides from its centre,
        // so that accessories wider than the face count as well.
        var (left, right, up) = face.Reach;
        // The tightest limit wins. With left 0.8, right 0.6 and up 1, the width allows 264 / 1.4 =
        // 189 and the height 220, so the face shrinks from 216 to 189.
        var size = MathF.Min(Face, MathF.Min(room / (left + right), above / up));
        var figure = face.Node.Parent!;
        figure.Scale = new(size / Face);
        var side = figure.Parent!;
        // Shifts the centre so that face and accessories together fill the room. In the same
        // example with edge 5 it is 5 + (264 + 0.2 * 189) / 2 = 156, and the left end lies at 156
        // - 0.8 * 189, about 5. With equal reach it is the plain middle, 137.
        side.Box.Place = side.Box.Place with { X = edge + (room + (left - right) * size) / 2 };
    }
}
