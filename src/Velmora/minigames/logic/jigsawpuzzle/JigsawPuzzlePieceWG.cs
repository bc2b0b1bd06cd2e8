using System.Numerics;

namespace Velmora;

/// <summary>A piece of a jigsaw puzzle. It is in the pool, on a wrong cell, or fixed on the right one.</summary>
public sealed class JigsawPuzzlePieceWG : Component
{
    private const float QuarterTurn = -90,
        TurnTime = 0.15f;

    /// <summary>Scale of a piece in the pool, where the knobs of neighbours must not overlap.</summary>
    private const float PoolScale = 0.6f;

    private PicturePiece _picture = null!;
    private Node _bays = null!;
    private Vector2 _middle;
    private int _turns;
    private Node? _incorrectFlag;

    /// <summary>Visible part of the piece. It turns and shakes while the piece itself moves.</summary>
    public Node Face { get; private set; } = null!;

    public Draggable Drag { get; private set; } = null!;

    /// <summary>Cell where the piece belongs.</summary>
    public JigsawPuzzleCellWG correctCell { get; set; } = null!;

    /// <summary>Cell with the piece; null if it is not on the board.</summary>
    public JigsawPuzzleCellWG? droppedCell { get; private set; }

    /// <summary>Random number that decides the order in the pool.</summary>
    public float randomIndex { get; set; }

    public PieceState State
    {
        get => _picture.State;
        set => _picture.State = value;
    }

    public bool isCorrectRotation => _turns % 4 == 0;
    public bool isCorrect => droppedCell == correctCell && isCorrectRotation;

    public static JigsawPuzzlePieceWG New(Node canvas, string name, float side, CutPicture picture)
    {
        var node = new Node(name, canvas);
        node.Box.Size = new(side);
        var piece = node.Add<JigsawPuzzlePieceWG>();
        piece.Face = node.Fill("Face");
        piece._picture = piece.Face.Fill("Picture").Add<PicturePiece>();
        piece._picture.Piece = picture;
        piece._bays = piece._picture.Node.Fill("Bays");
        piece._bays.Add<TapArea>();
        piece._bays.On = false;
        var seen = picture.Outline.Bounds;
        piece._middle = new(seen.MidX - picture.Cell.Width / 2, picture.Cell.Height / 2 - seen.MidY);
        piece.Drag = node.Add<Draggable>();
        (piece.Drag.HasShadow, piece.Drag.Reach) = (false, float.PositiveInfinity);
        return piece;
    }

    /// <summary>Puts the piece into the cell and updates both. Null takes it off the board.</summary>
    public void PutInto(JigsawPuzzleCellWG? cell)
    {
        if (droppedCell != null)
            droppedCell.droppedTile = null;
        droppedCell = cell;
        if (cell != null)
            cell.droppedTile = this;
    }

    /// <summary>Turns the piece clockwise.</summary>
    public void Turn(int quarters, bool atOnce = false)
    {
        _turns += quarters;
        if (atOnce)
            Face.Angle = _turns * QuarterTurn;
        else
            Face.SpinTo(_turns * QuarterTurn, TurnTime).Id((this, "turn"));
    }

    /// <summary>
    /// Scales the piece down in the pool, and up for the board. In the pool it is centred on its visible part including the
    /// knobs, and can also be touched between them, because it is small.
    /// </summary>
    public void Resize(bool inPool, float seconds = 0.12f)
    {
        Tweens.KillId((this, "size"));
        Face.ScaleTo(inPool ? PoolScale : 1, seconds).Ease(Ease.OutSine).Id((this, "size"));
        _bays.On = inPool;
        _picture.Node.PlaceTo(inPool ? -_middle : Vector2.Zero, seconds).Ease(Ease.OutSine).Id((this, "size"));
    }

    public void Rock(bool on) => Face.Rock(on, 2, _turns * QuarterTurn);

    /// <summary>Marks a piece that is on a wrong cell or not on the board at the end.</summary>
    public void MarkMisplaced()
    {
        _incorrectFlag ??= Node.Fill("Misplaced");
        _incorrectFlag.GetOrAdd<AnswerFrame>().Corner = 30;
    }
}
