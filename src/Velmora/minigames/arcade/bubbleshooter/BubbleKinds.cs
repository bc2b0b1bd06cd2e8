/*
 * Defines the plain and two-coloured bubbles and the two kinds that change as shots are fired. The
 * changing kinds share a counter: their SetUpShotCompleteAction subscribes CountShot to the game's
 * BubbleShotCompleted event, and CountShot calls Switch whenever the interval is reached. Each
 * kind registers a template under its Key, whose Build makes the node and its art slot; the art
 * and colours arrive later, in ProcessConfig. Set a changing bubble up once, because a second
 * subscription would count every shot twice.
 */
namespace Velmora;

public sealed class BubbleObjectDefault : BubbleObject<BubbleObjectDefault.BubbleObjectDefaultConfig>
{
    public const string Key = "Bubble_Default";

    public sealed class BubbleObjectDefaultConfig : BubbleObjectConfig;

    public override BubbleObjectType BubbleType => BubbleObjectType.DefaultBubble;

    /// <summary>Record of a new plain bubble.</summary>
    public static ConfigurableMinigameAssetInfo New(System.Numerics.Vector2 place, string style, Rgba color) =>
        new()
        {
            key = Key,
            configJson = Json.Write(new BubbleObjectConfig { localPosition = place, artAssetInfo = BubbleArt.Of(Key, style, color) }),
        };

    /// <summary>
    /// Calls the generic Build of BubbleObject, which adds the component and an empty art slot to a
    /// new node.
    /// </summary>
    [Template(Key)]
    private static Node Build() => Build<BubbleObjectDefault>(Key).Node;
}

/// <summary>A bubble of two colours, which connects bubbles of both.</summary>
public sealed class BubbleObjectMultiColored : BubbleObject<BubbleObjectMultiColored.BubbleObjectMultiColoredConfig>
{
    /// <summary>
    /// BubbleArt.KeyOf keeps this key as its own art family, so the art key becomes for example
    /// "BubbleSpecial_MultiColored_Glossy_Visual".
    /// </summary>
    public const string Key = "BubbleSpecial_MultiColored";

    public sealed class BubbleObjectMultiColoredConfig : BubbleObjectConfig;

    public override BubbleObjectType BubbleType => BubbleObjectType.MultiColoredBubble;

    [Template(Key)]
    private static Node Build() => Build<BubbleObjectMultiColored>(Key).Node;
}

/// <summary>A bubble that changes after a number of shots.</summary>
public abstract class ChangingBubble<T> : BubbleObject<T>
    where T : BubbleObjectConfig, new()
{
    /// <summary>
    /// Counts on without a reset; only its remainder by the interval matters.
    /// </summary>
    private int _switchCalledCount;

    protected abstract int SwitchInterval { get; }

    /// <summary>Called after each shot. Bubbles that have left the wall do not count it.</summary>
    protected void CountShot()
    {
        // The order of the tests matters: an inactive bubble does not advance the count, and an
        // interval of zero or less never reaches the division. With an interval of 2, the bubble
        // switches on shots 2, 4 and 6.
        if (ActiveAndEnabled && SwitchInterval > 0 && ++_switchCalledCount % SwitchInterval == 0)
            Switch();
    }

    protected abstract void Switch();
}

/// <summary>A bubble whose shell opens and closes with the shots. It cannot pop while the shell is closed.</summary>
public sealed class BubbleObjectShell : ChangingBubble<BubbleObjectShell.BubbleObjectShellConfig>
{
    public const string Key = "BubbleSpecial_Shell";

    private const float SlideTime = 0.3f;

    public sealed class BubbleObjectShellConfig : BubbleObjectConfig
    {
        /// <summary>Number of shots between two changes.</summary>
        public int switchInterval = 1;
    }

    private Node _left = null!,
        _right = null!;

    public override BubbleObjectType BubbleType => BubbleObjectType.ShellBubble;
    protected override int SwitchInterval => Record.switchInterval;

    public void SetUpShotCompleteAction(MG_BubbleShooter bubbleShooter)
    {
        // The shell starts closed, which matches the halves resting at 0. Until this call the
        // bubble may break.
        DontAllowBreak = true;
        bubbleShooter.BubbleShotCompleted += CountShot;
    }

    protected override void Switch()
    {
        // Flipped before the halves slide, because Slide reads it to choose their target.
        DontAllowBreak = !DontAllowBreak;
        Slide(_left, -1);
        Slide(_right, 1);
    }

