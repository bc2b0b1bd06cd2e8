using System.Numerics;

namespace Velmora;

/// <summary>Counts what was hit: the points come only with the last fleet, so each bullseye flies here meanwhile.</summary>
public sealed class ShootUpTally : Component
{
    private const float Height = 60,
        Disc = 44,
        Flight = 0.4f;

    private Label _count = null!;
    private SpritePicture _disc = null!;
    private int _of;

    public int Hits { get; private set; }

    /// <summary>None got through.</summary>
    public bool Full => Hits == _of;

    public string Words => $"{Hits} of {_of}";

    public void Begin(int of)
    {
        (Hits, _of) = (0, of);
        Show();
    }

    /// <param name="place">On the screen.</param>
    public void Add(Vector2 place)
    {
        Hits++;
        var flying = _disc.Node.Clone(Node);
        var (from, to) = (Node.ToLocal(place), _disc.Node.Position);
        flying.Position = from;
        flying.ScaleTo(1, Flight).From(new(1.4f));
        flying
            .MoveTo(to, Flight)
            .Ease(Ease.InQuad)
            .OnEnd(() =>
            {
                flying.Destroy();
                Show();
                Tweens.Complete(_disc.Node);
                _disc.Node.PunchScale(0.3f, 0.25f, 2, 0.5f);
            });
    }

    private void Show() => _count.Text = $"{Hits}/{_of}";

    public static ShootUpTally Build(Node board)
    {
        var node = board.Put("Tally", Look.Width / 2 - 90, 224, 180, Height);
        node.Dress(Styles.Capsule with { Corner = Height / 2 }).Hits = false;
        var tally = node.Add<ShootUpTally>();
        tally._disc = node.PutMiddle("Disc", new(-58, 0), Disc).Add<SpritePicture>();
        (tally._disc.Key, tally._disc.Hits) = ("shootup/bullseye", false);
        tally._count = node.Put("Count", 60, 0, 108, Height).Write("", TextStyle.Head, Align.Middle).Shrink(24);
        tally._count.Wrap = false;
        return tally;
    }
}
