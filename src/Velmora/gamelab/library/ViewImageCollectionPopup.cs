namespace Velmora;

/// <summary>Shows everything in a stock collection.</summary>
[Screen("Popups")]
public sealed class ViewImageCollectionPopup : Popup
{
    public void Setup(ConfigurableAssetCollectionInfo collection) { }

    /// <summary>A stock collection of cards.</summary>
    public void Setup(IModCardCollection collection) { }

    /// <summary>For a collection on sale.</summary>
    /// <param name="itemCopy">Its entry in the picker; the popup gives it back.</param>
    public void SetupCheckoutWidget(string assetKey, string minigameKey, AbstractInjectableWidget itemCopy) { }
}
