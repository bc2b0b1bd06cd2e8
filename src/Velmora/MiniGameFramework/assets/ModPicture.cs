namespace Velmora;

/// <summary>Shows the picture of a configuration. Releases it when another one replaces it.</summary>
public sealed class ModPicture : Component
{
    [Inject]
    private readonly TextureManager _mgTextureManager = null!;

    private readonly TexturePicture _picture = new() { Cover = true, Hits = false };

    // Identifies the current load. A load that finishes late then releases only its own picture.
    private object? _user;

    /// <summary>The image size that fits the current rectangle.</summary>
    public ModImageSize Wanted => TextureManager.GetClosestSize(MathF.Max(Node.Box.Size.X, Node.Box.Size.Y));

    /// <summary>Maximum time for which a caller should wait for the picture.</summary>
    public TimeSpan Patience => _mgTextureManager.Patience;

    public bool IsEmpty => _picture.Image == null;

    public static ModPicture On(Node node)
    {
        var picture = node.Add<ModPicture>();
        node.Add(picture._picture);
        // Register the end here, because it must also run for pictures that were never visible.
        picture.UntilDestroyed.Add(new End(picture));
        return picture;
    }

    /// <summary>Loads and shows the picture. Null removes the current one. If loading fails, nothing is shown.</summary>
    public async Task Show(IModImage? image)
    {
        Release();
        if (image == null)
            return;
        var user = _user = new object();
        var loaded = await _mgTextureManager.GetModImageSprite(image, Wanted, user);
        if (user == _user)
            _picture.Image = loaded;
        else
            _mgTextureManager.ReleaseImage(loaded, user);
    }

    private void Release()
    {
        if (_picture.Image is { } image)
            _mgTextureManager.ReleaseImage(image, _user!);
        (_picture.Image, _user) = (null, null);
    }

    private sealed class End(ModPicture picture) : IDisposable
    {
        public void Dispose() => picture.Release();
    }
}
