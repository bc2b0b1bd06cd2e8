/*
 * Shows a division's lamp, name, XP bonus and up to four reward tiers with the places they cover.
 * Build creates four rows once, and Init fills them from the division and hides those without a
 * tier.
 */
using System.Globalization;

namespace Velmora;

/// <summary>The rewards of another division.</summary>
[Screen("Leagues")]
public sealed class LeagueDivisionInfoPopup : Popup
{
    private const int Tiers = 4;

    /// <summary>
    /// Shares its index with _ranks and _amounts: entry i of all three belongs to the same row.
    /// </summary>
    private readonly LeaguesChestWidget[] _chests = new LeaguesChestWidget[Tiers];
    private readonly Label[] _ranks = new Label[Tiers],
        _amounts = new Label[Tiers];
    private LeagueLampWidget _lamp = null!;
    private Label _name = null!,
        _bonus = null!;

    public void Init(Leagues.LeagueDivision division)
    {
        _lamp.division = division;
        _name.Text = division.name;
        var bonus = division.perk?.xpBonus ?? 0;
        _bonus.Text =
            bonus > 0
                ? $"+{(bonus * 100).ToString("N0", CultureInfo.CurrentCulture)}% {Wallet.Xp.TextSprite} for every game"
                : "Here it begins";
        // The last place covered by the tiers so far. Tiers with minRank 1, 3 and 10 read Place 1,
        // Places 2 to 3 and Places 4 to 10, which requires them to be sorted from the best place
        // down.
        var above = 0;
        for (var i = 0; i < Tiers; i++)
        {
            var tier = division.rewardTiers.ElementAtOrDefault(i);
            // The chest has a node of its own inside the row, so its parent is the whole row with
            // its texts.
            _chests[i].Node.Parent!.On = tier != null;
            if (tier == null)
                continue;
            _chests[i].rewardTier = tier;
            _ranks[i].Text = tier.minRank == above + 1 ? $"Place {tier.minRank}" : $"Places {above + 1} to {tier.minRank}";
            _amounts[i].Text = LeaguesRewardWidget.Amount(tier);
            above = tier.minRank;
        }
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<LeagueDivisionInfoPopup>(926, out var card);
        popup._lamp = LeagueLampWidget.On(card.Put("Lamp", 195, -90, 260, 260));
        popup._lamp.Shine();
        popup._name = card.Text("", TextStyle.Hero, 40, 176, 570, 84, Align.Middle).Shrink(40);
        popup._bonus = card.Text("", TextStyle.Body.At(27), 40, 266, 570, 44, Align.Middle).Tone(Look.Mist);
        // The bonus line contains a sprite tag for the XP icon, which needs rich text.
        popup._bonus.Rich = true;
        for (var i = 0; i < Tiers; i++)
        {
            // Rows start at 334 and follow every 108, so the fourth ends at 754, above the button
            // at 790.
            var row = card.AddRow("Reward", 48, 334 + i * 108, 554, 96);
            popup._chests[i] = LeaguesChestWidget.On(row.Put("Chest", 20, 14, 68, 68));
            popup._ranks[i] = row.Text("", TextStyle.Name, 110, 0, 260, 96).OneLine();
            popup._amounts[i] = row.Text("", TextStyle.Number.At(38), 350, 0, 180, 96, Align.End).Tone(Look.Gold);
            popup._amounts[i].Rich = true;
        }
        card.AddButton("Got it", ButtonKind.Primary, 48, 790, 554, 88).Clicked += () => popup.Close();
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
