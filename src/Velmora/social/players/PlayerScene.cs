namespace Velmora;

/// <summary>The player's decorated face on the chosen background, for the top of profiles.</summary>
public sealed class PlayerScene : Component
{
    private static readonly Rgba[] Evenings = ["#6F82FF", "#F0628C", "#2FB8A6", "#F5A12C"];

    private PlayerDisplayWidget _player = null!;
    private Scenery _evening = null!;

    /// <summary>The face, for taps.</summary>
    public ClickReaction Face { get; private set; } = null!;

    public void Show(IPlayer player)
    {
        _evening.Tone = Evenings[player.velmoraID.Length == 0 ? 0 : player.velmoraID[^1] % Evenings.Length];
        _player.RepresentedPlayer = player;
        _player.UpdateUI();
    }

    /// <param name="corner">Radius of the upper corners.</param>
    /// <param name="below">Colour that the background fades into.</param>
    /// <param name="face">Position and size of the face.</param>
    public static PlayerScene On(Node node, float corner, Rgba below, (float X, float Y, float Side) face)
    {
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        // Higher than the node, so that only the upper corners are visible.
        var card = node.Put("Card", 0, 0, width, height + 2 * corner);
        card.Add<Mask>().Corner = corner;
        var window = card.Put("Window", 0, 0, width, height);
        window.Add<Mask>();
        var scene = node.Add<PlayerScene>();
        scene._evening = (Scenery)window.Put("Evening", 0, 0, width, height).Add(new Scenery { Raised = 0.1f });
        var background = window.Put("Background", 0, 0, width, height);
        window.Put("Fade", 0, height - 130, width, 130).AddBox(new BoxStyle { Fill = below.WithAlpha(0), FillTo = below }).Hits = false;
        node.Put("Seam", 0, height - 2, width, 4).AddBox(new BoxStyle { Fill = below }).Hits = false;
        var place = node.Put("Face", face.X, face.Y, face.Side, face.Side);
        scene._player = PlayerDisplayWidget.On(place);
        scene._player.Introduces = true;
        scene._player.SetBackgroundAnchor(background);
        scene.Face = place.Add<ClickReaction>();
        return scene;
    }
}
