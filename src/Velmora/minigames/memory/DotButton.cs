namespace Velmora;

/// <summary>A thing to remember. It lies dark until the game lights it up; what has a face sleeps and wakes.</summary>
public abstract class DotButton : TouchTile
{
    private const float MissedAlpha = 0.5f,
        PhotoMargin = 8;

    /// <summary>For things that cannot sleep.</summary>
    private static readonly Rgba Dark = "#6A4A78";

    private OpacityGroup _group = null!;
    private Sleeper? _sleeper;
    private Graphic? _graphic;
    private Rgba _ownColor;

    internal Lamp lamp = null!;

    /// <summary>The shape stands here.</summary>
    internal Node Figure { get; private set; } = null!;

    /// <summary>Makes the node such a dot, with its light behind the room for the shape.</summary>
    protected void Furnish(Node figure)
    {
        Figure = figure;
        _group = figure.Add<OpacityGroup>();
    }

    /// <summary>For the template: its copies all show this shape. One that does not exist gives way to the stock one.</summary>
    internal async Task Show(ConfigurableMinigameAssetManager assets, ConfigurableMinigameAssetInfo info, string stock)
    {
        // Drawn things have a margin and may reach over their place; a photo would cover its neighbours.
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

    /// <summary>It was to be found, and was not.</summary>
    internal void ShowMissed()
    {
        Lit = true;
        lamp.Node.On = false;
        _group.Alpha = MissedAlpha;
    }
}
