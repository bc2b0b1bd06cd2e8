/*
 * Fills a scrolling grid with emoji buttons from a pool when shown, and disposes of them when
 * hidden. On builds the scroll view and grid. The owner sets clickEvent, which receives the tapped
 * button.
 */
namespace Velmora;

/// <summary>All emoji to choose from. The buttons exist only while the list is visible.</summary>
public sealed class EmojiList : Component
{
    [Inject]
    private readonly EmojiButton.Factory _emojiFactory = null!;

    [Inject]
    private readonly EmojiManager _emojiManager = null!;

    private readonly List<EmojiButton> _spawnedEmojis = [];
    private Node _unlockedGroup = null!;

    public Action<EmojiButton>? clickEvent { get; set; }

    protected override void OnShow()
    {
        // The manager returns the emoji sorted by id, and the buttons are created in that order.
        foreach (var emoji in _emojiManager.availableEmojis)
        {
            var button = _emojiFactory.Create(_unlockedGroup);
            button.attachedEmoji = emoji;
            // The lambda reads clickEvent at the tap, so a handler set or replaced after the list
            // is shown still works.
            button.NotifyOnClick(tapped => clickEvent?.Invoke(tapped));
            _spawnedEmojis.Add(button);
        }
    }

    protected override void OnHide()
    {
        foreach (var button in _spawnedEmojis)
            button.Dispose();
        // Forget the buttons, or the next hide would dispose of them a second time.
        _spawnedEmojis.Clear();
    }

    public static EmojiList On(Node node)
    {
        var list = node.Add<EmojiList>();
        var scroll = node.Add<ScrollView>();
        node.Add<TapArea>();
        node.Add<Mask>();
        var content = list._unlockedGroup = scroll.Content = new Node("Emoji", node);
        (content.Box.AnchorMin, content.Box.AnchorMax, content.Box.Pivot) = (new(0, 1), new(1, 1), new(0.5f, 1));
        content.Box.InsetMin = content.Box.InsetMax = default;
        // Seven columns of 100 fill the width of 700 that EmojiToaster gives the list.
        var grid = content.Add<Grid>();
        (grid.Columns, grid.Cell) = (7, new(100, 102));
        content.Add<FitContent>().Height = true;
        return list;
    }
}
