/*
 * Lets the player pick a ball speed and a power percentage in an editor tab, and holds both in
 * read-only properties. Build creates the two rows, OnCreate makes each row write its choice to a
 * property, and Setup copies a config in and refreshes the rows, which must exist by then. Nothing
 * here writes back to the config.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Sets the speed of the ball, and how many plain bricks drop powers.</summary>
[DrawerTab(typeof(BrickBreakerGameLabPanel), 6, "Rules", MaterialIconKind.TuneVertical)]
public sealed class DrawerPanel_BrickBreakerSettings : DrawerPanel
{
    /// <summary>
    /// Indices pair with the labels in Build: 0 is "Slow" and 50000, so reorder both together.
    /// </summary>
    public static readonly float[] SPEED_OPTIONS = [50000, 70000, 100000];
    public static readonly int[] POWERPERCENT_OPTIONS = [0, 15, 30];

    private ChoiceRow _speed = null!,
        _powersPercent = null!;

    /// <summary>Stored values that are not among the options stay until the player chooses another.</summary>
    public float BallSpeed { get; private set; }
    public float RandomPowerPercent { get; private set; }

    public void Setup(MG_brickBreaker.BrickBreakerConfig config)
    {
        (BallSpeed, RandomPowerPercent) = (config.ballSpeed, config.randomPowerPercent);
        ShowChoices();
    }

    protected override void OnActivate() => ShowChoices();

    private void ShowChoices()
    {
        _speed.Choose(Array.IndexOf(SPEED_OPTIONS, BallSpeed));
        // The cast drops a fraction for the search only: 15.5 selects 15, yet the property keeps
        // 15.5. A value without a match gives -1.
        _powersPercent.Choose(Array.IndexOf(POWERPERCENT_OPTIONS, (int)RandomPowerPercent));
    }

    protected override void OnCreate()
    {
        _speed.Listen(i => BallSpeed = SPEED_OPTIONS[i]);
        _powersPercent.Listen(i => RandomPowerPercent = POWERPERCENT_OPTIONS[i]);
    }

    protected internal override void Build()
    {
        _speed = ChoiceRow.On(
            Node,
            "Ball speed",
            0,
            ("Slow", MaterialIconKind.SpeedometerSlow),
            ("Normal", MaterialIconKind.SpeedometerMedium),
            ("Fast", MaterialIconKind.Speedometer)
        );
        _powersPercent = ChoiceRow.Amount(Node, "Surprises in plain bricks", 1);
    }
}
