namespace Velmora;

/// <summary>Lets the player add a picture in any picker, and remove one with a long press.</summary>
[Service(InMainScene = true)]
public sealed class PlayerPictures(DisplayManager _displayManager, SignalBus _signalBus, PlayerAssetLibraryManager _library)
{
    private const double Pause = 0.15;

    /// <param name="path">A file on this device. The library fires a signal when the picture was added.</param>
    /// <param name="circleMode">Whether the picture will be shown in a circle.</param>
    public void Upload(string path, bool circleMode)
    {
        Log.Info("ImageUpload: opening upload mod image popup");
        _displayManager.OpenPopup<UploadModImagePopup>(completion: () =>
            _displayManager.FindPanel<UploadModImagePopup>().LoadImage(path, circleMode)
        );
    }

    /// <summary>Offers to remove the picture after a long press on its cell. Ends when the cell shows something else.</summary>
    public void OfferRemoval(AbstractInjectableWidget item, string fileName) =>
        item.Node.Get<PickerCell>()!.OnLongPress(() => App.Timers.After(Pause, () => AskToRemove(fileName))).In(item.UntilRebound);

    private void AskToRemove(string fileName) =>
        _signalBus.Fire(
            new QueryAlertSignal(
                "Would you like to remove this image from your library?",
                "",
                "Remove",
                response =>
                {
                    if (response == 1 && _library.allAssets.Find(asset => asset.id == fileName) is { } asset)
                        _library.RemoveAsset(asset);
                },
                popup => popup.SetDismissable()
            )
        );
}
