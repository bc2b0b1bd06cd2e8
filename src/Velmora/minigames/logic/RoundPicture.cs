using SkiaSharp;

namespace Velmora;

/// <summary>The square picture of a round.</summary>
public sealed class RoundPicture : Component
{
    [Inject]
    private readonly TextureManager _mgTextureManager = null!;

    private SKImage? _borrowed;

    // A new user for each load, so that a late load releases only its own picture.
    private object? _user;

    /// <summary>
    /// Loads the chosen picture as a square. If there is none or it takes too long, a stock one is drawn from the round's random.
    /// </summary>
    public async Task<SKImage> Load(IModImage? chosen)
    {
        if (chosen != null)
        {
            var load = Find(chosen);
            // Stop waiting after some time: players cannot leave a round before it starts, and the picture of another player may not load.
            if (await Task.WhenAny(load, Task.Delay(_mgTextureManager.Patience, App.Timers)) == load && await load is { } picture)
                return picture;
        }
        return Square(await _mgTextureManager.GetRandomImage());
    }

    /// <summary>Loads the picture as a square. Null if it cannot be loaded, or if another one was requested meanwhile.</summary>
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

    /// <summary>Releases the picture when it is no longer shown.</summary>
    public void Release()
    {
        if (_user != null)
            _mgTextureManager.ReleaseImage(_borrowed, _user);
        (_borrowed, _user) = (null, null);
    }

    protected override void OnDestroy() => Release();
}
