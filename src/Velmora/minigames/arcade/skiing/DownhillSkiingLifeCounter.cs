namespace Velmora;

/// <summary>A row of heads; a lost one pales.</summary>
public sealed class DownhillSkiingLifeCounter : Component
{
    private const float Pitch = 58,
        Fade = 1;
    private static readonly Rgba _lostColor = Look.Coral.WithAlpha(0.5f),
        _lifeGainedColor = Rgba.White;

    private readonly List<SpritePicture> _lives = [];
    private int _livesRemaining = 3;

    public int LivesRemaining
    {
        get => _livesRemaining;
        set
        {
            value = Math.Clamp(value, 0, _lives.Count);
            if (value < _livesRemaining)
                Show(_lives[_livesRemaining - 1], _lostColor, Ease.InBack);
            else if (value > _livesRemaining)
                Show(_lives[_livesRemaining], _lifeGainedColor, Ease.OutBack);
            _livesRemaining = value;
        }
    }

    private static void Show(SpritePicture life, Rgba color, Ease ease)
    {
        Tweens.Kill(life);
        life.ColorTo(color, Fade).Ease(ease);
        life.Node.PunchScale(0.4f, 0.5f, 4);
    }

    public void Initialize(int maxLivesPossible)
    {
        foreach (var life in _lives)
            life.Node.Destroy();
        _lives.Clear();
        for (var i = 0; i < maxLivesPossible; i++)
            _lives.Add(Node.Sprite("ski/life", 14 + i * Pitch, 8, 52, 52));
        Node.Box.Width = 22 + maxLivesPossible * Pitch;
        _livesRemaining = maxLivesPossible;
    }

    public static DownhillSkiingLifeCounter Build(Node board)
    {
        var node = board.Put("Lives", Look.Margin, 112, 196, 68);
        // It grows to the right.
        (node.Box.Pivot, node.Box.Place) = (new(0, 1), new(Look.Margin, -112));
        node.Dress(Styles.Capsule with { Corner = 26 }).Hits = false;
        return node.Add<DownhillSkiingLifeCounter>();
    }
}
