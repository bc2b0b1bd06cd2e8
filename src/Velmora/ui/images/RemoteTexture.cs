namespace Velmora;

/// <summary>
/// Shows the picture at an address on its node. A drawing of the content is preferred: the address may be its key, or end with its
/// folder and name, or with its name.
/// </summary>
public sealed class RemoteTexture : Component
{
    [Inject(Optional = true)]
    private readonly TextureManager? _textures = null;

    private SpritePicture _drawing = null!;
    private TexturePicture _photo = null!;
    private string _defaultKey = "";
    private string? _url;
    private int _load;

    /// <summary>Key of the drawing that is shown without an address.</summary>
    public string DefaultKey
    {
        get => _defaultKey;
        set
        {
            _defaultKey = value;
            if (string.IsNullOrWhiteSpace(_url))
                _drawing.Key = value;
        }
    }

    /// <summary>Width to download in pixels; 0 for the original size. Reset when the node is hidden.</summary>
    public int TargetSize { get; set; }

    /// <summary>True shows the whole picture. False fills the node and crops the picture.</summary>
    public bool Fit
    {
        set => (_photo.Fit, _photo.Cover) = (value, !value);
    }

    /// <summary>Clears the address when the node is hidden.</summary>
    public bool ReleaseOnDisable { get; set; } = true;

    public bool isLoaded => !string.IsNullOrWhiteSpace(_url) && (_photo.Image != null || _drawing.Key.Length > 0);

    public int width => (int)MathF.Ceiling(Node.Box.CurrentSize.X);
    public int height => (int)MathF.Ceiling(Node.Box.CurrentSize.Y);

    /// <summary>Address of the picture. When it cannot be loaded, the node stays empty.</summary>
    public string? url
    {
        get => _url;
        set
        {
            _url = value;
            Clear();
            if (string.IsNullOrWhiteSpace(value))
                _drawing.Key = _defaultKey;
            else if (ContentKey(value) is { } key)
                _drawing.Key = key;
            else
                Fetch(value);
        }
    }

    protected override void Attached()
    {
        (_drawing, _photo) = (Node.Add<SpritePicture>(), Node.Add<TexturePicture>());
        (_drawing.Hits, _photo.Hits, _photo.Cover) = (false, false, true);
    }

    protected override void OnHide()
    {
        TargetSize = 0;
        if (ReleaseOnDisable)
            url = null;
    }

    protected override void OnDestroy() => Clear();

    private static string? ContentKey(string url)
    {
        var name = TextureManager.NameOf(url);
        var folder = Path.GetFileName(Path.GetDirectoryName(url));
        return new[] { url, $"{folder}/{name}", name }.FirstOrDefault(key => App.Content.Has(key) && Sprites.Get(key) != null);
    }

    private void Clear()
    {
        _load++;
        _drawing.Key = "";
        if (_photo.Image is not { } shown)
            return;
        _photo.Image = null;
        _textures!.ReleaseImage(shown, this);
    }

    private async void Fetch(string address)
    {
        if (_textures == null)
            return;
        var load = _load;
        var image = await _textures.GetGamePicture(address, this, TargetSize);
        if (load == _load)
            _photo.Image = image;
        else
            _textures.ReleaseImage(image, this);
    }
}
