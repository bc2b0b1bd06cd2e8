/*
 * Shows a game's title, maker and play count, and keeps the count current while visible. Show
 * fetches the counters for a new game, and a signal brings later changes from the cache; both end
 * in Refresh, which words the count.
 */
namespace Velmora;

/// <summary>Maker, description and number of plays on a game's page.</summary>
public sealed class GameDetailsAdvancedWidget : MiniGameAdvancedWidget
{
    /// <summary>Minimum number of plays before a stock game shows it.</summary>
    private const int MIN_STOCK_PLAYS = 10000;

    private static readonly AbbreviatedCountFormat Count = new();

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private Label _playCountLabel = null!;

    public static GameDetailsAdvancedWidget On(Node node)
    {
        var widget = node.Add<GameDetailsAdvancedWidget>();
        var width = node.Box.Size.X;
        widget._gameTitle = node.Text("", TextStyle.Title, 0, 0, width, 70).Shrink(36).OneLine();
        widget.AddMaker(node, 80, width);
        widget._playCountLabel = node.Text("", TextStyle.Body, width - 240, 80, 240, 52, Align.End).Tone(Look.Mist);
        return widget;
    }

    protected override void OnShow()
    {
        base.OnShow();
        // Bound to the time until hiding, so showing the widget again does not pile up
        // subscriptions.
        _signalBus
            .Subscribe<DynamicDetailsUpdatedSignal>(update =>
            {
                // The signal may concern another game, so its id is compared first.
                if (update.GameId == Details?.key)
                    Refresh(MiniGameManager.GetCachedDynamicDetails(update.GameId)!);
            })
            .In(UntilHidden);
    }

    protected override async void Show(MinigameDetails details)
    {
        base.Show(details);
        // The widget may have moved on to another game during the wait; a late answer must not
        // overwrite that game's count.
        if (await MiniGameManager.GetMinigameDynamicDetails(details.key) is { } counters && Details == details)
            Refresh(counters);
    }

    /// <summary>
    /// A stock game with 9999 plays reads "&lt;10k Plays"; from 10000 on it shows its count. Other
    /// games show any count, with "Play" for exactly 1.
    /// </summary>
    private void Refresh(DynamicDetails counters) =>
        _playCountLabel.Text =
            Details!.GameType == MinigameGameType.Stock && counters.playCount < MIN_STOCK_PLAYS
                ? "<10k Plays"
                : string.Format(Count, counters.playCount == 1 ? "{0} Play" : "{0} Plays", counters.playCount);

    protected override void Clear()
    {
        base.Clear();
        _playCountLabel.Text = "";
    }
}
