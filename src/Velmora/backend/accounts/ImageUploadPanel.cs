/*
 * Hosts an ImageUploadWidget for a profile picture on its own page: Build creates the widget, and
 * LoadImage then hands it the file and the callback for the result.
 */
namespace Velmora;

/// <summary>Lets the player crop and upload a photo.</summary>
[Screen("Other")]
public sealed class ImageUploadPanel : AccountPanel
{
    private ImageUploadWidget _imageUploadWidget = null!;

    public void LoadImage(string imagePath, Action<bool> resultCallback) =>
        _imageUploadWidget.Setup(
            imagePath,
            circleMode: true,
            ImageUploadWidget.UploadMode.ProfilePicture,
            done =>
            {
                // Leave this page before reporting the result. If the callback opened another
                // screen first, Pop could remove that one instead.
                _displayManager.Pop();
                resultCallback(done);
            }
        );

    [Template]
    private static Node Build()
    {
        var page = Sky("ImageUploadPanel");
        AddBack(page);
        page.Text("Put your face in the ring", TextStyle.Title, Look.Margin, 226, Look.Content, 70, Align.Middle).Shrink(40);
        page.Text("Drag the picture to move it.", TextStyle.Body, Look.Margin, 306, Look.Content, 40, Align.Middle).Tone(Look.Mist);
        var panel = page.Add<ImageUploadPanel>();
        page.Put("Card", Look.Margin, Look.Height - 234, Look.Content, 184).AddBox(Styles.Popup);
        panel._imageUploadWidget = ImageUploadWidget.On(page.Put("Upload", 61, 500, 628, 946));
        return page;
    }
}
