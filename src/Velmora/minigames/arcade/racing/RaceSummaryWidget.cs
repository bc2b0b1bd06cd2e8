/*
 * Builds the result page of a race from a sign for the total, a row for each shown lap and a row
 * for the bonus. New creates the page with the sign, and Setup then chooses the laps, places the
 * rows above the button and starts the display with Play. LapTimeWidget makes both kinds of row on
 * a common base, and Checks paints the flag pattern on the sign.
 */
using System.Globalization;
using Material.Icons;

namespace Velmora;

/// <summary>Results of a race: the total, and below it the laps with the last one on top.</summary>
public sealed class RaceSummaryWidget : GameSummary
{
    private const float Width = 670,
        Pitch = 84,
        ButtonAt = 1352;
    /// <summary>
    /// Nine laps and the bonus take 10 * 84 = 840, so the rows start at 1352 - 840 = 512, below the
    /// sign that ends at 460. A tenth lap would start at 428 and overlap it.
    /// </summary>
    private const int MaxLaps = 9;

    private static readonly BoxStyle Sign = new()
    {
        Fill = Look.Well,
        Corner = 36,
        Border = 8,
        BorderColor = Look.Cream,
        Shadow = Styles.PopupShadow,
    };

    public static RaceSummaryWidget New(Node page)
    {
        var summary = New<RaceSummaryWidget>(page, 287, ButtonAt, Width, Pitch);
        var sign = summary.Node.Put("Total", 75, 130, 600, 330);
        sign.Index = 0;
        sign.AddBox(Sign).Hits = false;
        sign.Put("Upper", 25, 18, 550, 46).Add<Checks>();
        sign.Put("Lower", 25, 266, 550, 46).Add<Checks>();
        return summary;
    }

    public void Setup(IReadOnlyList<MG_CarRacing.LapStats> lapStats, int bonusPoints, int totalPoints, Action continueCallback)
    {
        // Needs at least one lap, as Min throws on an empty list. It looks at all laps, so with
        // more than nine the best one may not be among the rows.
        var best = lapStats.Min(lap => lap.lapTime);
        var shown = lapStats.Reverse().Take(MaxLaps).ToList();
        // One more row than laps, for the bonus. Three laps start at 1352 - 4 * 84 = 1016, so the
        // last row ends just above the button.
        RowsAt = ButtonAt - (shown.Count + 1) * Pitch;
        // A single lap is not marked as best, since there is nothing to compare it with. Laps with
        // equal best times are all marked.
        foreach (var lap in shown)
            Add(LapTimeWidget.New(Node, lap, lapStats.Count > 1 && lap.lapTime == best).CanvasGroup);
        Add(LapTimeWidget.NewBonus(Node, bonusPoints));
        Play(totalPoints, continueCallback);
    }
}

/// <summary>Two rows of a chequered flag.</summary>
public sealed class Checks : PaintedGraphic
{
    private const float Side = 25;

    public Checks() => Hits = false;

    /// <summary>
    /// This property hides the class Look inside Checks, which is why Paint writes Velmora.Look in
    /// full.
    /// </summary>
    protected override object Look => typeof(Checks);

    protected override void Paint(SkiaSharp.SKCanvas canvas, float width, float height)
    {
        using var paint = new SkiaSharp.SKPaint { Color = Velmora.Look.Cream.ToSkColor() };
        // Even columns fill the upper half and odd ones the lower half. At 550 by 46 this gives 22
        // rectangles of 25 by 23.
        for (var i = 0; i * Side < width; i++)
            canvas.DrawRect(i * Side, i % 2 * height / 2, Side, height / 2, paint);
    }
}

/// <summary>A row for one lap, with its number, time and points.</summary>
public sealed class LapTimeWidget : Component
{
    private static readonly BoxStyle Row = new()
    {
        Fill = Look.Night7,
        Corner = 26,
        Border = 4,
        BorderColor = Look.Line,
        Shadow = Styles.ButtonShadow,
    };

    public OpacityGroup CanvasGroup { get; private set; } = null!;

    public static LapTimeWidget New(Node parent, MG_CarRacing.LapStats lap, bool wasBestLap)
    {
        var node = Build(parent, wasBestLap ? Look.Gold : Look.Line, lap.lapPoints, Look.Cream);
        node.Text(lap.lapNumber.ToString(CultureInfo.InvariantCulture) + ".", TextStyle.BigNumber.At(40), 28, 0, 60, 76).Tone(Look.Mist);
        node.Text(RaceTimeWidgetPingPong.TimeOf(lap.lapTime), TextStyle.BigNumber.At(46), 96, 0, 220, 76)
            .Tone(wasBestLap ? Look.Gold : Look.Cream);
        if (wasBestLap)
            node.Sign(MaterialIconKind.Trophy, Look.Gold, 320, 17, 42);
        var row = node.Add<LapTimeWidget>();
        // Build has already added this group, so the lookup must come after it.
        row.CanvasGroup = node.Get<OpacityGroup>()!;
        return row;
    }

    /// <summary>Row for the bonus points, below the laps.</summary>
    public static OpacityGroup NewBonus(Node parent, int points)
    {
        var node = Build(parent, Look.Line, points, Look.Gold);
        node.Sign(MaterialIconKind.Star, Look.Gold, 24, 17, 42);
        node.Text("Bonus", TextStyle.BigNumber.At(40), 96, 0, 240, 76);
        return node.Get<OpacityGroup>()!;
    }

    /// <summary>
    /// Common base of lap and bonus rows. A height of 76 leaves a gap of 8 at the pitch of 84. The
    /// points are aligned to the right, so that their ends line up from row to row.
    /// </summary>
    private static Node Build(Node parent, Rgba border, int points, Rgba tone)
    {
        var node = new Node("Lap", parent);
        node.Box.Size = new(670, 76);
        node.Add<OpacityGroup>();
        node.AddBox(Row with { BorderColor = border }).Hits = false;
        node.Text(VelmoraPrefs.FormatScoreForDisplay(points), TextStyle.BigNumber.At(46), 400, 0, 242, 76, Align.End).Tone(tone);
        return node;
    }
}
