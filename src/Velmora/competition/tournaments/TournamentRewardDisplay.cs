namespace Velmora;

/// <summary>A prize and the ranks that get it.</summary>
public sealed class TournamentRewardDisplay : Component
{
    private Label _rankLabel = null!;
    private TournamentRewardWidget _rewardDisplay = null!;

    public ITournamentReward? reward
    {
        set => _rewardDisplay.Reward = value;
    }

    /// <param name="previous">The last rank of the next better prize. Equal to the rank to show a single one.</param>
    public void SetRank(int rank, int previous) =>
        _rankLabel.Text = $"{(rank - previous > 1 ? $"{previous + 1}-" : "")}{Ordinal(rank)} place";

    public static string Ordinal(int rank) =>
        rank switch
        {
            0 => "0",
            1 => "1st",
            2 => "2nd",
            3 => "3rd",
            _ => $"{rank}th",
        };

    public void Show(TournamentRewardTier? tier)
    {
        reward = TournamentReward.Of(tier);
        if (tier != null)
            SetRank(tier.minRank, tier.minRank);
        else
            _rankLabel.Text = "";
    }

    /// <summary>Builds the display of the first prize, on a ticket.</summary>
    public static TournamentRewardDisplay Ticket(Node node)
    {
        node.Add<Ticket>();
        return On(node, node.Box.Size.Y * 0.44f, 32, 25, Look.Ink);
    }

    /// <param name="left">X position of the text.</param>
    public static TournamentRewardDisplay On(Node node, float size, float left, float words, Rgba ink)
    {
        var display = node.Add<TournamentRewardDisplay>();
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        display._rankLabel = node.Text("", TextStyle.Name.At(words), left, 0, width * 0.5f - left, height).Tone(ink).OneLine();
        display._rewardDisplay = TournamentRewardWidget.On(node.Put("Prize", width * 0.3f, 0, width * 0.7f - 28, height), size, ink);
        return display;
    }
}
