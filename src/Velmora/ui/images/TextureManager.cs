using SkiaSharp;

namespace Velmora;

/// <summary>
/// Every picture that comes by an address. It is loaded once, stays while anybody shows it, and a while longer as long as
/// there is room.
/// </summary>
public sealed class TextureManager(ImageDiskCache diskCache)
{
    private const float MAX_CACHE_SIZE_MB = 100, TARGET_CACHE_SIZE_MB = 50;
    private const int Largest = 2048;

    private sealed record Texture(string Name, SKImage Image, int Size)
    {
        public readonly HashSet<object> Users = [];
        public float Megabytes => Image.Width * Image.Height * 4 / 1e6f;
    }

    // From the oldest to the latest.
    private readonly List<Texture> _textures = [];
    private readonly Dictionary<string, Task<Texture?>> _loading = [];

    /// <summary>The picture, to be given back with <see cref="ReleaseImage"/>; none when it cannot be had.</summary>
    /// <param name="user">Whoever shows it.</param>
    /// <param name="size">The width it is shown in; 0 for its own.</param>
    public async Task<SKImage?> GetTexture(string url, object user, int size = 0)
    {
        string name = NameOf(url);
        if (Find(name, size) is not { } texture)
        {
            // The host sends it in this width.
            if (size > 0 && !url.Contains("/w_")) url = url.Replace("upload", $"upload/w_{size}");
            if (!_loading.TryGetValue(url, out var load)) _loading[url] = load = Load(url, name, size);
            if (await load is not { } loaded) return null;
            texture = loaded;
        }
        texture.Users.Add(user);
        return texture.Image;
    }

    /// <summary>A picture just uploaded shows without a download.</summary>
    public void AddUploadedImage(string url, SKImage image) => Add(new(NameOf(url), image, Largest));

    public void ReleaseImage(SKImage? image, object user)
    {
        if (_textures.Find(known => known.Image == image) is not { } texture || !texture.Users.Remove(user) || texture.Users.Count > 0) return;
        // A better one has taken its place.
        if (Find(texture.Name, 0) != texture) Drop(texture);
    }

    private Texture? Find(string name, int size) => _textures.FindLast(texture => texture.Name == name && (texture.Size >= size || texture.Image.Width >= size));

    private static string NameOf(string url) => Path.GetFileNameWithoutExtension(url[(url.LastIndexOf('/') + 1)..]);

    private async Task<Texture?> Load(string url, string name, int size)
    {
        try
        {
            var bytes = await diskCache.Get(url);
            var image = bytes == null ? null : await Task.Run(() => PhotoFile.Decode(bytes, Largest));
            return image == null ? null : Add(new(name, image, size));
        }
        finally
        {
            _loading.Remove(url);
        }
    }

    private Texture Add(Texture texture)
    {
        foreach (var old in _textures.Where(known => known.Name == texture.Name && known.Users.Count == 0).ToList()) Drop(old);
        _textures.Add(texture);
        EnforceTextureMemoryLimit(texture);
        return texture;
    }

    private void EnforceTextureMemoryLimit(Texture latest)
    {
        float total = _textures.Sum(texture => texture.Megabytes);
        if (total <= MAX_CACHE_SIZE_MB) return;
        foreach (var texture in _textures.Where(texture => texture.Users.Count == 0 && texture != latest).ToList())
        {
            if (total < TARGET_CACHE_SIZE_MB) return;
            total -= texture.Megabytes;
            Drop(texture);
        }
    }

    private void Drop(Texture texture)
    {
        _textures.Remove(texture);
        texture.Image.Dispose();
    }
}
