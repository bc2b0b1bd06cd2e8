/*
 * Builds a pooled tutorial page and fills it from page data. Setup writes the texts and then the
 * picture, and the TappingHand in the same masked frame animates the hand drawn in that picture.
 */
namespace Velmora;

/// <summary>One page of a tutorial: a picture with up to three texts in different sizes.</summary>
public sealed class TutorialSwipePage : AbstractInjectableWidget
{
    public const float Width = 650,
        Height = 890;

    private const int PictureWidth = 512;

    [WidgetPool("TutorialSwipePage")]
    public sealed class TutorialPageFactory : WidgetFactory<TutorialSwipePage>;

    private RemoteTexture _image = null!;
    private TappingHand _hand = null!;
    private Label _title = null!,
        _subtitle = null!,
        _message = null!;

    public void Setup(TutorialPageData pageData)
    {
        SetText(pageData);
        SetImage(pageData.imageUrl);
    }

    public void SetText(TutorialPageData pageData) =>
        (_title.Text, _subtitle.Text, _message.Text) = (pageData.title ?? "", pageData.subtitle ?? "", pageData.message ?? "");

    public void SetImage(string? imageUrl)
    {
        _image.TargetSize = PictureWidth;
        _image.url = imageUrl;
        // TapIn stops the hand of the earlier picture and reads the sprite at once. If the image
        // has none at this moment, the hand stays hidden.
        _hand.TapIn(_image);
    }

    /// <summary>
    /// Nothing to clear: Setup overwrites the picture and all three texts, with null as an empty
    /// text.
    /// </summary>
    public override void Reset() { }

    [Template("Injected/Widgets/TutorialSwipePage")]
    private static Node Build()
    {
        var node = new Node("Page");
        node.Box.Size = new(Width, Height);
        var page = node.Add<TutorialSwipePage>();
        var frame = node.Put("Picture", 40, 0, 570, 570);
        frame.Add<Mask>().Corner = 36;
        page._image = frame.Fill("Image").Add<RemoteTexture>();
        // The hand scales its positions by the width of this frame: 570 / 600 = 0.95.
        page._hand = frame.Add<TappingHand>();
        page._title = node.Text("", TextStyle.Title, 40, 596, 570, 70, Align.Middle).Shrink(36);
        page._subtitle = node.Text("", TextStyle.Head.At(36), 40, 666, 570, 44, Align.Middle).Tone(Look.MintText).Shrink(24);
        page._message = node.Text("", TextStyle.Body.At(27), 50, 722, 550, 150, Align.Middle).Tone(Look.Mist).FromTop().Shrink(20);
        return node;
    }
}
