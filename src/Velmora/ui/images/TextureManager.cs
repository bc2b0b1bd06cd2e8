using SkiaSharp;

namespace Velmora;

/// <summary>
/// Loads pictures by address, and the stock pictures of the content. Each picture is loaded once. It stays in memory while it is shown,
/// and afterwards as long as the cache has space.
/// </summary>
public sealed class TextureManager : RLConfig, IInitialize
{
    private const float MAX_CACHE_SIZE_MB = 100,
        TARGET_CACHE_SIZE_MB = 50,
        MaxShown = 3 * MAX_CACHE_SIZE_MB;

    /// <summary>
    /// Seconds that a round waits for a picture: the maximum, and the minimum after earlier pictures have used up the maximum.
    /// </summary>
    private const double LongestWait = 10,
        ShortestWait = 1;
    private const string StockLabel = "MG_Image",
        DefaultTexture = "MG_DefaultTexture";

    private readonly ISeededRandom MG_Random;
    private readonly ImageDiskCache _diskCache;

    // Oldest first.
    private readonly List<Texture> _textures = [];
    private readonly Dictionary<string, Task<Texture?>> _loading = [];
    private readonly Dictionary<(string, ModImageSize), Task<SKImage?>> _drawn = [];
    private readonly Dictionary<string, string> _stockKeys = [];
    private IModImage? _lastImage;

    // Megabytes of players' pictures that are being loaded, and the start time of each.
    private float _coming;
    private readonly List<double> _since = [];

    private sealed record Texture(string Name, SKImage Image, int Size)
    {
        /// <summary>
        /// A user is listed once for each request: one that was hidden and shown again may request a picture twice, and releases it
        /// twice.
        /// </summary>
        public readonly List<object> Users = [];

        // Wide pictures count more than their real size, so that they are removed earlier. High ones count as they are.
        public float Megabytes => MegabytesOf(Image.Width) * Math.Max(1, (float)Image.Height / Image.Width);
    }

    public TextureManager(ISeededRandom random, ImageDiskCache diskCache, SignalBus signalBus)
        : base(signalBus) => (MG_Random, _diskCache) = (random, diskCache);

    /// <summary>
    /// How long a round that needs a player's picture waits for it. A round may request several, one after another: the time since the
    /// oldest unfinished load began is subtracted, so that it does not wait the maximum for each.
    /// </summary>
    public TimeSpan Patience =>
        TimeSpan.FromSeconds(
            Math.Clamp(_since.FirstOrDefault(App.Clock.RawTime) + LongestWait - App.Clock.RawTime, ShortestWait, LongestWait)
        );

    /// <summary>Address of the folder with all players' pictures, which are named by file name.</summary>
    public string playerImageAssetURL { get; set; } = "";

    public List<IModImage> stockImages { get; } = [];

    /// <summary>A reference to the picture with this file name: a stock picture if there is one, else a player's.</summary>
    public IModImage Named(string fileName) => new ModImage { fileName = fileName, isCustom = !_stockKeys.ContainsKey(fileName) };

    private static float MegabytesOf(int width) => width * width * 4 / 1e6f;

    public static int Size(ModImageSize size) => size == ModImageSize.Full ? 1024 : 256;

    /// <summary>The size to download for a picture that is shown in this width.</summary>
    public static ModImageSize GetClosestSize(float pixels) =>
        Math.Clamp((pixels - 256) / 768, 0, 1) > 0.5f ? ModImageSize.Full : ModImageSize.Thumbnail;

    public void Initialize()
    {
        foreach (var key in App.Content.Under(StockLabel))
        {
            var name = key[(key.LastIndexOf('/') + 1)..];
            _stockKeys[name] = key;
            stockImages.Add(new ModImage { fileName = name });
        }
        if (stockImages.Count > 0)
            RLInitComplete();
    }

    /// <summary>Call at the start of a round: <see cref="Patience"/> begins again, even when older pictures are still loading.</summary>
    public void WaitAnew() => _since.Clear();

    /// <summary>Call before seeded rounds: otherwise the last picture would influence which one the seed chooses.</summary>
    public void ForgetLast() => _lastImage = null;

    public override void Reset()
    {
        ForgetLast();
        stockImages.Clear();
        Initialize();
    }

    /// <summary>
    /// A random stock picture, never the same twice in a row. It is chosen at once from the round's random numbers and then drawn.
    /// </summary>
    public async Task<SKImage> GetRandomImage()
    {
        var candidates = stockImages.Where(image => image != _lastImage).ToList();
        if (candidates.Count > 0)
        {
            _lastImage = MG_Random.RandomizeList(candidates)[0];
            if (await Draw(_stockKeys[_lastImage.fileName]) is { } image)
                return image;
        }
        return (await Draw(DefaultTexture))!;
    }

    /// <summary>
    /// The picture of a reference; null when it cannot be loaded. Release it with <see cref="ReleaseImage"/>. A reference without a
    /// name gives a random stock picture.
    /// </summary>
    public async Task<SKImage?> GetModImageSprite(IModImage modImage, ModImageSize size, object? user)
    {
        if (modImage.isCustom)
        {
            var address = ImageHost.Below(playerImageAssetURL, modImage.fileName);
            return address == "" ? null : await GetPlayersPicture(address, Size(size), user);
        }
        if (string.IsNullOrEmpty(modImage.fileName))
            return await GetRandomImage();
        if (_stockKeys.TryGetValue(modImage.fileName, out var key))
            return await Draw(key, size);
        Log.Error("Failed to find cached stock sprite!");
        return null;
    }

