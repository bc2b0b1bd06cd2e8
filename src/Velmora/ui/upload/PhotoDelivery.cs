namespace Velmora;

/// <summary>
/// Uploads a photo as profile photo or into the player's library. Until that has succeeded, a copy is stored on this device: it is
/// uploaded after the next start, or when the same player signs in again.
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
        player.NotifyOnInitComplete(_ => SendStored());
    }

    private string StorageKey => $"{RetryQueue.Prefix}photo_{_player.velmoraID}";

    /// <returns>The error; null on success.</returns>
    public async Task<Error?> Deliver(ImageUploadWidget.UploadMode mode, byte[] photo, string from)
    {
        var key = StorageKey;
        VelmoraPrefs.Store.Set(key, $"{mode} {Convert.ToBase64String(photo)}");
        VelmoraPrefs.Store.Flush();
        var why = await Send(mode, photo, from);
        // Keep the photo when another player has signed in meanwhile: its owner has not seen an error.
        if (why == null || key == StorageKey)
            Forget(key);
        return why;
    }

    private async void SendStored()
    {
        var key = StorageKey;
        if (
            VelmoraPrefs.Store.GetString(key).Split(' ') is not [var kind, var photo]
            || !Enum.TryParse<ImageUploadWidget.UploadMode>(kind, out var mode)
        )
        {
            return;
        }
        if (await Send(mode, Convert.FromBase64String(photo), "") is not { IsNoReply: true })
            Forget(key);
    }

    private static void Forget(string key)
    {
        VelmoraPrefs.Store.Delete(key);
        VelmoraPrefs.Store.Flush();
    }

    private async Task<Error?> Send(ImageUploadWidget.UploadMode mode, byte[] photo, string from)
    {
        var key = StorageKey;
        var inLibrary = mode == ImageUploadWidget.UploadMode.PlayerImageAsset;
        var (preset, ending) = inLibrary ? (HardConfig.Current.libraryUploadPreset, "png") : (HardConfig.Current.photoUploadPreset, "jpg");
        Error? why = null;
        var stored = await _upload.Send(preset, $"user{_player.pvpId}.{ending}", photo, reason => why = reason);
        var picture = stored == null ? null : await Task.Run(() => PhotoFile.Decode(photo, LargestSide));
        // Another player has signed in meanwhile: the photo must not be added to that account.
        if (key != StorageKey)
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
