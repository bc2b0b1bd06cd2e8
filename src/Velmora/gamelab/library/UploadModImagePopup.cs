namespace Velmora;

/// <summary>Uploads a picture from this device to the player's library.</summary>
[Screen("Popups")]
public sealed class UploadModImagePopup : Popup
{
    private ImageUploadWidget _imageUploadWidget = null!;

    /// <param name="circleMode">Whether the picture will be shown in a circle.</param>
    public void LoadImage(string imagePath, bool circleMode) =>
        _imageUploadWidget.Setup(imagePath, circleMode, ImageUploadWidget.UploadMode.PlayerImageAsset, _ => Close());

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<UploadModImagePopup>(896, out var card);
        // Open above the current popup, which continues with the new picture afterwards.
        popup._openType = OpenType.Push;
        popup.AddClose();
        card.Text("Cut it to size", TextStyle.Title.At(52), 48, 36, 520, 60).OneLine();
        card.Text("Drag the picture to move it.", TextStyle.Body, 48, 98, 554, 40).Tone(Look.Mist);
        popup._imageUploadWidget = ImageUploadWidget.On(card.Put("Upload", 48, 158, 554, 694));
        return popup.Node;
    }
}
