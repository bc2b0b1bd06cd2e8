namespace Velmora;

/// <summary>
/// Brings a photo that the player has chosen to where it belongs: his profile, or his library. Until it is there it also lies on this
/// device, so that it arrives after the next start when something has ended the game, or when its player is back.
/// </summary>
[Service(Eager = true)]
public sealed class PhotoDelivery
{
    public const int LargestSide = 1024;

    private readonly PictureUpload _upload;
    private readonly TextureManager _textures;
    private readonly IConnectionManager _connection;
    private readonly PlayerAssetLibraryManager _library;
    private readonly ILocalUser _player;

    public PhotoDelivery(
        PictureUpload upload,
        TextureManager textures,
        IConnectionManager connection,
        PlayerAssetLibraryManager library,
        ILocalUser player
    )
    {
        (_upload, _textures, _connection, _library, _player) = (upload, textures, connection, library, player);
        player.NotifyOnInitComplete(_ => GoOn());
    }

    private string Place => $"{RetryQueue.Prefix}photo_{_player.velmoraID}";

    /// <returns>Why it is not there; none when it is.</returns>
    public async Task<Error?> Deliver(ImageUploadWidget.UploadMode mode, byte[] photo, string from)
    {
        var place = Place;
        VelmoraPrefs.Store.Set(place, $"{mode} {Convert.ToBase64String(photo)}");
        VelmoraPrefs.Store.Flush();
        var why = await Send(mode, photo, from);
        // Else it waits for its player, who has heard nothing.
        if (why == null || place == Place)
            Forget(place);
        return why;
    }

    private async void GoOn()
    {
        var place = Place;
        if (
            VelmoraPrefs.Store.GetString(place).Split(' ') is not [var kind, var photo]
            || !Enum.TryParse<ImageUploadWidget.UploadMode>(kind, out var mode)
        )
        {
            return;
        }
        if (await Send(mode, Convert.FromBase64String(photo), "") is not { IsNoReply: true })
            Forget(place);
    }

    private static void Forget(string place)
    {
        VelmoraPrefs.Store.Delete(place);
        VelmoraPrefs.Store.Flush();
    }

    private async Task<Error?> Send(ImageUploadWidget.UploadMode mode, byte[] photo, string from)
    {
        var place = Place;
        var inLibrary = mode == ImageUploadWidget.UploadMode.PlayerImageAsset;
        var (preset, ending) = inLibrary ? (HardConfig.Current.libraryUploadPreset, "png") : (HardConfig.Current.photoUploadPreset, "jpg");
        Error? why = null;
        var stored = await _upload.Send(preset, $"user{_player.pvpId}.{ending}", photo, reason => why = reason);
        var picture = stored == null ? null : await Task.Run(() => PhotoFile.Decode(photo, LargestSide));
        // Whoever plays here now would wear it.
        if (place != Place)
            return Error.NoReply;
        if (stored == null)
            return why ?? Error.NoReply;
        _textures.AddUploadedImage(stored.url.Replace($"v{stored.version}/", ""), picture!, photo);
        if (inLibrary)
        {
            _library.AddImage(stored.Id);
            return null;
        }
        var linked = new TaskCompletionSource<Error?>();
        _connection.UploadPhotoUrl(
            stored.url.Replace("http:", "https:"),
            from,
            done => linked.SetResult(done ? null : why ?? Error.NoReply),
            reason => why = reason
        );
        return await linked.Task;
    }
}
