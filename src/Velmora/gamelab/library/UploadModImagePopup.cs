namespace Velmora;

/// <summary>Takes a picture from the device into the player's library.</summary>
[Screen("Popups")]
public sealed class UploadModImagePopup : Popup
{
    /// <param name="circleMode">The picture will be shown in a circle.</param>
    public void LoadImage(string imagePath, bool circleMode) { }
}
