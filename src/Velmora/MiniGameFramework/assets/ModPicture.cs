namespace Velmora;

/// <summary>Shows the picture that a configuration names, and gives it back when another one takes its place.</summary>
public sealed class ModPicture : Component
{
    [Inject]
    private readonly TextureManager _mgTextureManager = null!;

    private readonly TexturePicture _picture = new() { Cover = true, Hits = false };

    // Each load counts as a user of its own: a late one gives back its own use only.
    private object? _user;

    /// <summary>The size to load for the present rectangle.</summary>
    public ModImageSize Wanted => TextureManager.GetClosestSize(MathF.Max(Node.Box.Size.X, Node.Box.Size.Y));

    /// <summary>So long whoever cannot go on without it waits.</summary>
    public TimeSpan Patience => _mgTextureManager.Patience;

    public bool IsEmpty => _picture.Image == null;

    public static ModPicture On(Node node)
    {
        var picture = node.Add<ModPicture>();
        node.Add(picture._picture);
        // Also called for pictures that were never on the screen.
        picture.UntilDestroyed.Add(new End(picture));
        return picture;
    }

    /// <summary>None clears it. A picture that cannot be had leaves it empty.</summary>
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
