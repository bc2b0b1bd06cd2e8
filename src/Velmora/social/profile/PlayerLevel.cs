/*
 * Shows the local player's level, the next level and a bar with the XP gained between them. On
 * lays out two badges with the bar in the middle, and ApplyContext fills them from ILocalUser and
 * the level table of IIQXPManager. The player passed in only decides whether the row is visible.
 */
namespace Velmora;

/// <summary>The local player's progress to the next level.</summary>
public sealed class PlayerLevel : Component, IPlayerContextual
{
    /// <summary>
    /// Width of the bar between the badges. It runs from 120 to 566, and the right badge starts at
    /// 582.
    /// </summary>
    private const float Between = 446;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly IIQXPManager _iqXpManager = null!;

    private Label _iqLabel = null!,
        _iqLabelNext = null!,
        _iqLabelXp = null!,
        _iqLabelNextXp = null!,
        _totalLevelXp = null!;
    private Slider _iqProgressXpSlider = null!;

    public void ApplyContext(IPlayer player)
    {
        Node.On = player.isLocalPlayer;
        // Until the level table is loaded, the texts stay as they are and a later call must fill
        // them.
        if (!Node.On || !_iqXpManager.isLoaded)
            return;
        var (level, start) = (_localUser.iq, _iqXpManager.XPTotalForIq(_localUser.iq));
        (_iqLabel.Text, _iqLabelNext.Text) = ($"{level}", $"{level + 1}");
        (_iqLabelXp.Text, _iqLabelNextXp.Text) = ($"{start:N0}", $"{_iqXpManager.XPTotalForIq(level + 1):N0}");
        _totalLevelXp.Text = $"{_localUser.xp:N0}<size=24><color=#55FFE3> XP</color></size>";
        var isLast = _iqXpManager.IsLast(level);
        // The XP label lies on the row and not in the badge, so it needs its own switch.
        _iqLabelNext.Node.Parent!.On = _iqLabelNextXp.Node.On = !isLast;
        // Without a next badge the bar grows into its place and ends at 120 + 542 = 662.
        var room = isLast ? 542 : Between;
        _totalLevelXp.Node.At(120, 12, room, 48);
        _iqProgressXpSlider.Node.At(120, 66, room, 26);
        // Share of the current level: with a start of 1000, 1250 XP and 500 XP to the next level
        // it is 250 / 500 = 0.5. Max avoids a division by zero, and the last level shows a full
        // bar.
        _iqProgressXpSlider.Value = isLast ? 1 : (float)(_localUser.xp - start) / Math.Max(1, _iqXpManager.XPDeltaForIq(level));
    }

    /// <param name="row">A node of 686 by 112 pixels.</param>
    public static void On(Node row)
    {
        var part = row.Add<PlayerLevel>();
        (part._iqLabel, part._iqLabelXp) = End(18);
        (part._iqLabelNext, part._iqLabelNextXp) = End(582);
        part._totalLevelXp = row.Text("", TextStyle.BigNumber.At(40), 120, 12, Between, 48, Align.Middle);
        // ApplyContext writes size and color tags into this label.
        part._totalLevelXp.Rich = true;
        part._iqProgressXpSlider = row.AddBar(120, 66, Between, 26, Look.Mint);

        (Label Level, Label Xp) End(float x)
        {
            var badge = row.Put("Level", x, 16, 86, 50);
            badge.AddBox(
                new BoxStyle
                {
                    Fill = Look.Badge,
                    Corner = 25,
                    Border = 3,
                    BorderColor = Look.Night7,
                }
            );
            return (
                badge.Fill("Number").Write("", TextStyle.SmallButton.At(30), Align.Middle).Tone(Look.Ink),
                row.Text("", TextStyle.Small, x - 8, 70, 102, 28, Align.Middle).Tone(Look.Mist)
            );
        }
    }
}
