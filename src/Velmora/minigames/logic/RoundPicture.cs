using SkiaSharp;

namespace Velmora;

/// <summary>The picture that a round is played with, ready to be cut into equal pieces.</summary>
public sealed class RoundPicture : Component
{
    [Inject]
    private readonly TextureManager _mgTextureManager = null!;

    private SKImage? _borrowed;

    // Each load counts as a user of its own: a late one gives back its own use only.
    private object? _user;

    /// <summary>
    /// The chosen picture, or a stock one from the round's random when there is none or it cannot be had in time. Always square.
    /// </summary>
    public async Task<SKImage> Load(IModImage? chosen)
    {
        if (chosen != null)
        {
            var load = Find(chosen);
            // Nobody can leave a round before it begins, and the picture may be a stranger's.
            if (await Task.WhenAny(load, Task.Delay(_mgTextureManager.Patience, App.Timers)) == load && await load is { } picture)
                return picture;
        }
        return Square(await _mgTextureManager.GetRandomImage());
    }

    /// <summary>None when it cannot be had, or when another one was asked for meanwhile. Always square.</summary>
    public async Task<SKImage?> Find(IModImage chosen)
    {
        Release();
        var user = _user = new object();
        var image = await _mgTextureManager.GetModImageSprite(chosen, ModImageSize.Full, user);
        if (user != _user || !Node.Exists())
        {
            _mgTextureManager.ReleaseImage(image, user);
            return null;
        }
        _borrowed = image;
        return image == null ? null : Square(image);
    }

    private static SKImage Square(SKImage image)
    {
        if (image.Width == image.Height)
            return image;
        var side = Math.Min(image.Width, image.Height);
        return image.Subset(SKRectI.Create((image.Width - side) / 2, (image.Height - side) / 2, side, side));
    }

    /// <summary>Nobody looks at it any more.</summary>
    public void Release()
    {
        if (_user != null)
            _mgTextureManager.ReleaseImage(_borrowed, _user);
        (_borrowed, _user) = (null, null);
    }

    protected override void OnDestroy() => Release();
}
