/*
 * Draws one genre as a tile: a secondary button with a picture above a one-line title. Build
 * creates the nodes and stores the picture and label in the component, Refresh copies the bound
 * genre into them, and Reset blanks both.
 */
namespace Velmora;

public sealed class MinigameGenreButton : InfiniteListItem<MinigameGenre>
{
    [WidgetPool("Minigame/MiniGameGenreButton", 6)]
    public sealed class Factory : WidgetFactory<MinigameGenreButton>;

    /// <summary>
    /// MinigameGenreList takes its cell size and window height from these, so a change here also
    /// resizes the row.
    /// </summary>
    public const float Width = 176,
        Height = 170;

    private Label _genreTitle = null!;
    private RemoteTexture _genreRemoteTexture = null!;

    public override void Refresh() => (_genreTitle.Text, _genreRemoteTexture.url) = (Data?.displayName ?? "", Data?.iconUrl);

    public override void Reset()
    {
        base.Reset();
        (_genreTitle.Text, _genreRemoteTexture.url) = ("", null);
    }

    [Template("Injected/Widgets/Minigame/MiniGameGenreButton")]
    private static Node Build()
    {
        var node = new Node("Genre");
        node.Box.Size = new(Width, Height);
        var face = node.AddButton("", ButtonKind.Secondary);
        var button = node.Add<MinigameGenreButton>();
        // Centred: 46 + 84 + 46 = 176, the tile's width.
        button._genreRemoteTexture = face.Node.Put("Picture", 46, 20, 84, 84).Add<RemoteTexture>();
        button._genreTitle = face.Node.Text("", TextStyle.Button, 10, 112, Width - 20, 36, Align.Middle).Shrink(20).OneLine();
        return node;
    }
}
