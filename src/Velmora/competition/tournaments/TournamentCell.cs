/*
 * Shows one tournament in the list with one of two faces on the same node: a low one for an offer
 * and a taller one for a room the player is in. Setting tournamentDescriptor or tournament fills
 * the matching face and hides the other, and Height follows the visible face. Cells are pooled, so
 * Reset has to clear both faces and the callback before a cell serves another tournament.
 */
namespace Velmora;

/// <summary>A tournament in the list. Rooms that the player has entered are larger.</summary>
public sealed class TournamentCell : AbstractInjectableWidget
{
    public const float OfferHeight = 202,
        RoomHeight = 346;
    private const float Width = 686;

    [WidgetPool("Tournaments/TournamentCell", 6)]
    public sealed class Factory : WidgetFactory<TournamentCell>;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private TournamentDisplay _offer = null!,
        _room = null!;
    private Node _level = null!,
        _locked = null!;
    private Label _requiredLevel = null!;
    private Action<TournamentCell>? _callback;

    public ITournamentDescriptor? tournamentDescriptor
    {
        // The room takes precedence over the offer. The setter below does not clear it, so a cell
        // that showed a room needs a Reset before it is given an offer.
        get => _room.tournament ?? _offer.tournamentDescriptor;
        set
        {
            _room.Node.On = false;
            _offer.Node.On = true;
            _offer.tournamentDescriptor = value;
            // The faces are already switched at this point. Only the level and lock need a value.
            if (value == null)
                return;
            // A minimum of 5 gives "5+" without a maximum and "5-9" with a maximum of 9.
            _requiredLevel.Text = value.minSkillRank + (value.maxSkillRank < 1 ? "+" : $"-{value.maxSkillRank}");
            var locked = _localUser.iq < value.minSkillRank;
            (_locked.On, _level.On, _offer.Locked) = (locked, !locked, locked);
        }
    }

    public ITournament? tournament
    {
        get => _room.tournament;
        set
        {
            _offer.Node.On = false;
            _room.Node.On = true;
            _room.tournament = value;
        }
    }

    /// <summary>
    /// Depends on which face is on, so read it only after setting the tournament or the descriptor.
    /// </summary>
    public float Height => _room.Node.On ? RoomHeight : OfferHeight;

    /// <summary>
    /// Holds a single callback: a second call replaces the first, and Reset drops it.
    /// </summary>
    public void NotifyOnClicked(Action<TournamentCell> callback) => _callback = callback;

    /// <summary>
    /// Clears the displays directly and not through the properties, so the visible face and Height
    /// stay as they were until the next assignment.
    /// </summary>
    public override void Reset()
    {
        (_room.tournament, _offer.tournamentDescriptor, _callback) = (null, null, null);
    }

    [Template("Injected/Widgets/Tournaments/TournamentCell")]
    private static Node Build()
    {
        var node = new Node("TournamentCell");
        // Sized for the taller face. The offer's face covers only the upper 202 units.
        node.Box.Size = new(Width, RoomHeight);
        var cell = node.Add<TournamentCell>();

        var room = cell._room = Face(node, RoomHeight, 196, 60);
        room._nameLabel.Node.At(240, 18, 422, 66);
        room._playerLimit!.Node.At(240, 100, 190, 36);
        room.AddTimer(436, 96);
        room._playerRank = room.Word(TextStyle.Name.At(27), 240, 154, 430, 40).Shrink(20);
        room._playerRank.Wrap = false;
        room._rewardDisplay = TournamentRewardDisplay.Ticket(room.Node.Put("Prize", 240, 226, 422, 84));

        var offer = cell._offer = Face(node, OfferHeight, 146, 42);
        offer._nameLabel.Node.At(190, 18, 370, 50);
        offer._playerLimit!.Node.At(190, 66, 330, 34);
        offer._rewardDisplay = TournamentRewardDisplay.Ticket(offer.Node.Put("Prize", 190, 112, 478, 64));
        cell._level = offer.Node.Put("Level", 566, 18, 102, 46);
        cell._level.AddBox(
            new BoxStyle
            {
                Fill = Look.Badge,
                Corner = 23,
                Border = 3,
                BorderColor = Look.Night7,
            }
        );
        cell._requiredLevel = cell._level.Fill("Number").Write("", TextStyle.SmallButton.At(24), Align.Middle).Tone(Look.Ink);
        // Shares the corner with the level badge, as 594 to 670 overlaps 566 to 668. The
        // descriptor's setter therefore shows just one of them.
        cell._locked = offer.Node.Sprite("icons/lock", 594, 14, 76, 76).Node;
        return node;

        // Builds what both faces have in common. The name and player limit get a dummy position of
        // 0, 0, 10, 10, so the caller has to place them.
        TournamentDisplay Face(Node parent, float height, float side, float name)
        {
            var face = parent.Put("Face", 0, 0, Width, height);
            var style = new BoxStyle
            {
                Corner = 32,
                Lip = 10,
                TopLight = 3,
                TopLightAlpha = 0.4f,
                Shadow = Styles.CardShadow,
            };
            // Half of the lip's 10 units is taken off, which centres the picture on the area above
            // the lip. For the offer that is 202 / 2 - 5 = 96, so its picture of 146 begins at y
            // 23.
            var display = TournamentDisplay.On(face, style, 20 + side / 2, height / 2 - 5, side + 44);
            display.AddPicture(20, height / 2 - 5 - side / 2, side);
            display._nameLabel = display.Word(TextStyle.SmallTitle.At(name), 0, 0, 10, 10).OneLine().Shrink(name * 0.7f);
            display._playerLimit = display.Word(TextStyle.Strong.At(22), 0, 0, 10, 10).OneLine().Shrink(20);
            var button = face.Add<ClickReaction>();
            (button.Scaled, button.PressScale) = (face, 1.02f);
            // Reads _callback at the time of the click, so one handler, attached once, serves each
            // later user of the pooled cell.
            button.Clicked += () => cell._callback?.Invoke(cell);
            return display;
        }
    }
}
