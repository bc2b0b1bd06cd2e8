namespace Velmora;

/// <summary>What every picker offers for the player's own pictures: to take a new one, and to remove one by a long press.</summary>
[Service(InMainScene = true)]
public sealed class PlayerPictures(DisplayManager _displayManager, SignalBus _signalBus, PlayerAssetLibraryManager _library)
{
    private const double Pause = 0.15;

    /// <param name="path">A file of the device; the library tells when the picture is in it.</param>
    /// <param name="circleMode">The picture will be shown in a circle.</param>
    public void Upload(string path, bool circleMode)
    {
        Log.Info("ImageUpload: opening upload mod image popup");
        _displayManager.OpenPopup<UploadModImagePopup>(completion: () =>
            _displayManager.FindPanel<UploadModImagePopup>().LoadImage(path, circleMode)
        );
    }

    /// <summary>As long as the cell shows this picture.</summary>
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