    /// <summary>
    /// A level can hold hundreds of pictures. When they take too much memory, further ones are loaded as thumbnails, and above
    /// <see cref="MaxShown"/> not at all.
    /// </summary>
    private async Task<SKImage?> GetPlayersPicture(string address, int size, object? user)
    {
        if (Find(NameOf(address), size) != null || _loading.ContainsKey(Sized(address, size)))
            return await GetTexture(address, user, size, PictureIn.Level);
        var taken = _coming + _textures.Where(texture => texture.Users.Count > 0).Sum(texture => texture.Megabytes);
        if (taken + MegabytesOf(size) > MAX_CACHE_SIZE_MB)
            size = Size(ModImageSize.Thumbnail);
        var more = MegabytesOf(size);
        if (taken + more > MaxShown)
            return null;
        _coming += more;
        var began = App.Clock.RawTime;
        _since.Add(began);
        try
        {
            return await GetTexture(address, user, size, PictureIn.Level);
        }
        finally
        {
            _coming -= more;
            _since.Remove(began);
        }
    }

    /// <summary>The picture; null when it cannot be loaded. Release it with <see cref="ReleaseImage"/>.</summary>
    /// <param name="user">The object that shows the picture; null only preloads it.</param>
    /// <param name="size">The width in which it is shown; 0 for the original size.</param>
    public Task<SKImage?> GetTexture(string url, object? user, int size = 0) => GetTexture(url, user, size, PictureIn.Page);

    /// <summary>The same for pictures on the tiles of games, which have a queue of their own.</summary>
    public Task<SKImage?> GetGamePicture(string url, object? user, int size) => GetTexture(url, user, size, PictureIn.Tile);

    private async Task<SKImage?> GetTexture(string url, object? user, int size, PictureIn place)
    {
        var name = NameOf(url);
        if (Find(name, size) is not { } texture)
        {
            url = Sized(url, size);
            if (_loading.TryGetValue(url, out var load))
                Log.Info("[Texture Manager] - Waiting for download");
            // A cached file may be loaded already. Then it must not be added here, because nothing would remove it.
            else if (!(load = Load(url, name, size, place)).IsCompleted)
                _loading[url] = load;
            if (await load is not { } loaded)
                return null;
            // Several callers wait for the same picture. An earlier one may have released it already, which removed it.
            if (!_textures.Contains(loaded))
                return await GetTexture(url, user, size, place);
            texture = loaded;
        }
        if (user != null)
            texture.Users.Add(user);
        return texture.Image;
    }

    /// <summary>Adds an uploaded picture to both caches, so that it is not downloaded. This class disposes the picture.</summary>
    /// <param name="bytes">The encoded file.</param>
    public void AddUploadedImage(string url, SKImage image, byte[] bytes)
    {
        var name = NameOf(url);
        var size = Math.Max(image.Width, image.Height);
        if (Find(name, size) != null)
        {
            Log.Info($"Sprite for file {name} already exists at this size. Not adding to cache and Destroying texture");
            image.Dispose();
            return;
        }
        Add(new(name, image, ImageDiskCache.Largest));
        _diskCache.CacheTexture(Sized(url, size), bytes);
    }

    /// <summary>The user no longer shows the picture. Pictures that are not from this class are ignored.</summary>
    public void ReleaseImage(SKImage? image, object user)
    {
        if (_textures.Find(known => known.Image == image) is not { } texture || !texture.Users.Remove(user) || texture.Users.Count > 0)
            return;
        // A newer picture of the same name has replaced it.
        if (Find(texture.Name, 0) != texture)
            DestroySprite(texture);
    }

    private Texture? Find(string name, int size) =>
        _textures.FindLast(texture => texture.Name == name && (texture.Size >= size || texture.Image.Width >= size));

    internal static string NameOf(string url) => Path.GetFileNameWithoutExtension(url);

    // The picture host scales the picture to this width.
    private static string Sized(string url, int size) => size > 0 && !url.Contains("/w_") ? url.Replace("upload", $"upload/w_{size}") : url;

    private Task<SKImage?> Draw(string key, ModImageSize size = ModImageSize.Full)
    {
        if (!_drawn.TryGetValue((key, size), out var drawing))
            _drawn[(key, size)] = drawing = Task.Run(() => Sprites.Get(key)?.ToImage(Size(size), Size(size)));
        return drawing;
    }

    private async Task<Texture?> Load(string url, string name, int size, PictureIn place)
    {
        try
        {
            var image = await _diskCache.Get(url, size > 0 ? size : ImageDiskCache.Largest, place);
            return image == null ? null : Add(new(name, image, size));
        }
        finally
        {
            _loading.Remove(url);
        }
    }

    private Texture Add(Texture texture)
    {
        foreach (var old in _textures.Where(known => known.Name == texture.Name && known.Users.Count == 0).ToList())
            DestroySprite(old);
        _textures.Add(texture);
        EnforceTextureMemoryLimit(texture);
        return texture;
    }

    private void EnforceTextureMemoryLimit(Texture latest)
    {
        var total = _textures.Sum(texture => texture.Megabytes);
        if (total <= MAX_CACHE_SIZE_MB)
            return;
        Log.Error("Image Cache Exceeds 100mb! Destroying unused images!");
        foreach (var texture in _textures.Where(texture => texture.Users.Count == 0 && texture != latest).ToList())
        {
            if (total < TARGET_CACHE_SIZE_MB)
                break;
            total -= texture.Megabytes;
            DestroySprite(texture);
        }
        Log.Error($"Image Cache Size reduced to {total}mb!");
    }

    private void DestroySprite(Texture texture)
    {
        Log.Info("DESTROYING TEXTURE: " + texture.Name);
        _textures.Remove(texture);
        texture.Image.Dispose();
    }
}
