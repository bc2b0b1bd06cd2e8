using System.Numerics;

namespace Velmora;

/// <summary>One pair of the strand; its second base may still be open.</summary>
public sealed class BasePairWG : Component
{
    private const float Far = 400,
        Off = 40,
        SlideTime = 0.2f;

    private static readonly BoxStyle Place = new()
    {
        Fill = ((Rgba)"#5B36B4").WithAlpha(0.35f),
        Border = 5,
        BorderColor = "#5B36B4",
        Dashed = true,
        Corner = 22,
    };

    private DnaBase _first = null!,
        _second = null!;
    private Node _open = null!;
    private Vector2 _home;

    /// <summary>Where the points of the pair appear.</summary>
    internal Node scoreBubblePOS = null!;

    internal OpacityGroup Group { get; private set; } = null!;

    /// <summary>The letter of the first base; 0 before there is one.</summary>
    internal char First { get; private set; }

    /// <summary>A pair in the middle of the parent, which is as wide as the screen.</summary>
    public static BasePairWG New(Node parent, float y, float height)
    {
        const float middle = Look.Width / 2;
        var (width, body) = (height * DnaBase.ArtWidth / DnaBase.ArtHeight, height * DnaBase.BodyWidth / DnaBase.ArtHeight);
        var node = parent.Put("Pair", 0, y, Look.Width, height);
        var pair = node.Add<BasePairWG>();
        pair.Group = node.Add<OpacityGroup>();
        pair._open = node.Put("Open", middle + 10, 4, body - 14, height - 22);
        pair._open.AddBox(Place).Hits = false;
        pair._first = DnaBase.New(node, middle - body, 0, height, atRight: false);
        pair._second = DnaBase.New(node, middle + body - width, 0, height, atRight: true);
        pair._home = pair._second.Node.Box.Place;
        pair.scoreBubblePOS = node.Put("Points", middle - 5, -128, 10, 10);
        return pair;
    }

    /// <param name="complete">The partner is there from the start.</param>
    public void Show(char acid, bool complete)
    {
        First = _first.Letter = acid;
        _second.Letter = DnaStrand.Partner(acid);
        _second.Node.On = complete;
        _open.On = !complete;
    }

    /// <summary>The base slides in; one that does not fit bounces off.</summary>
    public bool TryAcidMatch(char letter)
    {
        var node = _second.Node;
        var fits = letter == DnaStrand.Partner(First);
        Tweens.KillAll(node);
        _second.Letter = letter;
        node.On = true;
        node.PlaceTo(_home + new Vector2(fits ? 0 : Off, 0), SlideTime).From(_home + new Vector2(Far, 0));
        if (fits)
        {
            _open.On = false;
            return true;
        }
        node.PunchPlace(new(20, 0), 0.6f).Delay(SlideTime);
        node.PlaceTo(_home + new Vector2(Far, 0), SlideTime).Delay(0.8f).OnEnd(() => node.On = false);
        return false;
    }
}
