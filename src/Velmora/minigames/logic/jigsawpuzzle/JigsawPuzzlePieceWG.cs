using System.Numerics;

namespace Velmora;

/// <summary>A piece of a jigsaw: it lies in the pool, on a wrong cell, or for good on its own.</summary>
public sealed class JigsawPuzzlePieceWG : Component
{
    private const float QuarterTurn = -90,
        TurnTime = 0.15f;

    /// <summary>In the pool pieces are smaller, so that they lie beside each other with their knobs.</summary>
    private const float PoolScale = 0.6f;

    private PicturePiece _picture = null!;
    private Node _bays = null!;
    private Vector2 _middle;
    private int _turns;
    private Node? _incorrectFlag;

    /// <summary>What is seen of it; it turns, rocks and shakes while the piece itself is carried about.</summary>
    public Node Face { get; private set; } = null!;

    public Draggable Drag { get; private set; } = null!;

    /// <summary>Its own cell.</summary>
    public JigsawPuzzleCellWG correctCell { get; set; } = null!;

    /// <summary>The one that it lies in.</summary>
    public JigsawPuzzleCellWG? droppedCell { get; private set; }

    /// <summary>Its place in the pool follows from it.</summary>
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

    /// <summary>Links both.</summary>
    public void PutInto(JigsawPuzzleCellWG? cell)
    {
        if (droppedCell != null)
            droppedCell.droppedTile = null;
        droppedCell = cell;
        if (cell != null)
            cell.droppedTile = this;
    }

    /// <summary>Clockwise.</summary>
    public void Turn(int quarters, bool atOnce = false)
    {
        _turns += quarters;
        if (atOnce)
            Face.Angle = _turns * QuarterTurn;
        else
            Face.SpinTo(_turns * QuarterTurn, TurnTime).Id((this, "turn"));
    }

    /// <summary>
    /// It grows in the hand and on the board. In the pool its middle is that of all that is seen, knobs too, and as small as it
    /// is there, a finger may also touch its bays.
    /// </summary>
    public void Resize(bool inPool, float seconds = 0.12f)
    {
        Tweens.KillId((this, "size"));
        Face.ScaleTo(inPool ? PoolScale : 1, seconds).Ease(Ease.OutSine).Id((this, "size"));
        _bays.On = inPool;
        _picture.Node.PlaceTo(inPool ? -_middle : Vector2.Zero, seconds).Ease(Ease.OutSine).Id((this, "size"));
    }

    public void Rock(bool on) => Face.Rock(on, 2, _turns * QuarterTurn);

    /// <summary>It lies where it doesn't belong, or nowhere.</summary>
    public void MarkMisplaced()
    {
        _incorrectFlag ??= Node.Fill("Misplaced");
        _incorrectFlag.GetOrAdd<AnswerFrame>().Corner = 30;
    }
}
