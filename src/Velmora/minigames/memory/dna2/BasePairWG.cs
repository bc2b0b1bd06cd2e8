using System.Numerics;

namespace Velmora;

/// <summary>One pair of bases in the strand. Its second base may be missing.</summary>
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

    internal Node scoreBubblePOS = null!;

    internal OpacityGroup Group { get; private set; } = null!;

    /// <summary>Letter of the first base; 0 before `Show`.</summary>
    internal char First { get; private set; }

    /// <summary>Adds a pair to the middle of a parent that is as wide as the screen.</summary>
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

    /// <param name="complete">True: the second base is there from the start.</param>
    public void Show(char acid, bool complete)
    {
        First = _first.Letter = acid;
        _second.Letter = DnaStrand.Partner(acid);
        _second.Node.On = complete;
        _open.On = !complete;
    }

    /// <summary>Tries a base as the partner. It slides in, and bounces off if it does not fit.</summary>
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
