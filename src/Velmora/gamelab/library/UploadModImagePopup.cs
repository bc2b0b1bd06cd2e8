namespace Velmora;

/// <summary>Takes a picture from the device into the player's library.</summary>
[Screen("Popups")]
public sealed class UploadModImagePopup : Popup
{
    private ImageUploadWidget _imageUploadWidget = null!;

    /// <param name="circleMode">The picture will be shown in a circle.</param>
    public void LoadImage(string imagePath, bool circleMode) =>
        _imageUploadWidget.Setup(imagePath, circleMode, ImageUploadWidget.UploadMode.PlayerImageAsset, _ => Close());

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<UploadModImagePopup>(896, out var card);
        // It may be asked for by another popup, which goes on with the new picture.
        popup._openType = OpenType.Push;
        popup.AddClose();
        card.Text("Cut it to size", TextStyle.Title.At(52), 48, 36, 520, 60).OneLine();
        card.Text("Drag the picture to move it.", TextStyle.Body, 48, 98, 554, 40).Tone(Look.Mist);
        popup._imageUploadWidget = ImageUploadWidget.On(card.Put("Upload", 48, 158, 554, 694));
        return popup.Node;
    }
}
