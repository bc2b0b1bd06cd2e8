/*
 * Draws one division as a card with a lamp, its XP bonus, an optional mini-game and a path that
 * leads up to the next cell. PopulateCell sets the division first and then everything that depends
 * on it; ShowPlayer afterwards marks the player's own division and lights the bulb on the path.
 * Cells are pooled, so Reset drops the click callback and the mini-game, and PopulateCell
 * overwrites the rest.
 */
using System.Globalization;

namespace Velmora;

/// <summary>A division in the list of all divisions, with its lamp, name and rewards.</summary>
public sealed class LeagueDivisionCell : AbstractInjectableWidget, IPointerClick, IPressable
{
    /// <summary>
    /// Step exceeds Height by 52, the length of the path drawn between two cells.
    /// </summary>
    public const float Height = 232,
        Step = 284;

    [WidgetPool("Leagues/LeagueDivisionCell", 9)]
    public sealed class DivisionCellFactory : WidgetFactory<LeagueDivisionCell>;

    private readonly List<Node> _dots = [];
    private LeagueLampWidget _divisionWidget = null!;
    private Box _background = null!,
        _backgroundOverlay = null!,
        _bulb = null!;
    private Node _spacer = null!,
        _xpLabel = null!,
        _minigameGroup = null!;
    private Label _rewardLabel = null!,
        _leagueLabel = null!;
    private MiniGameWidget _minigame = null!;
    private Avatar _player = null!;
    private Action<LeagueDivisionCell>? _clickCallback;

    /// <summary>
    /// Held by the lamp alone, so it is null until PopulateCell has run.
    /// </summary>
    public Leagues.LeagueDivision? Division => _divisionWidget.division;

    /// <summary>
    /// Holds one callback; a second call replaces the first. Reset clears it, so it has to be set
    /// again after a cell is reused.
    /// </summary>
    public void NotifyOnClick(Action<LeagueDivisionCell> callback) => _clickCallback = callback;

    void IPointerClick.OnPointerClick(PointerEvent e) => _clickCallback?.Invoke(this);

    /// <param name="showSpacer">Show the path to the division above.</param>
    public void PopulateCell(Leagues.LeagueDivision divisionData, bool showSpacer)
    {
        // Has to come first, since ShowPlayer and RefreshMinigameWidget below read the division
        // back from the lamp.
        _divisionWidget.division = divisionData;
        _backgroundOverlay.Style = new BoxStyle { Fill = divisionData.mainColor.WithAlpha(0.45f), Corner = 350 };
        _spacer.On = showSpacer;
        _leagueLabel.Text = divisionData.name;
        _leagueLabel.Color = _rewardLabel.Color = divisionData.fontColor;
        // The bonus is a fraction: 0.25 is shown as +25%. A division without a perk counts as 0.
        var bonus = divisionData.perk?.xpBonus ?? 0;
        _xpLabel.On = bonus > 0;
        _rewardLabel.Text =
            bonus > 0 ? "+" + (bonus * 100).ToString("N0", CultureInfo.CurrentCulture) + "%"
            : divisionData.rewardTiers is { Length: > 0 } ? "No XP bonus"
            : "No rewards";
        // With a bonus the text starts at 338, to the right of the XP icon; without one it moves
        // to 262, into the icon's place.
        _rewardLabel.Node.At(bonus > 0 ? 338 : 262, 134, 280, 52);
        // Three divisions share a number of dots: ids 0 to 2 show one, 3 to 5 two, and from 9 on
        // all four are lit.
        for (var i = 0; i < _dots.Count; i++)
            _dots[i].On = i <= divisionData.id / 3;
        // Removes the mark a reused cell may still carry. Callers therefore have to call
        // ShowPlayer after PopulateCell, not before.
        ShowPlayer(null, false);
        RefreshMinigameWidget();
    }

    /// <summary>
    /// Can be called alone when only the mini-game needs a new look, but not before a division is
    /// set if one is to be shown.
    /// </summary>
    public void RefreshMinigameWidget()
    {
        var game = Division?.perk?.minigame;
        _minigameGroup.On = game != null;
        _minigame.MiniGameKey = game;
    }

