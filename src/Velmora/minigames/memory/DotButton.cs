namespace Velmora;

/// <summary>A thing to remember. It is dark until the game lights it up. One with a face sleeps and wakes.</summary>
public abstract class DotButton : TouchTile
{
    private const float MissedAlpha = 0.5f,
        PhotoMargin = 8;

    /// <summary>Tint of dark things that have no sleeping face.</summary>
    private static readonly Rgba Dark = "#6A4A78";

    private OpacityGroup _group = null!;
    private Sleeper? _sleeper;
    private Graphic? _graphic;
    private Rgba _ownColor;

    internal Lamp lamp = null!;

    /// <summary>Parent of the shape.</summary>
    internal Node Figure { get; private set; } = null!;

    /// <summary>Sets the parent of the shape. The light behind it is added before.</summary>
    protected void Furnish(Node figure)
    {
        Figure = figure;
        _group = figure.Add<OpacityGroup>();
    }

    /// <summary>
    /// Loads the shape. Call it on the template, so that all copies show the same one. A missing shape is replaced by the stock
    /// one.
    /// </summary>
    internal async Task Show(ConfigurableMinigameAssetManager assets, ConfigurableMinigameAssetInfo info, string stock)
    {
        // Drawings have a margin and may reach over their cell. A photo has none and would cover its neighbours.
        if (info.key == PlayerImageMinigameAsset.Card)
            Figure.Box.Stretch(PhotoMargin);
        await assets.PreloadAsset(info);
        var shape = await GameItems.LoadOne(assets, Figure, info, stock);
        _sleeper = shape.Node.Get<Sleeper>();
        _graphic = (Graphic?)shape.Node.FindChild<SpritePicture>(true) ?? shape.Node.FindChild<TexturePicture>(true);
        _ownColor = _graphic?.Color ?? Rgba.White;
    }

    internal virtual bool Lit
    {
        set
        {
            lamp.Node.On = value;
            _group.Alpha = 1;
            if (_sleeper != null)
                _sleeper.Awake = value;
            else if (_graphic != null)
                _graphic.Color = value ? _ownColor : _ownColor * Dark;
        }
    }

    /// <summary>Marks a dot that the player should have found.</summary>
    internal void ShowMissed()
    {
        Lit = true;
        lamp.Node.On = false;
        _group.Alpha = MissedAlpha;
    }
}
