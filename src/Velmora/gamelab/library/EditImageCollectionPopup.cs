namespace Velmora;

/// <summary>Makes a collection of the player's pictures, or changes one.</summary>
[Screen("Popups")]
public sealed class EditImageCollectionPopup : Popup
{
    /// <param name="minSize">The game needs so many pictures.</param>
    /// <param name="collectionAsset">None begins a new one.</param>
    public void Setup(int minSize, PlayerImageCollectionAsset? collectionAsset) { }
}
