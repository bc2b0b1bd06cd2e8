namespace Velmora;

/// <summary>The chest for a rank of a league.</summary>
public sealed class LeaguesChestWidget : Component
{
    private SpritePicture _chest = null!;

    /// <summary>Sprite and name of a chest. They depend on the last rank that gets it.</summary>
    private static (string Sprite, string Title) Of(Leagues.RewardTier tier) =>
        tier.minRank switch
        {
            1 => ("chest-gold", "Golden Chest"),
            2 => ("chest-purple", "Purple Chest"),
            3 => ("chest-pink", "Pink Chest"),
            10 => ("chest-turquoise", "Turquoise Chest"),
            _ => ("chest-tin", "Tin Chest"),
        };

    public static string TitleOf(Leagues.RewardTier tier) => Of(tier).Title;

    public Leagues.RewardTier rewardTier
    {
        set => _chest.Key = "icons/" + Of(value).Sprite;
    }

    public static LeaguesChestWidget On(Node node)
    {
        var widget = node.Add<LeaguesChestWidget>();
        widget._chest = node.Fill("Chest").Add<SpritePicture>();
        (widget._chest.Key, widget._chest.Hits) = ("icons/chest-tin", false);
        return widget;
    }
}
