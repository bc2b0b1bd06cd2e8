/*
 * A card over a dimmed page that explains the leagues in three rows. On builds it hidden; it
 * appears when shouldShow allows it or when Open is called, and fades in through OnShow. The
 * button stores that the player has seen it, fades the card out and then switches the node off.
 */
namespace Velmora;

/// <summary>Explains how leagues work: automatically on the first visit, later on request.</summary>
public sealed class FTUE_LeaguesExplanation : BaseConditionalOverlay
{
    private const string Seen = "Leagues_Tutorial";
    private const float FadeTime = 0.25f;

    [Inject]
    private readonly Leagues _leagues = null!;

    private OpacityGroup _canvasGroup = null!;

    public FTUE_LeaguesExplanation() => overlayType = OverlayTypes.FTUE_Leagues;

    /// <summary>
    /// Both a missing and an empty history count as new to the leagues. One past entry is enough to
    /// keep the card from opening by itself, even if the stored mark is still 0.
    /// </summary>
    public override bool shouldShow =>
        base.shouldShow
        && _leagues.areUnlocked
        && _leagues.LocalLeagueData?.history is not { Count: > 0 }
        && VelmoraPrefs.Store.GetInt(Seen) == 0;

    /// <summary>
    /// Skips shouldShow, so the card can be read again after the mark is stored.
    /// </summary>
    public void Open() => Node.On = true;

    protected override void OnShow()
    {
        Tweens.Kill(_canvasGroup);
        _canvasGroup.FadeTo(1, FadeTime).From(0);
    }

    private void OnClick_Continue()
    {
        // Stored before the fade, so the card counts as seen even if the app is closed during it.
        VelmoraPrefs.Store.Set(Seen, 1);
        // The node stays on until the fade ends; switched off at once, it would vanish without
        // one.
        _canvasGroup.FadeTo(0, FadeTime).OnEnd(() => Node.On = false);
    }

    public static FTUE_LeaguesExplanation On(Node page)
    {
        var node = page.Fill("Explanation");
        var step = node.Add<FTUE_LeaguesExplanation>();
        step._canvasGroup = node.Add<OpacityGroup>();
        node.Add<CanvasLayer>().Order = 4;
        node.Fill("Dimmer").AddBox(Styles.Dimmer);
        var card = new Node("Card", node);
        card.Box.Size = new(650, 860);
        card.AddBox(Styles.Popup);
        card.Text("A week in the leagues", TextStyle.Title.At(56), 30, 44, 590, 70, Align.Middle).Shrink(36);
        var lines = new[]
        {
            ("xp-3", "Play anything", "All XP you earn are league points."),
            ("trophy", "Rise", "Whoever stands above the green line goes up on Monday."),
            ("chest-gold", "Open your chest", "A better place brings more."),
        };
        for (var i = 0; i < lines.Length; i++)
        {
            var (picture, head, line) = lines[i];
            // Rows start at 150, 334 and 518. The last ends at 682, above the button at 728, so a
            // fourth would not fit.
            var row = card.Put(head, 48, 150 + i * 184, 554, 164);
            row.AddBox(Styles.OwnRow);
            row.Sprite("icons/" + picture, 16, 24, 116, 116);
            row.Text(head, TextStyle.Head.At(36), 150, 26, 388, 44).OneLine();
            row.Text(line, TextStyle.Label.At(22), 150, 74, 388, 64).FromTop();
        }
        card.AddButton("Got it", ButtonKind.Primary, 48, 728, 554, 88).Clicked += step.OnClick_Continue;
        node.On = false;
        return step;
    }
}
