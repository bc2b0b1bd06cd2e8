/*
 * Offers short films that help with the player's game. Setting CustomGameDetails builds the list:
 * a general film, preceded by one about the game's template if that has pages of its own. A click
 * on a row opens the player above this popup and starts the film. The list is emptied on hide, so
 * the property has to be set again before the next show.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A short film about making games, made of drawn pages.</summary>
public sealed record TutorialVideo(string name, string description, IReadOnlyList<TutorialPageData> pages);

/// <summary>Offers films with tips for one of the player's games.</summary>
[Screen("GameLab")]
public sealed class TipsAndTricksPopup : Popup
{
    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    private TutorialVideoList _videos = null!;

    public MinigameDetails CustomGameDetails
    {
        // The game is not stored. It serves to find the template, and the list holds what comes of
        // it.
        set
        {
            List<TutorialVideo> videos =
            [
                new("From the first brick to your stall", "What one does in the Game Lab.", GameLabIntroPopup.Pages),
            ];
            // Matches when the template is known and has at least one page. With no template, null
            // pages or an empty list, the general film stands alone. Insert at 0 puts the more
            // specific film first.
            if (_gameLabManager.GetTemplate(value.assetId) is { tutorialPages: { Count: > 0 } pages } template)
                videos.Insert(0, new("Building: " + template.name, "How its editor works.", pages));
            // OpenAbove leaves this popup under the player, so the films are still there
            // afterwards.
            _videos.Init(videos, video => _displayManager.OpenAbove<VideoPlayerPopup>().Setup(video, autoPlay: true));
        }
    }

    protected override void OnHide()
    {
        base.OnHide();
        _videos.ClearListData();
    }

    [Template]
    private static Node Build()
    {
        // The sheet starts this far from the top of the screen. The list begins 136 below that
        // edge, so its height is the screen's less both; change the sheet's start here and the
        // list follows.
        const float top = 900;
        var popup = SheetFrame.Build<TipsAndTricksPopup>(top, out var sheet);
        popup._openType = OpenType.Push;
        sheet.Text("Tips and tricks", TextStyle.Title, Look.SheetMargin, 46, 560, 70).OneLine();
        sheet.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Secondary, 654, 40, 64).Clicked += popup.HandleDismiss;
        popup._videos = TutorialVideoList.On(sheet.Put("Films", 0, 136, Look.Width, Look.Height - top - 136));
        return popup.Node;
    }
}

public sealed class TutorialVideoList : InfiniteList<TutorialVideo, TutorialVideoListItem>
{
    /// <summary>
    /// Gives the layout the fixed height that Build uses for a row, so the two must stay equal.
    /// </summary>
    protected override void InitLayoutElement(TutorialVideo data, InfiniteLayoutElement layoutElement) =>
        layoutElement.minHeight = TutorialVideoListItem.Height;

    public static TutorialVideoList On(Node node)
    {
        node.AddScrollingColumn(16, new(32, 32, 0, 24));
        return node.Add<TutorialVideoList>();
    }
}

public sealed class TutorialVideoListItem : InfiniteListItem<TutorialVideo>
{
    public const float Height = 176;

    [WidgetPool("GameLab/TutorialVideoListItem", 2)]
    public sealed class Factory : WidgetFactory<TutorialVideoListItem>;

    private RemoteTexture _thumbnail = null!;
    private Label _name = null!,
        _description = null!;

    public override void Refresh()
    {
        // The last page serves as the picture of the film. An empty list would throw here, so a
        // film needs at least one page; for a template's film the Count > 0 check sees to that.
        _thumbnail.url = Data!.pages[^1].imageUrl;
        (_name.Text, _description.Text) = (Data.name, Data.description);
    }

    [Template("Injected/Widgets/GameLab/TutorialVideoListItem")]
    private static Node Build()
    {
        var node = new Node("Film");
        node.Box.Size = new(686, Height);
        node.AddBox(Styles.Row);
        var item = node.Add<TutorialVideoListItem>();
        var window = node.Put("Picture", 16, 16, 144, 144);
        window.Add<Mask>().Corner = 20;
        item._thumbnail = window.Fill("Page").Add<RemoteTexture>();
        item._thumbnail.ReleaseOnDisable = false;
        var sign = node.Put("Sign", 56, 56, 64, 64);
        // Lies on the middle of the picture: 56 + 32 = 88 and 16 + 72 = 88. It takes no hits, so
        // that a press on it counts for the row.
        sign.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.66f), Corner = 32 }).Hits = false;
        sign.Sign(MaterialIconKind.Play, Look.Cream, 12, 12, 40);
        item._name = node.Text("", TextStyle.Name.At(28), 184, 36, 480, 44).Shrink(20).OneLine();
        item._description = node.Text("", TextStyle.Body, 184, 84, 480, 44).Tone(Look.Mist).OneLine();
        node.Add<ClickReaction>();
        return node;
    }
}
