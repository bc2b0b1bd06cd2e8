using System.Numerics;

namespace Velmora;

/// <summary>An animal that watches the game. It nods at each step, cheers at correct answers and looks sad at wrong ones.</summary>
public sealed class Spectator : Component
{
    private const float Feeling = 1.3f,
        Jump = 0.16f,
        Idle = 3.5f,
        Walk = 0.6f,
        Side = 160,
        Chin = 0.88f;

    private string _animal = "";
    private SpritePicture _face = null!;

    /// <summary>Creates a spectator that sits on an edge. Call it after the edge is created, so that the whole face is visible.</summary>
    public static Spectator On(Node parent, string animal, float middle, float edge, float side = Side) =>
        New(parent, animal, middle - side / 2, edge - Chin * side, side);

    /// <summary>Creates a spectator at a free position, such as on a leaf.</summary>
    /// <param name="animal">An animal that also has a "joy" and a "sorry" face.</param>
    public static Spectator New(Node parent, string animal, float x, float y, float side)
    {
        var place = parent.Put("Spectator", x, y, side, side);
        place.Add<Decoration>();
        var onlooker = place.Add<Spectator>();
        onlooker._face = place.Sprite("", 0, 0, side, side);
        onlooker.Animal = animal;
        return onlooker;
    }

    public string Animal
    {
        set
        {
            _animal = "critters/" + value;
            CancelCalls(CalmDown);
            CalmDown();
        }
    }

    private Node Head => _face.Node;
    private float Height => Jump * Node.Box.Size.Y;

    protected override void OnStart() => CallLater(Stretch, Idle, repeatEvery: Idle);

    /// <summary>Looks up to see better while the player is thinking.</summary>
    private void Stretch() => Head.Hop(Height / 3, 0.7f);

    public void Nod() => Head.Hop(-Height / 3, 0.2f);

    public void React(bool isCorrect)
    {
        if (isCorrect)
            Cheer();
        else
            Pity();
    }

    public void Cheer()
    {
        Feel("-joy");
        Head.Hop(Height, 0.35f);
        Head.Hop(Height, 0.35f, 0.4f);
    }

    public void Pity()
    {
        Feel("-sorry");
        Head.PunchPlace(new(Height / 2, 0), 0.6f, 4, 0.5f);
    }

    /// <summary>Hops to its position from the side of the screen.</summary>
    public void Come(bool fromRight)
    {
        Tweens.Complete(Node);
        var place = Node.Position;
        Node.On = true;
        Node.Position += Away(fromRight);
        Node.JumpTo(place, Height, 3, Walk);
    }

    public void Leave(bool toRight)
    {
        Tweens.Complete(Node);
        var place = Node.Position;
        Node.JumpTo(place + Away(toRight), Height, 3, Walk).Delay(Feeling / 2).OnEnd(() => (Node.On, Node.Position) = (false, place));
    }

    private Vector2 Away(bool right)
    {
        var (middle, half) = (Node.Box.Place.X, Node.Box.Size.X / 2);
        return new(right ? Look.Width + half - middle : -half - middle, 0);
    }

    public void Hurry(bool late) => Head.Breathe(late, 1.08f, 0.5f);

    private void Feel(string face)
    {
        CancelCalls(CalmDown);
        _face.Key = _animal + face;
        CallLater(CalmDown, Feeling);
    }

    private void CalmDown() => _face.Key = _animal;
}
