/*
 * Shows up to four daily goals on a card, with icon, name and progress, and opens the full page on
 * a tap. On builds the four rows once; Refresh fills them when the card is shown and after update
 * or claim signals. The height follows the number of goals, and Changed tells the owner when it
 * differs, so that the page around it can be laid out again.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A short list of the daily goals. A tap opens the page with all goals.</summary>
public sealed class TodaysGoals : Component
{
    private const int Rows = 4;
    private const float Head = 66,
        RowStep = 50,
        Foot = 16,
        IconSide = 42,
        WidgetSide = 148;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly AchievementIconWidget.Factory _iconFactory = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private readonly List<Row> _rows = [];
    private Node _card = null!;

    private sealed record Row(Node Node, Node Icon, Label Name, Label Count, Node Done)
    {
        /// <summary>
        /// Kept from one refresh to the next, so an icon is replaced only when the row gets another
        /// goal.
        /// </summary>
        public AchievementIconWidget? Picture { get; set; }
    }

    /// <summary>Height of the list; 0 while there are no goals.</summary>
    public float Height { get; private set; }

    /// <summary>
    /// Raised after Height has its new value, and only when the number of visible goals changes,
    /// not for mere progress.
    /// </summary>
    public event Action? Changed;

    protected override void OnShow()
    {
        _signalBus.Subscribe<AchievementUpdateSignal>(Refresh).In(UntilHidden);
        _signalBus.Subscribe<AchievementClaimedSignal>(Refresh).In(UntilHidden);
        Refresh();
    }

    private void Refresh()
    {
        var goals = _achievementManager
            .playerProgress.Select(progress => (Progress: progress, Goal: _achievementManager.getAchievementConfig(progress.key)))
            .Where(goal => goal.Goal is { details.isDailyAchievement: true })
            .Take(Rows)
            .ToList();
        // Runs over the rows, not the goals, so that rows left over from a longer list are
        // switched off.
        for (var i = 0; i < Rows; i++)
        {
            var row = _rows[i];
            row.Node.On = i < goals.Count;
            if (!row.Node.On)
                continue;
            var (progress, goal) = (goals[i].Progress, goals[i].Goal!);
            // With no picture yet the left side is null, which differs from the goal, so the first
            // refresh creates one.
            if (row.Picture?.Achievement != goal)
            {
                row.Picture?.Dispose();
                row.Picture = _iconFactory.Create(row.Icon, goal);
            }
            row.Name.Text = goal.name;
            row.Name.Color = progress.isCompleted ? Look.Mist : Look.Cream;
            // The waiting reward is tested first, because a completed goal would otherwise show no
            // text. A collected goal leaves this blank and shows the check mark instead; an open
            // one reads like 3/5.
            row.Count.Text =
                progress.canCollect ? "Collect"
                : progress.isCompleted ? ""
                : $"{progress.progress}/{Math.Max(1, goal.details.count)}";
            row.Count.Color = progress.canCollect ? Look.Gold : Look.Mist;
            row.Done.On = progress is { isCompleted: true, canCollect: false };
        }
        // Three goals give 66 + 3 * 50 + 16 = 232. With none the height is 0 and the card is
        // hidden.
        var height = goals.Count == 0 ? 0 : Head + goals.Count * RowStep + Foot;
        // Exact comparison works here, since the same number of goals yields the same sum. At the
        // start Height is 0 and the card is off, so an empty list changes nothing.
        if (height == Height)
            return;
        Height = height;
        _card.On = height > 0;
        Changed?.Invoke();
    }

    public static TodaysGoals On(Node node)
    {
        // The width is read once, so the node needs its size before this call.
        var width = node.Box.Size.X;
        var goals = node.Add<TodaysGoals>();
        var card = goals._card = node.Fill("Card");
        card.AddBox(Styles.Card);
        card.On = false;
        var tap = card.Add<ClickReaction>();
        tap.PressScale = 1.02f;
        tap.Clicked += () => goals._displayManager.PushGeneric<AchievementsPanel>();
        card.Text("Today's goals", TextStyle.Head.At(34), 24, 14, width - 120, 46).OneLine();
        card.Sign(MaterialIconKind.ChevronRight, Look.Mist, width - 58, 18, 38);
        for (var i = 0; i < Rows; i++)
        {
            var row = card.Put("Goal", 24, Head + i * RowStep, width - 48, RowStep - 8);
            // The icon is built 148 wide and scaled to 42. Its offset is (42 - 148) / 2 = -53,
            // which puts its centre at 21, the middle of the visible 42.
            var icon = row.Put("Icon", (IconSide - WidgetSide) / 2, (IconSide - WidgetSide) / 2, WidgetSide, WidgetSide);
            icon.Scale = new(IconSide / WidgetSide);
            var name = row.Text("", TextStyle.Strong, 58, 0, width - 230, IconSide).OneLine().Shrink(20);
            var count = row.Text("", TextStyle.Number.At(28), width - 48 - 130, 0, 130, IconSide, Align.End);
            // The check mark may overlap the count label, as it is only on while that text is
            // blank.
            var done = row.Put("Done", width - 48 - 36, 3, 36, 36);
            done.AddBox(new BoxStyle { Fill = Look.Mint, Corner = 18 });
            done.Sign(MaterialIconKind.CheckBold, Look.Ink, 7, 7, 22);
            goals._rows.Add(new(row, icon, name, count, done));
        }
        return goals;
    }
}
