namespace Velmora;

/// <summary>A row of a game's board. Only the player's own has a ground.</summary>
public sealed class MinigameRankWidget : AbstractLeaderboadCell<MinigameLeaderboardData>
{
    public const float Height = 120;
    private static readonly BoxStyle NoGround = new() { Fill = Rgba.Clear };

    [WidgetPool("Minigame/MinigameRankWidget")]
    public sealed class Factory : WidgetFactory<MinigameRankWidget>;

    private SpritePicture _medalPicture = null!;

    protected override string FormatScore(MinigameLeaderboardData entry) => VelmoraPrefs.FormatScoreForDisplay(entry.score ?? 0);

    public override void Refresh()
    {
        base.Refresh();
        _background.Style = isLocalPlayer ? Styles.OwnRow : NoGround;
        _score.Color = Data!.Rank == 1 ? Look.Gold : Look.Cream;
    }

    protected override void ShowMedal(int rank)
    {
        base.ShowMedal(0);
        // The number is on the medal.
        _rank.Node.On = rank == 0;
        _medalPicture.Node.On = rank > 0;
        if (rank > 0)
            _medalPicture.Key = $"icons/medal-{rank}";
    }

    [Template("Injected/Widgets/Minigame/MinigameRankWidget")]
    private static Node Build()
    {
        var row = Build<MinigameRankWidget>(Height, 96);
        row._medalPicture = row._background.Node.Sprite("icons/medal-1", 8, 10, 100, 100);
        return row.Node;
    }
}
