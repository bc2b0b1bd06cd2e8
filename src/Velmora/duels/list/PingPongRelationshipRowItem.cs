/*
 * Lays out a duel as a full-width row whose face slides aside to uncover one option. Build creates
 * the node tree and fills the fields that the other methods use. Dress then adapts the texts, the
 * icon and the swipe action to a duel, and OnFrame recolours the option as the face moves.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A duel as a row. Swipe it to the left to decline or mute it.</summary>
public sealed class PingPongRelationshipRowItem : PingPongRelationshipListItem
{
    public new const float Height = 112;
    private const float Option = 150;

    /// <summary>
    /// The default colour of the background is also that of the icon, so at position 1 the option
    /// blends into the row.
    /// </summary>
    private static readonly Rgba SlideBackgroundDefault = Look.Row,
        SlideBackgroundLocked = Look.Coral;
    private static readonly Rgba IconDefault = Look.Row,
        IconLocked = Look.Ink;

    [WidgetPool("PVP/PingPongRelationshipListItem_Row", 10)]
    public sealed class RowFactory : WidgetFactory<PingPongRelationshipListItem>;

    private SlideRow _slideRow = null!;
    private Box _slideBackground = null!,
        _edge = null!;
    private Glyph _slideIcon = null!;
    private Label _slideLabel = null!;
    /// <summary>
    /// Position for which the colours were last computed. It starts at -1, so that a first position
    /// of 0 or 1 counts as a change and gets painted.
    /// </summary>
    private float _shownPosition = -1;

    /// <summary>
    /// The swipe action keeps the value of invited from this call. It therefore does what the label
    /// says, even if the state of the duel changes while the row is shown. Without an
    /// AsyncGamesPanel above the row, the swipe has no effect.
    /// </summary>
    protected override void Dress(PingPongRelationship duel, DuelCardLook look)
    {
        _edge.Style = new BoxStyle { Fill = look.Tone, Corner = 4 };
        // A row has room for one word.
        _button.Text = look.Button.Split(' ')[0];
        var invited = duel.CurrentState == PingPongRelationship.State.Invited;
        _slideIcon.Kind = invited ? MaterialIconKind.CloseThick : MaterialIconKind.BellOff;
        _slideLabel.Text = invited ? "Decline" : "Mute";
        var panel = Node.FindParent<AsyncGamesPanel>();
        _slideRow.Init(() =>
        {
            if (invited)
                panel?.OnRelationshipDeclined(duel);
            else
                panel?.MutePlayer(duel);
        });
    }

    /// <summary>
    /// Position 0 gives a coral background with ink signs, position 1 the plain row colour for
    /// both. Styles are only replaced when the position has changed.
    /// </summary>
    protected override void OnFrame()
    {
        var position = _slideRow.NormalizedLockPosition;
        if (position == _shownPosition)
            return;
        _shownPosition = position;
        _slideIcon.Color = _slideLabel.Color = Rgba.Lerp(IconLocked, IconDefault, position);
        _slideBackground.Style = Styles.Row with { Fill = Rgba.Lerp(SlideBackgroundLocked, SlideBackgroundDefault, position) };
    }

    [Template("Injected/Widgets/PVP/PingPongRelationshipListItem_Row")]
    private static Node Build()
    {
        var node = new Node("Duel");
        node.Box.Size = new(Look.Content, Height);
        var row = node.Add<PingPongRelationshipRowItem>();
        row._slideBackground = node.AddBox(Styles.Row);
        node.Add<Mask>().Corner = Styles.Row.Corner;
        // The option takes the last 150 pixels of the width. It is added before the face, which
        // covers it until the row is swiped.
        var option = node.Put("Option", Look.Content - Option, 0, Option, Height);
        option.Add<TapArea>();
        row._slideIcon = option.Sign(MaterialIconKind.BellOff, Look.Row, 55, 20, 40);
        row._slideLabel = option.Text("", TextStyle.SmallButton, 0, 62, Option, 32, Align.Middle).OneLine();

        var face = node.Put("Face", 0, 0, Look.Content, Height);
        // Shadow on the options below the row.
        face.AddBox(Styles.Row with { Shadow = Styles.ButtonShadow with { Y = 0 } });
        // 112 - 40 leaves an edge 72 high, with 20 free above and below.
        row._edge = face.Put("Edge", 0, 20, 8, Height - 40).AddBox(new BoxStyle { Fill = Look.Gold, Corner = 4 });
        row._opponent = Avatar.On(face.Put("Opponent", 22, 16, 76, 76), "avatars/default-player");
        row._nameLabel = face.Text("", TextStyle.Name, 212, 12, 300, 32).OneLine();
        var title = face.Text("", TextStyle.Label, 212, 43, 300, 28).Tone(Look.Mist).OneLine();
        row._minigameWidget = DuelGameWidget.On(face.Put("Game", 122, 20, 72, 72), title);
        row._messageLabel = face.Text("", TextStyle.SmallButton.At(21), 212, 72, 300, 28).OneLine();
        row._button = face.AddButton("Choose", ButtonKind.Primary, 526, 24, 158, 64);
        row._slideRow = SlideRow.On(node, face, option.Add<ClickReaction>());
        return node;
    }
}
