using SkiaSharp;

namespace Velmora;

/// <summary>
/// Every picture that comes by an address, and the stock pictures of the content. A picture is loaded once, stays while
/// anybody shows it, and a while longer as long as there is room.
/// </summary>
public sealed class TextureManager : RLConfig, IInitialize
{
    private const float MAX_CACHE_SIZE_MB = 100,
        TARGET_CACHE_SIZE_MB = 50,
        MaxShown = 3 * MAX_CACHE_SIZE_MB;

    /// <summary>Seconds.</summary>
    private const double LongestWait = 10,
        ShortestWait = 1;
    private const string StockLabel = "MG_Image",
        DefaultTexture = "MG_DefaultTexture";

    private readonly ISeededRandom MG_Random;
    private readonly ImageDiskCache _diskCache;

    // From the oldest to the latest.
    private readonly List<Texture> _textures = [];
    private readonly Dictionary<string, Task<Texture?>> _loading = [];
    private readonly Dictionary<(string, ModImageSize), Task<SKImage?>> _drawn = [];
    private readonly Dictionary<string, string> _stockKeys = [];
    private IModImage? _lastImage;

    // Megabytes of the players' pictures that are on their way, and since when each of them is.
    private float _coming;
    private readonly List<double> _since = [];

    private sealed record Texture(string Name, SKImage Image, int Size)
    {
        /// <summary>Each as often as it asked: what is hidden and shown again gives back once what it waited for twice.</summary>
        public readonly List<object> Users = [];

        // The wider a picture, the sooner it has to go. One that is higher than wide takes what it is.
        public float Megabytes => MegabytesOf(Image.Width) * Math.Max(1, (float)Image.Height / Image.Width);
    }

    public TextureManager(ISeededRandom random, ImageDiskCache diskCache, SignalBus signalBus)
        : base(signalBus) => (MG_Random, _diskCache) = (random, diskCache);

    /// <summary>
    /// So long a round that cannot begin without a player's picture waits for it. It asks for them in steps, and on a silent line it would
    /// wait in each: what it has waited for others already counts.
    /// </summary>
    public TimeSpan Patience =>
        TimeSpan.FromSeconds(
            Math.Clamp(_since.FirstOrDefault(App.Clock.RawTime) + LongestWait - App.Clock.RawTime, ShortestWait, LongestWait)
        );

    /// <summary>The players' own pictures lie here under their file names.</summary>
    public string playerImageAssetURL { get; set; } = "";

    /// <summary>In the order of the content.</summary>
    public List<IModImage> stockImages { get; } = [];

    /// <summary>The picture of that file name: a stock one, or else one of the players' own.</summary>
    public IModImage Named(string fileName) => new ModImage { fileName = fileName, isCustom = !_stockKeys.ContainsKey(fileName) };

    private static float MegabytesOf(int width) => width * width * 4 / 1e6f;

    public static int Size(ModImageSize size) => size == ModImageSize.Full ? 1024 : 256;

    /// <summary>The size to fetch for a picture that is shown that large.</summary>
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

    /// <summary>A round begins. On a slow line all those that its picture was chosen from may still be coming.</summary>
    public void WaitAnew() => _since.Clear();

    /// <summary>For seeded rounds: the picture shown before must not change what the seed chooses.</summary>
    public void ForgetLast() => _lastImage = null;

    public override void Reset()
    {
        ForgetLast();
        stockImages.Clear();
        Initialize();
    }

    /// <summary>
    /// A stock picture, never the same twice in a row. It is chosen at once, from the round's random; drawing it takes a moment.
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
    /// The picture that a reference names, to be given back with <see cref="ReleaseImage"/>; none when it cannot be had. A reference
    /// without a name stands for a random stock picture.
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
    /// A level may hold hundreds of pictures, and comes from somebody else: before they fill the memory they come small, and at last not at
    /// all.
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

    /// <summary>The picture, to be given back with <see cref="ReleaseImage"/>; none when it cannot be had.</summary>
    /// <param name="user">Whoever shows it; none only has it ready for others.</param>
    /// <param name="size">The width it is shown in; 0 for its own.</param>
    public Task<SKImage?> GetTexture(string url, object? user, int size = 0) => GetTexture(url, user, size, PictureIn.Page);

    /// <summary>The same for a picture that may be of a stranger's game.</summary>
    public Task<SKImage?> GetGamePicture(string url, object? user, int size) => GetTexture(url, user, size, PictureIn.Tile);

    private async Task<SKImage?> GetTexture(string url, object? user, int size, PictureIn place)
    {
        var name = NameOf(url);
        if (Find(name, size) is not { } texture)
        {
            url = Sized(url, size);
            if (_loading.TryGetValue(url, out var load))
                Log.Info("[Texture Manager] - Waiting for download");
            // On a busy machine a kept file may be read already, and nothing would take it from here again.
            else if (!(load = Load(url, name, size, place)).IsCompleted)
                _loading[url] = load;
            if (await load is not { } loaded)
                return null;
            // Several wait for it, one after the other: whoever was first may have given it back, and it is gone.
            if (!_textures.Contains(loaded))
                return await GetTexture(url, user, size, place);
            texture = loaded;
        }
        if (user != null)
            texture.Users.Add(user);
        return texture.Image;
    }

    /// <summary>
    /// A picture just uploaded shows without a download, now and after the next start. It belongs to this class from here on.
    /// </summary>
    /// <param name="bytes">Its file.</param>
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

    /// <summary>The user no longer shows the picture. Others than those given out here are left alone.</summary>
    public void ReleaseImage(SKImage? image, object user)
    {
        if (_textures.Find(known => known.Image == image) is not { } texture || !texture.Users.Remove(user) || texture.Users.Count > 0)
            return;
        // A better one has taken its place.
        if (Find(texture.Name, 0) != texture)
            DestroySprite(texture);
    }

    private Texture? Find(string name, int size) =>
        _textures.FindLast(texture => texture.Name == name && (texture.Size >= size || texture.Image.Width >= size));

    internal static string NameOf(string url) => Path.GetFileNameWithoutExtension(url);

    // The picture host sends it in this width.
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
