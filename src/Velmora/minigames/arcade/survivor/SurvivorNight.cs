/*
 * Keeps the time of the round and lets the sky follow it. Each step adds to Time, sets the
 * strength of the glow and checks whether a full minute has passed. Announce then shows the words
 * for that minute and, at sunrise, sends up the sun that Build has hidden below the horizon.
 */
namespace Velmora;

/// <summary>The night sky, which grows lighter during the round. The sun rises after three minutes.</summary>
public sealed class SurvivorNight : Component
{
    private const float Minute = 60,
        FirstLight = 30,
        Sunrise = 180,
        RiseTime = 12;
    private const float GlowHeight = 1000,
        SunSize = 420,
        SunPlace = 215,
        Risen = 430,
        WordsPlace = 585;

    private static readonly string[] Words = ["One minute!", "Two minutes!", "Sunrise!", "Four minutes!", "Five minutes!"];

    private static readonly Gradient Light = new(
        [new("#8A6BF0", 0), new("#B877E8", 0.6f), new("#FF9FB6", 1)],
        [new(0, 0), new(0.4f, 0.5f), new(0.95f, 1)]
    );

    private OpacityGroup _glow = null!;
    private Node _sun = null!;
    private Praise _praise = null!;

    internal MG_ArcadeSurvivor _controller = null!;

    /// <summary>Seconds since the start of the round.</summary>
    public float Time { get; internal set; }

    protected override void OnStep()
    {
        // Time stands still while the game loop is not running, so such pauses bring no sunrise
        // nearer.
        if (!_controller.CoreGameLoopRunning)
            return;
        // Comparing whole minutes before and after the step announces each once: 59.99 to 60.01
        // goes from 0 to 1.
        var before = (int)(Time / Minute);
        Time += App.Clock.StepDelta;
        // The glow is 0 until 30 seconds, 0.5 at 105 and full from 180.
        _glow.Alpha = Math.Clamp((Time - FirstLight) / (Sunrise - FirstLight), 0, 1);
        if ((int)(Time / Minute) is var minutes && minutes > before && minutes <= Words.Length)
            Announce(minutes);
    }

    private void Announce(int minutes)
    {
        _praise.Show(Words[minutes - 1], new(0, WordsPlace), 1.6f);
        // Minute 3 gives 180, which equals Sunrise. The third entry of Words must stay in step
        // with that constant.
        if (minutes * Minute != Sunrise)
        {
            _controller.PlaySound("checkpoint");
            return;
        }
        _controller.PlaySound("levelUp");
        _sun.On = true;
        _sun.MoveYTo(_sun.Position.Y + Risen, RiseTime).Ease(Ease.OutSine);
    }

    /// <param name="sky">Its lower edge is the horizon.</param>
    internal static SurvivorNight Build(Node sky, Node board)
    {
        var horizon = sky.PutLow("Horizon", GlowHeight);
        var night = horizon.Add<SurvivorNight>();
        var glow = horizon.Fill("Glow");
        glow.AddBox(new BoxStyle { Gradient = Light }).Hits = false;
        night._glow = glow.Add<OpacityGroup>();
        night._glow.Alpha = 0;
        // The sun starts with its upper edge on the horizon. Rising 430 lifts its 420 units just
        // clear of it.
        night._sun = horizon.Sprite("survivor/sun", SunPlace - SunSize / 2, GlowHeight, SunSize, SunSize).Node;
        night._sun.Get<SpritePicture>()!.Hits = night._sun.On = false;
        night._praise = Praise.Build(board, 70);
        return night;
    }
}