    /// <summary>Marks the player's own division, and highlights the path up to it.</summary>
    /// <param name="player">The player if this is their division; otherwise null.</param>
    /// <param name="passed">The player is in a higher division.</param>
    public void ShowPlayer(IPlayer? player, bool passed)
    {
        // Needs a division. The style is built from its colours again on each call, so a former
        // selection leaves no trace; WithAlpha(1) keeps the darkened colours opaque.
        var ground = new BoxStyle
        {
            Fill = Division!.background,
            FillTo = (Division.background * 0.78f).WithAlpha(1),
            Corner = 34,
            Lip = 10,
            LipColor = (Division.background * 0.55f).WithAlpha(1),
            Shadow = Styles.CardShadow,
        };
        _background.Style = player == null ? ground : Styles.Selected(ground);
        _player.Node.On = player != null;
        if (player != null)
            _player.Show(player);
        // The bulb sits on the path, so it can be seen only if PopulateCell was told to show the
        // spacer.
        _bulb.Style = passed ? Lit : Unlit;
    }

    private static readonly BoxStyle Unlit = new()
    {
        Fill = Look.Night8,
        Corner = 16,
        Border = 3,
        BorderColor = Look.Line,
    };
    private static readonly BoxStyle Lit = new()
    {
        Fill = "#FFE9B0",
        Corner = 16,
        Glow = Styles.GoldGlow,
    };

    public override void Reset()
    {
        // Without this a reused cell would report its taps to the former owner.
        _clickCallback = null;
        _minigame.MiniGameKey = null;
        _rewardLabel.Text = "";
    }

    [Template("Injected/Widgets/Leagues/LeagueDivisionCell")]
    private static Node Build()
    {
        var node = new Node("LeagueDivisionCell");
        node.Box.Size = new(Look.Content, Height);
        var cell = node.Add<LeagueDivisionCell>();
        // Starts at 232 - 284 = -52, so the path rises from the card's top edge towards the cell
        // above.
        cell._spacer = node.Put("Way", Look.Content / 2 - 16, Height - Step, 32, Step - Height);
        cell._spacer.Put("Wire", 14, 0, 4, Step - Height).AddBox(new BoxStyle { Fill = Look.Line.WithAlpha(0.6f) });
        cell._bulb = cell._spacer.Put("Bulb", 0, 10, 32, 32).AddBox(Unlit);
        var card = node.Put("Card", 0, 0, Look.Content, Height);
        cell._background = card.AddBox(new BoxStyle { Corner = 34, Lip = 10 });
        var side = card.Put("Side", 5, 5, 270, Height - 20);
        side.Add<Mask>().Corner = 28;
        // A corner of 350 turns the square of 700 into a circle. Its right edge lies at -456 + 700
        // = 244, inside the side panel, whose mask cuts off the rest.
        cell._backgroundOverlay = side.Put("Light", -456, -244, 700, 700).AddBox(new BoxStyle { Corner = 350 });
        cell._divisionWidget = LeagueLampWidget.On(card.Put("Lamp", 16, 4, 210, 210));
        cell._leagueLabel = card.Text("", TextStyle.Hero, 262, 34, 290, 84).Shrink(34).OneLine();
        cell._xpLabel = card.Sprite("icons/xp-1", 262, 130, 60, 60).Node;
        cell._rewardLabel = card.Text("", TextStyle.BigNumber.At(46), 338, 134, 280, 52).OneLine();
        // Dots are placed from right to left at 646, 616, 586 and 556, so higher divisions grow
        // the line to the left.
        for (var i = 0; i < 4; i++)
        {
            var dot = card.Put("Dot", 646 - i * 30, 182, 18, 18);
            dot.AddBox(new BoxStyle { Fill = Look.Cream, Corner = 9 });
            cell._dots.Add(dot);
        }
        cell._minigameGroup = card.Put("Game", 440, 116, 88, 88);
        cell._minigame = MiniGameWidget.On<MiniGameWidget>(cell._minigameGroup, 88, words: false);
        cell._player = Avatar.On(card.Put("Player", 552, 30, 120, 120), "avatars/default-player");
        // Only the card shrinks when pressed; the path, a child of the node itself, stays still.
        node.Add<ClickReaction>().Scaled = card;
        return node;
    }
}
