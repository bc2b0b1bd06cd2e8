using SkiaSharp;

namespace Velmora;

/// <summary>The lamp of a division, in its colours. A tap can show its name.</summary>
public sealed class LeagueLampWidget : Component, IPointerClick, IPressable
{
    private const float AlertTime = 2;

    [Inject]
    private readonly Leagues _leagues = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private SpritePicture _lightningSPT = null!,
        _badgeR = null!,
        _badgeBot = null!,
        _core = null!,
        _sparkles = null!;
    private Leagues.LeagueDivision? _division;

    /// <summary>Whether a tap shows the name. False when the lamp is part of a larger button.</summary>
    public bool _displayPopup { get; set; }

    public Leagues.LeagueDivision? division
    {
        get => _division;
        set
        {
            _division = value;
            if (value == null)
                return;
            _lightningSPT.Color = value.starColor;
            _badgeR.Color = value.bannerColor;
            _badgeBot.Color = value.mainColor;
            _core.Color = value.background;
            _sparkles.Node.On = _leagues.DivisionInfoList.Count() == value.id + 1;
        }
    }

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (_displayPopup && _division is { } shown)
        {
            _signalBus.Fire(
                new AlertSignal($"{shown.name}\nLeagues Division {shown.id + 1} of {_leagues.DivisionInfoList.Count()}")
                {
                    Mood = Mood.Calm,
                }.SetTimer(AlertTime)
            );
        }
    }

    /// <summary>Adds a light that runs around the lamp, for pages where it is the main picture.</summary>
    public void Shine()
    {
        // The positions of the bulbs in the picture.
        const int count = 14;
        const float radius = 65.5f;
        var unit = Node.Box.Size.X / 200;
        var bulbs = new SKPoint[count];
        for (var i = 0; i < count; i++)
        {
            var (sin, cos) = MathF.SinCos(MathF.Tau * i / count);
            bulbs[i] = new((100 + radius * sin) * unit, (86 - radius * cos) * unit);
        }
        RunningLight.On(Node, bulbs, count / 2, 6 * unit);
    }

    /// <param name="node">A square node.</param>
    /// <param name="tells">A tap shows the division's name.</param>
    public static LeagueLampWidget On(Node node, bool tells = false)
    {
        var lamp = node.Add<LeagueLampWidget>();
        lamp._displayPopup = tells;
        if (tells)
            node.Add<TapArea>();
        // From back to front.
        lamp._badgeR = Layer("banner");
        Layer("fold");
        lamp._badgeBot = Layer("body");
        lamp._core = Layer("core");
        Layer("light");
        lamp._lightningSPT = Layer("bolt");
        lamp._sparkles = Layer("sparkles");
        lamp._sparkles.Node.On = false;
        if (tells)
            lamp.Shine();
        return lamp;

        SpritePicture Layer(string name)
        {
            var layer = node.Fill(name).Add<SpritePicture>();
            (layer.Key, layer.Hits) = ("leagues/lamp-" + name, false);
            return layer;
        }
    }
}
