using System.Numerics;

namespace Velmora;

/// <summary>
/// Shows a bullseye for each fleet, which grows with every hit, and the current value of the prize. The prize is won with the last fleet.
/// A fox watches.
/// </summary>
public sealed class ShootUpTally : Component
{
    private const float Left = 165,
        Width = 560,
        Disc = 58,
        Step = 112,
        Flight = 0.4f,
        Paying = 1,
        Count = 0.25f;

    private readonly List<Node> _discs = [];
    private Label _prize = null!;
    private Node _sign = null!,
        _flying = null!;
    private Spectator _fox = null!;
    private int _of,
        _gone,
        _worth;
    private bool _won;

    public int Hits { get; private set; }

    /// <summary>Whether every target was hit.</summary>
    public bool Full => Hits == _of;

    public string Prize => _prize.Text;

    /// <summary>Starts a new game. A prize that was just won stays visible while it is added to the score.</summary>
    public void Begin(int of)
    {
        (Hits, _gone, _of) = (0, 0, of);
        Tweens.KillAll(Node);
        if (_won)
            new Sequence(Node).Pause(Paying).OnEnd(Clear);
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

    /// <param name="place">Position of the target on the screen.</param>
    /// <param name="fleet">Index of the fleet, from 0.</param>
    /// <param name="share">Share of the fleet that is hit.</param>
    /// <param name="prize">Minimum prize of the whole game.</param>
    public void Hit(Vector2 place, int fleet, float share, int prize)
    {
        Hits++;
        _gone++;
        var (disc, worth) = (_discs[fleet], prize * Hits / _of);
        var flying = disc.Clone(_flying);
        flying.Position = _flying.ToLocal(place);
        // Golden, so that players do not shoot at it.
        flying.Get<SpritePicture>()!.Color = Look.Gold;
        flying
            .MoveTo(disc.Position, Flight)
            .Ease(Ease.InQuad)
            .OnEnd(() =>
            {
                flying.Destroy();
                // The last ones arrive after the win, when the final prize is already shown.
                if (_gone < _of)
                    Raise(worth);
                disc.ScaleTo(share, 0.25f).Ease(Ease.OutBack);
            });
    }

    public void Pass() => _gone++;

    public void Win(int prize)
    {
        _won = true;
        Raise(prize);
        _fox.Cheer();
        foreach (var disc in _discs)
            disc.Hop();
    }

    public void Lose()
    {
        foreach (var late in _flying.Children.ToList())
            late.Destroy();
        Show(0);
        _fox.Pity();
        foreach (var disc in _discs)
            disc.ScaleTo(0, 0.5f).Ease(Ease.InBack);
    }

    public void Hurry(bool late) => _fox.Hurry(late);

    private void Raise(int prize)
    {
        Show(prize);
        Tweens.Complete(_sign);
        _sign.Hop(12, Count);
        _fox.Nod();
    }

    private void Show(int prize)
    {
        Tweens.KillAll(_prize.Node);
        _prize.CountTo(_worth, prize, Count);
        _worth = prize;
    }

    public static ShootUpTally Build(Node board, int fleets)
    {
        var node = board.Put("Tally", Left, GameBoard.Top + 88, Width, Disc);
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
        tally._fox = Spectator.New(board, "fox", 10, 232, 150);
        tally._sign = board.Put("Prize", Left, GameBoard.Top, Width, 84);
        tally._sign.AddBox(Styles.Capsule with { Fill = Look.Well }).Hits = false;
        tally._sign.Put("Word", 36, 0, 200, 84).Write("Prize", TextStyle.Title);
        tally._prize = tally._sign.Put("Worth", 220, 0, 304, 84).Write("0", TextStyle.BigNumber.At(70), Align.End).Tone(Look.Gold);
        tally._prize.Wrap = false;
        return tally;
    }
}
