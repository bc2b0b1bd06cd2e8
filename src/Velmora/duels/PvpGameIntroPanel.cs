/*
 * Adds both players to the intro of a duel turn, the local player at the top and the opponent at
 * the bottom. The template puts two Corners into the chrome of the base panel. SetOpponent fills
 * the opponent's, while OnShow fills the local one and slides both in, so a new opponent must be
 * set through SetOpponent or the former one stays visible.
 */
namespace Velmora;

/// <summary>The intro of a duel turn, with both players facing each other.</summary>
[Screen("PVP", OnlyFor = typeof(PvpGameController))]
public sealed class PvpGameIntroPanel : MiniGameIntroPanel
{
    private const float SlideTime = 0.25f;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private Corner _localPlayerWidget = null!,
        _opponentWidget = null!;

    public void SetOpponent(IPlayer opponent) => _opponentWidget.Show(opponent, opponent.shortenedName);

    protected override void OnShow()
    {
        _localPlayerWidget.Show(_localUser, "You");
        _localPlayerWidget.SlideIn(-1);
        _opponentWidget.SlideIn(1);
        base.OnShow();
    }

    /// <summary>A large face with the player's name.</summary>
    private sealed record Corner(Node Node, PlayerDisplayWidget Face, Label Name)
    {
        /// <summary>
        /// The two corners mirror each other: the local face spans 36 to 300 with its plate from
        /// 320, the opponent's plate spans 210 to 430 with the face from 450.
        /// </summary>
        public static Corner Build(Node chrome, string name, float y, float faceX, float nameX)
        {
            var corner = chrome.Put(name, 0, y, Look.Width, 264);
            var face = PlayerDisplayWidget.On(corner.Put("Face", faceX, 0, 264, 264));
            var plate = corner.Put("Plate", nameX, 94, 220, 76);
            plate.AddBox(Styles.Capsule).Hits = false;
            return new(corner, face, plate.Fill("Name", 16).Write("", TextStyle.SmallTitle, Align.Middle).OneLine().Shrink(24));
        }

        public void Show(IPlayer player, string name)
        {
            Face.RepresentedPlayer = player;
            Face.UpdateUI();
            // A robot gets level 0, whatever its iq is.
            Face.Node.Get<Avatar>()!.Level = player.isBot ? 0 : player.iq;
            // Make room for a hat below the edge of the screen.
            var dressed = PlayerDisplayWidget.IsDressed(player);
            (Face.Node.Scale, Face.Node.Position) = (new(dressed ? 0.72f : 1), Face.Node.Position with { Y = dressed ? -44 : 0 });
            Name.Text = name;
        }

        /// <summary>
        /// The start lies one screen width away: -1 comes from the left, 1 from the right.
        /// </summary>
        public void SlideIn(int side)
        {
            // Ends a slide that is still running, so that Node.Position below is the resting
            // place. Read halfway, it would leave the corner shifted for good.
            Tweens.Complete(Node);
            Node.MoveTo(Node.Position, SlideTime).From(Node.Position + new System.Numerics.Vector2(side * Look.Width, 0));
        }
    }

    [Template]
    private static Node BuildDuel()
    {
        var root = Build<PvpGameIntroPanel>(top: 330, game: 340, count: 280);
        var panel = root.Get<PvpGameIntroPanel>()!;
        var chrome = panel._chrome.Node;
        panel._localPlayerWidget = Corner.Build(chrome, "You", 32, 36, 320);
        panel._opponentWidget = Corner.Build(chrome, "Opponent", 1220, 450, 210);
        return root;
    }
}
