/*
 * Keeps the number of lives and draws one heart for each. Initialize must run first, since it sets
 * the upper limit and creates the hearts that the setter and the warning index. After that,
 * changing LivesRemaining recolours the affected heart and switches the glow.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Shows the lives as hearts. With the last one the edge of the screen glows.</summary>
public sealed class ArcadeSurvivorLifeCounter : Component
{
    /// <summary>Maximum number of hearts that fit.</summary>
    public const int Most = 6;

    private const float _animationTime = 0.2f,
        Side = 34,
        Pitch = 36,
        Width = 128,
        Inset = 10;

    private static readonly Rgba _lostColor = Rgba.White.WithAlpha(0.35f),
        _lifeGainedColor = Rgba.White;

    private readonly List<SpritePicture> _lives = [];
    private OpacityGroup _lastLifeWarningOverlay = null!;
    private int _maxLivesPossible,
        _livesRemaining;

    /// <summary>From 0 to the number at the start.</summary>
    public int LivesRemaining
    {
        get => _livesRemaining;
        set
        {
            // A life gained at full health is cut back to the maximum and ends at the next check,
            // without animation.
            value = Math.Clamp(value, 0, _maxLivesPossible);
            if (value == _livesRemaining)
                return;
            var gained = value > _livesRemaining;
            // Only one heart changes, so callers go up or down by one. From 3 to 2 it is the heart
            // at index 2, and from 2 to 3 the same one again.
            var heart = _lives[gained ? _livesRemaining : _livesRemaining - 1];
            _livesRemaining = value;
            heart.ColorTo(gained ? _lifeGainedColor : _lostColor, _animationTime);
            heart.Node.PunchScale(0.4f, 0.35f, 2, 0.5f);
            // Also switches the glow off when the last life is lost or a second one is regained.
            Warn(value == 1);
        }
    }

    public void Initialize(int maxLivesPossible)
    {
        (_maxLivesPossible, _livesRemaining) = (maxLivesPossible, maxLivesPossible);
        foreach (var heart in _lives)
            heart.Node.Destroy();
        _lives.Clear();
        // Up to three hearts keep the full pitch of 36. Six share 108 units, so the pitch is 18
        // and each heart is 17 wide at unchanged height. The count must be at least 1, which the
        // game's config ensures.
        var pitch = MathF.Min(Pitch, (Width - 2 * Inset) / maxLivesPossible);
        for (var i = 0; i < maxLivesPossible; i++)
        {
            var heart = Node.Sprite("survivor/life", Inset + i * pitch + 1, 19, Side * pitch / Pitch, Side);
            heart.Hits = false;
            _lives.Add(heart);
        }
    }

    public void HideWarning() => Warn(false);

    private void Warn(bool on)
    {
        _lastLifeWarningOverlay.FadeTo(on ? 1 : 0, _animationTime);
        _lives[0].Node.Breathe(on, 1.25f, 0.6f);
    }

    internal static ArcadeSurvivorLifeCounter Build(Node board)
    {
        var glow = board.Fill("LastLife");
        var picture = glow.Add<SpritePicture>();
        (picture.Key, picture.KeepAspect, picture.Hits) = ("survivor/last-life", false, false);
        var node = board.Put("Lives", 111, 24, Width, 72);
        node.AddBox(GameControllerView.Plate).Hits = false;
        var lives = node.Add<ArcadeSurvivorLifeCounter>();
        // The glow fills the board outside the counter's own node, so it needs its own group to
        // fade.
        lives._lastLifeWarningOverlay = glow.Add<OpacityGroup>();
        lives._lastLifeWarningOverlay.Alpha = 0;
        return lives;
    }
}
