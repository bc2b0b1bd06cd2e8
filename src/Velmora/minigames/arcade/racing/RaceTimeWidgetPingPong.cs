/*
 * Shows two plates during a race, one with the lap number and running time and one with the best
 * lap. Build creates the labels, and Setup must run before the first lap to set the counters.
 * UpdateCurrentLapTime then writes the running time, while CompleteLap compares the finished lap
 * with _bestLapTime and moves _currentLap on.
 */
using System.Globalization;
using Material.Icons;

namespace Velmora;

/// <summary>Shows the time of the current lap and the best one.</summary>
public sealed class RaceTimeWidgetPingPong : Component
{
    private Node _lapGroupCurrent = null!,
        _lapGroupBest = null!;
    private Label _lapCountLabel = null!,
        _currentLapLabel = null!,
        _currentLapTimeLabel = null!;
    private Label _bestLapLabel = null!,
        _bestLapTimeLabel = null!;
    private int _lapCount,
        _currentLap;
    /// <summary>
    /// Infinity means that there is no best lap yet, so any finite first time beats it.
    /// </summary>
    private float _bestLapTime = float.PositiveInfinity;

    public void Setup(int lapCount)
    {
        (_lapCount, _currentLap) = (lapCount, 1);
        ResetBestLap();
        _lapCountLabel.Text = "/" + Number(lapCount);
        _currentLapLabel.Text = Number(_currentLap);
        UpdateCurrentLapTime(0);
        _lapGroupCurrent.On = true;
    }

    /// <summary>After the last lap its time stays visible.</summary>
    public void CompleteLap(MG_CarRacing.LapStats lapStats)
    {
        // An equal time does not replace the best lap, so the earlier one stays.
        if (lapStats.lapTime < _bestLapTime)
            SetBestLap(lapStats);
        // With three laps, the first two calls raise the number to 2 and 3. The third call keeps
        // the 3 and writes the exact time of the lap over the last running time.
        if (_lapCount == _currentLap || _lapCount == 1)
            UpdateCurrentLapTime(lapStats.lapTime);
        else
            _currentLapLabel.Text = Number(++_currentLap);
    }

    private void SetBestLap(MG_CarRacing.LapStats lapStats)
    {
        _bestLapTime = lapStats.lapTime;
        _bestLapLabel.Text = Number(lapStats.lapNumber);
        _bestLapTimeLabel.Text = TimeOf(lapStats.lapTime);
        _lapGroupBest.On = true;
    }

    /// <summary>
    /// The labels keep their old text, which does not show because the plate is hidden. SetBestLap
    /// fills them before it shows the plate again.
    /// </summary>
    private void ResetBestLap()
    {
        _lapGroupBest.On = false;
        _bestLapTime = float.PositiveInfinity;
    }

    public void UpdateCurrentLapTime(float lapTime) => _currentLapTimeLabel.Text = TimeOf(lapTime);

    protected override void OnHide() => ResetBestLap();

    /// <summary>
    /// Takes seconds, while the formatter gets milliseconds: 62.5 becomes 62500. The result page
    /// uses this method too, so both show times in the same form.
    /// </summary>
    internal static string TimeOf(float seconds) => FrameworkPrefs.FormattedMilliSeconds(seconds * 1000);

    private static string Number(int number) => number.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// The texts "1" and "/3" stand here until Setup replaces them. The best plate starts hidden,
    /// as its labels are empty before the first finished lap.
    /// </summary>
    internal static RaceTimeWidgetPingPong Build(Node parent)
    {
        var style = GameControllerView.Plate;
        var node = parent.Put("LapClock", 0, 112, Look.Width, 64);
        var clock = node.Add<RaceTimeWidgetPingPong>();
        var current = clock._lapGroupCurrent = node.Put("Current", 25, 0, 384, 64);
        current.AddBox(style).Hits = false;
        current.Sign(MaterialIconKind.Flag, Look.Gold, 16, 13, 38);
        clock._currentLapLabel = current.Text("1", TextStyle.BigNumber.At(46), 62, 0, 28, 64);
        clock._lapCountLabel = current.Text("/3", TextStyle.BigNumber.At(28), 88, 8, 60, 56);
        clock._currentLapTimeLabel = current.Text("", TextStyle.BigNumber.At(46), 150, 0, 216, 64, Align.End);
        var best = clock._lapGroupBest = node.Put("Best", 421, 0, 304, 64);
        best.AddBox(style).Hits = false;
        best.Sign(MaterialIconKind.Trophy, Look.Gold, 16, 15, 34);
        clock._bestLapLabel = best.Text("", TextStyle.Number.At(34), 58, 0, 40, 64).Tone(Look.Gold);
        clock._bestLapTimeLabel = best.Text("", TextStyle.Number.At(34), 96, 0, 190, 64, Align.End).Tone(Look.Gold);
        best.On = false;
        return clock;
    }
}
