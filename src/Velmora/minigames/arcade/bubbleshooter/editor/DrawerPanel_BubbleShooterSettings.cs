/*
 * Holds two rules of a round, the share of powers and the treatment of colours, and offers a row
 * of choices for each. `Setup` takes the stored values, the listeners replace them when the player
 * chooses, and the panel's `GenerateConfig` reads the two properties back.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Sets how many plain bubbles become powers in a round, and whether the wall keeps its colours.</summary>
[DrawerTab(typeof(BubbleShooterGameLabPanel), 7, "Rules", MaterialIconKind.TuneVertical)]
public sealed class DrawerPanel_BubbleShooterSettings : DrawerPanel
{
    public static readonly int[] POWERPERCENT_OPTIONS = [0, 15, 30];
    /// <summary>
    /// The order has to match the buttons in `Build`, since a choice arrives as an index. `Warn`
    /// relies on the keeping value being first.
    /// </summary>
    public static readonly string[] COLORCONTROL_OPTIONS = [MG_BubbleShooter.BubbleShooterConfig.KeepColors, "cool", "warm", "random"];

    private ChoiceRow _powersPercent = null!,
        _colorControl = null!;

    /// <summary>Stored values that are not among the options stay until the player chooses another.</summary>
    public float RandomPowerPercent { get; private set; }
    public string ColorControl { get; private set; } = "";

    public void Setup(MG_BubbleShooter.BubbleShooterConfig config)
    {
        (RandomPowerPercent, ColorControl) = (config.randomPowerPercent, config.colorControl);
        ShowChoices();
    }

    protected override void OnActivate()
    {
        ShowChoices();
        Warn();
    }

    private void ShowChoices()
    {
        // `IndexOf` gives -1 for a stored 20, and the property stays 20. The cast drops fractions,
        // so 15.5 shows as 15.
        _powersPercent.Choose(Array.IndexOf(POWERPERCENT_OPTIONS, (int)RandomPowerPercent));
        _colorControl.Choose(Array.IndexOf(COLORCONTROL_OPTIONS, ColorControl));
    }

    protected override void OnCreate()
    {
        _powersPercent.Listen(i => RandomPowerPercent = POWERPERCENT_OPTIONS[i]);
        _colorControl.Listen(i =>
        {
            ColorControl = COLORCONTROL_OPTIONS[i];
            Warn();
        });
    }

    private void Warn()
    {
        // Index 0 keeps the painted colours and -1 is an unlisted value; neither brings the
        // warning.
        if (Array.IndexOf(COLORCONTROL_OPTIONS, ColorControl) > 0)
            ShowToolTip("Choosing a palette will replace your colors");
        else
            HideToolTip();
    }

    protected internal override void Build()
    {
        _powersPercent = ChoiceRow.Amount(Node, "Surprises among plain bubbles", 0);
        _colorControl = ChoiceRow.On(
            Node,
            "Colors",
            1,
            ("Painted", MaterialIconKind.Brush),
            ("Cool", MaterialIconKind.Snowflake),
            ("Warm", MaterialIconKind.WhiteBalanceSunny),
            ("Mixed", MaterialIconKind.Palette)
        );
    }
}
