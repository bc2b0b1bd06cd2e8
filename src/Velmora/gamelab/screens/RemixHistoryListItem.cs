/*
 * Shows one game of a remix history, either with its picture and age or with the reason why it is
 * missing. Refresh loads the details by key and then turns on one of two groups, normal or hidden.
 * Build makes the pooled row for the list and Main the larger item above it; both fill the same
 * fields, so Refresh and Reset work for either. The loaded details stay in GameDetails, where the
 * popup reads them to decide whether a click may open the game.
 */
using Material.Icons;

namespace Velmora;

/// <summary>One game in the remix history. If the game is not available any more, the item says why.</summary>
public sealed class RemixHistoryListItem : InfiniteListItem<string>
{
    /// <summary>
    /// The row is 160 high and starts at 24, where the thread from the item above comes in: 24 +
    /// 160 = 184. The list uses this for its layout, so change it together with Build.
    /// </summary>
    public const float Height = 184;

    [WidgetPool("PVP/RemixHistoryListItem", 5)]
    public sealed class Factory : WidgetFactory<RemixHistoryListItem>;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly Config _config = null!;

    private readonly Latest _latest;
    private CustomGameWidget _game = null!;
    private Label _creationTimeLabel = null!,
        _whyHidden = null!;
    private Node _groupNormal = null!,
        _groupHidden = null!;

    /// <summary>
    /// Made in the constructor because it needs this instance, which a field initializer cannot
    /// use.
    /// </summary>
    public RemixHistoryListItem() => _latest = new(this);

    public MinigameDetails? GameDetails { get; private set; }

    public override async void Refresh()
    {
        // Both groups stay off while the details load, so a reused item does not show the previous
        // game.
        _groupNormal.On = _groupHidden.On = false;
        var token = _latest.Begin();
        var details = await _miniGameManager.GetMinigameDetails(Data);
        // While this waited, the item may have been given another key. The older answer must then
        // not overwrite the newer one.
        if (token.Stale)
            return;
        // Set for a hidden game too, so a reader has to check the state as well as null.
        GameDetails = details;
        if (details is null or { state: MinigameState.Hidden })
        {
            _groupHidden.On = true;
            // Without a record, the game was deleted or needs a newer version of the app.
            _whyHidden.Text = details == null ? _miniGameManager.WhyMissing(Data) : "This game is hidden";
            return;
        }
        _groupNormal.On = true;
        _game.ShowGame(details);
        // The age is measured against the time from the config and not the device's clock, which
        // may be wrong.
        _creationTimeLabel.Text = "Created " + Age(details.created, DateUtilities.DateTimeFromUnixTimeMilliseconds(_config.serverTime));
    }

    /// <summary>
    /// Counts whole days and drops the rest: 1 day and 23 hours gives 1, and 23 hours gives 0.
    /// </summary>
    public static string Age(DateTime created, DateTime now) => DateUtilities.FormatAge((now - created).Days);

    public override void Reset()
    {
        // Let go of the running load first, so that it does not fill an item that is being cleared
        // for another game.
        _latest.Dispose();
        GameDetails = null;
        _game.Reset();
        base.Reset();
    }

    /// <summary>Builds the larger item at the top, for the game whose history is shown.</summary>
    public static RemixHistoryListItem Main(Node node)
    {
        // Added straight to the given node, without the thread and the click reaction of a row. A
        // field that Refresh or Reset uses has to be set here as well as in Build.
        var item = node.Add<RemixHistoryListItem>();
        var normal = item._groupNormal = node.Fill("Normal");
        var title = normal.Text("", TextStyle.Title, 258, 40, 330, 66).Shrink(40).OneLine();
        item._game = CustomGameWidget.On(
            normal.Put("Game", 24, 24, 196, 196),
            196,
            title,
            normal.Text("", TextStyle.Strong, 258, 110, 330, 36).OneLine()
        );
        item._creationTimeLabel = normal.Text("", TextStyle.Label.At(22), 258, 150, 330, 32).Tone(Look.Mist);
        item._groupHidden = node.Fill("Hidden");
        item._whyHidden = item._groupHidden.Text("", TextStyle.Strong, 0, 90, 586, 40, Align.Middle).Tone(Look.Mist);
        return item;
    }

    [Template("Injected/Widgets/PVP/RemixHistoryListItem")]
    private static Node Build()
    {
        var node = new Node("Ancestor");
        node.Box.Size = new(586, Height);
        var item = node.Add<RemixHistoryListItem>();
        // The thread that connects this item to the one above.
        node.Put("Wire", 90, 0, 8, 28).AddBox(new BoxStyle { Fill = Look.Line, Corner = 4 });
        var normal = item._groupNormal = node.Put("Normal", 0, 24, 586, 160);
        normal.AddBox(Styles.OwnRow);
        item._game = CustomGameWidget.On(
            normal.Put("Game", 32, 20, 124, 124),
            124,
            normal.Text("", TextStyle.Name.At(28), 190, 26, 330, 38).OneLine(),
            normal.Text("", TextStyle.Label.At(22), 190, 66, 330, 30).OneLine()
        );
        item._creationTimeLabel = normal.Text("", TextStyle.Label.At(22), 190, 100, 330, 30);
        normal.Sign(MaterialIconKind.ChevronRight, Look.Cream, 530, 58, 44);
        var hidden = item._groupHidden = node.Put("Hidden", 0, 24, 586, 160);
        hidden.AddBox(
            new BoxStyle
            {
                Fill = "#2F3789",
                Corner = 24,
                Border = 3,
                BorderColor = Look.Line,
                Dashed = true,
            }
        );
        hidden.Sign(MaterialIconKind.Lock, Look.Line, 60, 46, 68);
        item._whyHidden = hidden.Text("", TextStyle.Strong, 190, 62, 380, 36).Shrink(20).OneLine().Tone(Look.Mist);
        node.Add<ClickReaction>();
        return node;
    }
}
