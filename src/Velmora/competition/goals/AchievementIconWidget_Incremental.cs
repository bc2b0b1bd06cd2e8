/*
 * Draws a goal as a badge with its target number on a coloured plate, with stars for some numbers.
 * Setup passes the goal's count to ApplyCount, which looks up the colours. The subclasses differ
 * only in badge picture and pool: each has a template method that calls the shared Build with its
 * own type.
 */
namespace Velmora;

/// <summary>A badge with the number to reach. Higher numbers have more precious colours.</summary>
public abstract class AchievementIconWidget_Incremental : AchievementIconWidget
{
    public sealed record ColorConfig(int count, Rgba textColor, Rgba fillColor, bool showStars = false);

    /// <summary>
    /// ApplyCount looks for an exact count, not for a range, so a new goal size needs its own entry
    /// here. The first entry also serves as the fallback and must stay first.
    /// </summary>
    private static readonly ColorConfig[] _colorConfigs =
    [
        new(0, Look.Ink, Look.Cream),
        new(10, Look.Ink, Look.Mint),
        new(25, Look.Ink, Look.Gold),
        new(50, Look.Ink, Look.Gold, showStars: true),
        new(100, Look.Ink, Look.Coral, showStars: true),
        new(200, Look.Ink, Look.Coral, showStars: true),
        new(250, Look.Ink, Look.Sky, showStars: true),
        new(365, Look.Ink, Look.Sky, showStars: true),
        new(500, Look.Ink, Look.Sky, showStars: true),
        .. new[] { 1000, 2500, 5000, 10_000, 15_000, 25_000 }.Select(many => new ColorConfig(
            many,
            Look.Cream,
            Look.VioletLip,
            showStars: true
        )),
    ];

    private Label _countLabel = null!;
    private Box _fillGraphic = null!;
    private Node _starsGroup = null!;

    public override void Setup(AchievementManager.AchievementConfig achievement)
    {
        base.Setup(achievement);
        ApplyCount(achievement.details.count);
    }

    public void ApplyCount(int count)
    {
        // A count of 30 has no entry and gets the cream plate without stars, although 25 and 50
        // are gold.
        var look = Array.Find(_colorConfigs, config => config.count == count) ?? _colorConfigs[0];
        _countLabel.Text = $"{count:N0}";
        _countLabel.Color = look.textColor;
        // A goal of 1 needs no number.
        _fillGraphic.Node.On = count > 1;
        // The style is replaced as a whole, so the corner from Build has to be repeated.
        _fillGraphic.Style = new BoxStyle
        {
            Fill = look.fillColor,
            Corner = 16,
            Shadow = Styles.ButtonShadow,
        };
        // Set in both directions, because a reused icon may still show the stars of an earlier
        // goal.
        _starsGroup.On = look.showStars;
    }

    /// <summary>
    /// Puts the shared parts on a new node and stores them in the fields that ApplyCount uses. The
    /// node is named after the concrete type.
    /// </summary>
    protected static Node Build<T>(string badge)
        where T : AchievementIconWidget_Incremental, new()
    {
        var icon = On<T>(typeof(T).Name);
        icon.Node.Sprite("badges/" + badge, 0, 0, Side, Side);
        var plate = icon.Node.Put("Count", 36, 108, 76, 38);
        icon._fillGraphic = plate.AddBox(new BoxStyle { Corner = 16 });
        icon._countLabel = plate.Text("", TextStyle.Number.At(28), 10, 0, 56, 38, Align.Middle).OneLine().Shrink(20);
        icon._starsGroup = icon.Node.Fill("Stars");
        icon._starsGroup.Sprite("icons/star", 2, 104, 40, 40);
        icon._starsGroup.Sprite("icons/star", 106, 104, 40, 40);
        return icon.Node;
    }
}

public sealed class AchievementIconWidget_IncrementalCompletePvp : AchievementIconWidget_Incremental
{
    /// <summary>
    /// The nested Factory of AchievementIconWidget is inherited too, hence "new". That one chooses
    /// among the icon types, this one creates only this type.
    /// </summary>
    [WidgetPool("Achievements/AchievementIconWidget_IncrementalCompletePvp", 3)]
    public new sealed class Factory : WidgetFactory<AchievementIconWidget_IncrementalCompletePvp>;

    [Template("Injected/Widgets/Achievements/AchievementIconWidget_IncrementalCompletePvp")]
    private static Node Build() => Build<AchievementIconWidget_IncrementalCompletePvp>("duel");
}

/// <summary>
/// Setup and ApplyCount are inherited, so a change to the plate or its colours belongs in the base
/// class.
/// </summary>
public sealed class AchievementIconWidget_IncrementalWinPvp : AchievementIconWidget_Incremental
{
    [WidgetPool("Achievements/AchievementIconWidget_IncrementalWinPvp", 3)]
    public new sealed class Factory : WidgetFactory<AchievementIconWidget_IncrementalWinPvp>;

    [Template("Injected/Widgets/Achievements/AchievementIconWidget_IncrementalWinPvp")]
    private static Node Build() => Build<AchievementIconWidget_IncrementalWinPvp>("win");
}

public sealed class AchievementIconWidget_IncrementalTournament : AchievementIconWidget_Incremental
{
    [WidgetPool("Achievements/AchievementIconWidget_IncrementalTournament", 1)]
    public new sealed class Factory : WidgetFactory<AchievementIconWidget_IncrementalTournament>;

    /// <summary>
    /// The type argument selects the generic Build of the base class, not this method.
    /// </summary>
    [Template("Injected/Widgets/Achievements/AchievementIconWidget_IncrementalTournament")]
    private static Node Build() => Build<AchievementIconWidget_IncrementalTournament>("tournament");
}

/// <summary>
/// Its target is also details.count, formatted with group separators: 1000 becomes "1,000" in an
/// English culture.
/// </summary>
public sealed class AchievementIconWidget_IncrementalReferrals : AchievementIconWidget_Incremental
{
    [WidgetPool("Achievements/AchievementIconWidget_IncrementalReferrals", 1)]
    public new sealed class Factory : WidgetFactory<AchievementIconWidget_IncrementalReferrals>;

    [Template("Injected/Widgets/Achievements/AchievementIconWidget_IncrementalReferrals")]
    private static Node Build() => Build<AchievementIconWidget_IncrementalReferrals>("friends");
}
