/*
 * Draws a wide promotion with the player's avatar in a frame and party hat, and opens the
 * decoration editor. It extends CarouselCard directly, so it does not tilt or shrink, and a tap
 * opens the editor wherever the card stands.
 */
namespace Velmora;

/// <summary>Promotes decorations, shown on the player's own face.</summary>
public sealed class OrnamentsCarouselCard : CarouselCard
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private Avatar _playerWidget = null!;

    protected override void OnShow() => _playerWidget.Show(_localUser);

    private void OnClick() => _displayManager.PushGeneric<DecorationEditorPanel>();

    public static OrnamentsCarouselCard On(Node node)
    {
        var card = node.Add<OrnamentsCarouselCard>();
        // The layout is computed once from this size, so the caller must size the node first. At a
        // height of 280 the button starts at 178 and ends 30 above the lower edge.
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        node.AddBox(
            new BoxStyle
            {
                Fill = Pair.Store.From,
                FillTo = Pair.Store.To,
                Diagonal = true,
                Corner = 40,
                Shadow = Styles.CardShadow,
                TopLight = 4,
            }
        );
        var light = node.Put("Light", width - 420, 0, 420, height);
        light.Add<Mask>().Corner = 40;
        light.Put("Lamp", -20, -80, 440, 440).Add<Lamp>().Tone = "#FFE08A";
        node.AddTag("Ornaments", Look.Cream, 30, 28, 38);
        node.Text("Dress up", TextStyle.Hero, 30, 76, 380, 86).Shrink(34).Rim(Pair.Store.To);
        // Kept outside the masked light, because the hat reaches 14 above the card: 44 - 58 = -14.
        var dressed = node.Put("Dressed", width - 270, 44, 200, 200);
        card._playerWidget = Avatar.On(dressed.Put("Face", 26, 44, 148, 148), "avatars/default-player");
        dressed.Sprite("decorations/frame-bulbs", -9, 9, 218, 218);
        ActivityCarouselCard.Sway(dressed.Sprite("decorations/hat-party", 47, -58, 106, 106).Node, 0);
        node.AddButton("Look", ButtonKind.Primary, 30, height - 102, 210, 72).Clicked += card.OnClick;
        node.Add<ClickReaction>().Clicked += card.OnClick;
        node.Add<AnimatedFlair>();
        return card;
    }
}
