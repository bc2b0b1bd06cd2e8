/*
 * Draws a head and a hat for each life and animates an icon when LivesRemaining changes. Build
 * makes the board, then Initialize must fill the row, because the setter indexes into the icons
 * made there. Lives are counted from the left, so the rightmost lit one fades first.
 */
namespace Velmora;

/// <summary>Shows the lives as a row of heads with the skier's hat. Lost lives fade.</summary>
public sealed class DownhillSkiingLifeCounter : Component
{
    private const float Pitch = 58,
        Fade = 1;
    private static readonly Rgba _lostColor = Look.Coral.WithAlpha(0.5f),
        _lifeGainedColor = Rgba.White;

    private readonly List<(SpritePicture Head, SpritePicture Hat)> _lives = [];
    private Rgba _hatColor;
    private int _livesRemaining = 3;

    public int LivesRemaining
    {
        get => _livesRemaining;
        set
        {
            value = Math.Clamp(value, 0, _lives.Count);
            // One assignment animates one icon: going from 3 to 2 fades index 2, and going back to
            // 3 lights index 2 again.
            if (value < _livesRemaining)
                Show(_lives[_livesRemaining - 1], _lostColor, _lostColor, Ease.InBack);
            else if (value > _livesRemaining)
                Show(_lives[_livesRemaining], _lifeGainedColor, _hatColor, Ease.OutBack);
            _livesRemaining = value;
        }
    }

    private static void Show((SpritePicture Head, SpritePicture Hat) life, Rgba head, Rgba hat, Ease ease)
    {
        Tweens.Kill(life.Head);
        Tweens.Kill(life.Hat);
        life.Head.ColorTo(head, Fade).Ease(ease);
        life.Hat.ColorTo(hat, Fade).Ease(ease);
        life.Head.Node.PunchScale(0.4f, 0.5f, 4);
    }

    public void Initialize(int maxLivesPossible, Rgba hatColor)
    {
        _hatColor = hatColor;
        // Each hat is a child of its head and goes with it.
        foreach (var life in _lives)
            life.Head.Node.Destroy();
        _lives.Clear();
        for (var i = 0; i < maxLivesPossible; i++)
        {
            var head = Node.Sprite("ski/life", 14 + i * Pitch, 8, 52, 52);
            var hat = head.Node.Fill("Hat").Picture("ski/life-hat");
            hat.Color = hatColor;
            _lives.Add((head, hat));
        }
        // Three lives give 22 + 3 * 58 = 196. The last head ends at 182, which leaves the same 14
        // as on the left.
        Node.Box.Width = 22 + maxLivesPossible * Pitch;
        // Sets the field and not the property, so a new row appears without animation.
        _livesRemaining = maxLivesPossible;
    }

    public static DownhillSkiingLifeCounter Build(Node board)
    {
        var node = board.Put("Lives", Look.Margin, 112, 196, 68);
        // The pivot is on the left, so that the row grows to the right.
        (node.Box.Pivot, node.Box.Place) = (new(0, 1), new(Look.Margin, -112));
        node.AddBox(GameControllerView.Plate).Hits = false;
        return node.Add<DownhillSkiingLifeCounter>();
    }
}
