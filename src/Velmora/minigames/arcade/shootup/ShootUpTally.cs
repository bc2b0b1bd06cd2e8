using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>A bullseye for each fleet, which grows with every hit, and what the game is worth so far: it is won with the last fleet.</summary>
public sealed class ShootUpTally : Component
{
    private const float Left = 115,
        Disc = 54,
        Step = 62,
        Flight = 0.4f,
        Paying = 1;

    private readonly List<Node> _discs = [];
    private Label _prize = null!;
    private Node _flying = null!;
    private int _of,
        _gone;
    private bool _won;

    public int Hits { get; private set; }

    /// <summary>None got through.</summary>
    public bool Full => Hits == _of;

    public string Words => $"{Hits} of {_of}";

    public string Prize => _prize.Text;

    /// <summary>What was won before stays to be seen while it is paid.</summary>
    public void Begin(int of)
    {
        (Hits, _gone, _of) = (0, 0, of);
        Tweens.KillAll(_prize.Node);
        if (_won)
            new Sequence(_prize.Node).Pause(Paying).OnEnd(Clear);
        else
            Clear();
        _won = false;
    }

    private void Clear()
    {
        foreach (var disc in _discs)
        {
            Tweens.KillAll(disc);
            disc.Scale = Vector2.Zero;
        }
        Show(0);
    }

    /// <param name="place">Of the target, on the screen.</param>
    /// <param name="fleet">From 0.</param>
    /// <param name="share">So much of the fleet is hit.</param>
    /// <param name="prize">What the whole game brings at least.</param>
    public void Hit(Vector2 place, int fleet, float share, int prize)
    {
        Hits++;
        _gone++;
        var (disc, worth) = (_discs[fleet], prize * Hits / _of);
        var flying = disc.Clone(_flying);
        flying.Position = _flying.ToLocal(place);
        // Nobody shoots at it: it is of gold.
        flying.Get<SpritePicture>()!.Color = Look.Gold;
        flying
            .MoveTo(disc.Position, Flight)
            .Ease(Ease.InQuad)
            .OnEnd(() =>
            {
                flying.Destroy();
                // The last ones come when the game is already won, and its prize stands there.
                if (_gone < _of)
                    Show(worth);
                disc.ScaleTo(share, 0.25f).Ease(Ease.OutBack);
            });
    }

    public void Pass() => _gone++;

    public void Win(int prize)
    {
        _won = true;
        Show(prize);
        foreach (var disc in _discs)
            disc.Hop();
    }

    public void Lose()
    {
        foreach (var late in _flying.Children.ToList())
            late.Destroy();
        Show(0);
        foreach (var disc in _discs)
            disc.ScaleTo(0, 0.5f).Ease(Ease.InBack);
    }

    private void Show(int prize) => _prize.Text = string.Create(CultureInfo.InvariantCulture, $"Prize {prize:N0}");

    public static ShootUpTally Build(Node board, int fleets)
    {
        var node = board.Put("Tally", Left, 228, fleets * Step, Disc);
        var tally = node.Add<ShootUpTally>();
        for (var i = 0; i < fleets; i++)
        {
            var place = new Vector2(Step * (i - (fleets - 1) / 2f), 0);
            Bullseye("Socket").Color = Look.Ink.WithAlpha(0.3f);
            tally._discs.Add(Bullseye("Disc").Node);

            SpritePicture Bullseye(string name)
            {
                var picture = node.PutMiddle(name, place, Disc).Add<SpritePicture>();
                (picture.Key, picture.Hits) = ("shootup/bullseye", false);
                return picture;
            }
        }
        tally._flying = node.Fill("Flying");
        tally._prize = board.Put("Prize", Left + fleets * Step + 20, 228, 270, Disc).Write("", TextStyle.Head, Align.Start).Tone(Look.Ink);
        tally._prize.Wrap = false;
        return tally;
    }
}
