using SkiaSharp;

namespace Velmora;

/// <summary>The picture that a round is played with, ready to be cut into equal pieces.</summary>
public sealed class RoundPicture : Component
{
    [Inject] private readonly TextureManager _mgTextureManager = null!;

    private SKImage? _borrowed;

    /// <summary>The chosen picture, or a stock one from the round's random when there is none or it cannot be had. Always square.</summary>
    public async Task<SKImage> Load(IModImage? chosen)
    {
        Release();
        if (chosen != null) _borrowed = await _mgTextureManager.GetModImageSprite(chosen, ModImageSize.Full, this);
        var image = _borrowed ?? await _mgTextureManager.GetRandomImage();
        if (!Node.Exists()) Release();
        if (image.Width == image.Height) return image;
        var side = Math.Min(image.Width, image.Height);
        return image.Subset(SKRectI.Create((image.Width - side) / 2, (image.Height - side) / 2, side, side));
    }

    protected override void OnDestroy() => Release();

    private void Release()
    {
        _mgTextureManager.ReleaseImage(_borrowed, this);
        _borrowed = null;
    }
}