    private void Slide(Node half, int side)
    {
        // Ends a slide still under way, so that two tweens do not move the same half.
        Tweens.Kill(half);
        // An open half was switched off at the end of its last slide, so it must be shown again
        // before it can close.
        half.On = true;
        // Closed halves rest at 0. Open ones move by 75 / 2 = 37.5, the left to -37.5 and the
        // right to 37.5, and are then hidden.
        half.MoveXTo(DontAllowBreak ? 0 : side * BubbleArt.Size / 2, SlideTime).OnEnd(() => half.On = DontAllowBreak);
    }

    [Template(Key)]
    private static Node Build()
    {
        var bubble = Build<BubbleObjectShell>(Key);
        var shell = bubble.Node.Fill("Shell");
        // Half the bubble's size as corner radius makes the mask a circle, so the halves vanish at
        // the bubble's edge.
        shell.Add<Mask>().Corner = BubbleArt.Size / 2;
        bubble._left = shell.Fill("Left").Picture("bubbles/shell-left").Node;
        bubble._right = shell.Fill("Right").Picture("bubbles/shell-right").Node;
        return bubble.Node;
    }
}

/// <summary>A bubble that alternates between two colours. The switch on it shows the next one.</summary>
public sealed class BubbleObjectColorSwitcher : ChangingBubble<BubbleObjectColorSwitcher.BubbleObjectColorSwitcherConfig>
{
    public const string Key = "BubbleSpecial_ColorSwitcher";

    public sealed class BubbleObjectColorSwitcherConfig : BubbleObjectConfig
    {
        /// <summary>Number of shots between two changes.</summary>
        public int switchInterval = 1;
    }

    private Rgba _firstColor,
        _secondColor;
    /// <summary>
    /// The first colour goes with the right toggle, so this start value must agree with Build,
    /// which hides the left one.
    /// </summary>
    private bool _isFirstColor = true;
    private SpritePicture _toggleBase = null!;
    private Node _rightToggle = null!,
        _leftToggle = null!;

    public override BubbleObjectType BubbleType => BubbleObjectType.ColourSwitchBubble;
    protected override int SwitchInterval => Record.switchInterval;

    public override async Task ProcessConfig()
    {
        // The base call reads BubbleColor from the art, so it has to finish before the switch can
        // take that colour.
        await base.ProcessConfig();
        _toggleBase.Color = BubbleColor;
    }

    public override void ChangeBubbleColor(Rgba color)
    {
        // Gives body and switch the same colour. Switch therefore sets the switch's colour again
        // after calling this.
        base.ChangeBubbleColor(color);
        _toggleBase.Color = color;
    }

    /// <param name="randomizer">Random numbers of the round, so that both players of a duel see the same colours.</param>
    public void SetUpShotCompleteAction(MG_BubbleShooter bubbleShooter, ISeededRandom randomizer)
    {
        // Needs the colour that ProcessConfig has read, so call this after it.
        _firstColor = BubbleColor;
        List<Rgba> others = [.. bubbleShooter.StartingColors.Where(color => color != _firstColor)];
        // A level with no other colour falls back to the bubble's own, which keeps the list from
        // being empty for the draw below. The bubble then switches without a visible change of
        // colour.
        if (others.Count == 0)
            others = [_firstColor];
        _toggleBase.Color = _secondColor = others[randomizer.Range(0, others.Count)];
        bubbleShooter.BubbleShotCompleted += CountShot;
    }

    protected override void Switch()
    {
        _isFirstColor = !_isFirstColor;
        ChangeBubbleColor(_isFirstColor ? _firstColor : _secondColor);
        // Must follow ChangeBubbleColor, which has just painted the switch in the current colour.
        // The switch has to show the next one.
        _toggleBase.Color = _isFirstColor ? _secondColor : _firstColor;
        (_rightToggle.On, _leftToggle.On) = (_isFirstColor, !_isFirstColor);
    }

    [Template(Key)]
    private static Node Build()
    {
        var bubble = Build<BubbleObjectColorSwitcher>(Key);
        bubble._toggleBase = bubble.Node.Fill("Switch").Picture("bubbles/switch-base");
        bubble._rightToggle = bubble.Node.Fill("Right").Picture("bubbles/switch-right").Node;
        bubble._leftToggle = bubble.Node.Fill("Left").Picture("bubbles/switch-left").Node;
        bubble._leftToggle.On = false;
        return bubble.Node;
    }
}
