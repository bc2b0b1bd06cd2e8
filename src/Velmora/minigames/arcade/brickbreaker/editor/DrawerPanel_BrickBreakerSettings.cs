using Material.Icons;

namespace Velmora;

/// <summary>How fast the ball flies, and how much falls out of plain bricks.</summary>
[DrawerTab(typeof(BrickBreakerGameLabPanel), 6, "Rules", MaterialIconKind.TuneVertical)]
public sealed class DrawerPanel_BrickBreakerSettings : DrawerPanel
{
    public static readonly float[] SPEED_OPTIONS = [50000, 70000, 100000];
    public static readonly int[] POWERPERCENT_OPTIONS = [0, 15, 30];

    private Toggle[] _speedSelectionToggles = [], _powersPercentSelectionToggles = [];

    /// <summary>One that is no option stays until the player chooses another.</summary>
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
        Choose(_speedSelectionToggles, Array.IndexOf(SPEED_OPTIONS, BallSpeed));
        Choose(_powersPercentSelectionToggles, Array.IndexOf(POWERPERCENT_OPTIONS, (int)RandomPowerPercent));
    }

    private static void Choose(Toggle[] toggles, int chosen)
    {
        var group = toggles[0].Group!;
        group.MayBeEmpty = true;
        for (var i = 0; i < toggles.Length; i++) toggles[i].SetSilently(i == chosen);
        group.MayBeEmpty = false;
    }

    protected override void OnCreate()
    {
        Listen(_speedSelectionToggles, i => BallSpeed = SPEED_OPTIONS[i]);
        Listen(_powersPercentSelectionToggles, i => RandomPowerPercent = POWERPERCENT_OPTIONS[i]);
    }

    private static void Listen(Toggle[] toggles, Action<int> chosen)
    {
        for (var i = 0; i < toggles.Length; i++)
        {
            var index = i;
            toggles[i].Changed += on =>
            {
                if (on) chosen(index);
            };
        }
    }

    protected internal override void Build()
    {
        _speedSelectionToggles = Row("Ball speed", 8, "Slow", "Normal", "Fast");
        _powersPercentSelectionToggles = Row("Surprises in plain bricks", 196, "None", "Some", "Many");
    }

    private Toggle[] Row(string title, float top, params string[] options)
    {
        var row = Node.Put(title, 0, top, Look.Width, 160);
        row.Text(title, TextStyle.Name, Look.SheetMargin + 4, 4, PropertyRow.Width, 36);
        return PropertyRow.Toggles(row, row.Add<ToggleGroup>(), 52, [.. options.Select(option => (option, default(MaterialIconKind?)))]);
    }
}
