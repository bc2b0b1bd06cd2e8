/*
 * Shows a CutPicture stretched to the box of its node and accepts touches by the outline of the
 * piece. A change of Piece or State asks for a repaint, and Look and Overflow then describe the
 * new drawing.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>
/// Shows one piece of a picture. The rectangle of the node is the cell of the piece, but only touches inside the outline count.
/// </summary>
public sealed class PicturePiece : PaintedGraphic
{
    private CutPicture? _piece;
    private PieceState _state;

    public CutPicture? Piece
    {
        get => _piece;
        set
        {
            _piece = value;
            Repaint();
        }
    }

    public PieceState State
    {
        get => _state;
        set
        {
            if (_state == value)
                return;
            _state = value;
            Repaint();
        }
    }

    /// <summary>
    /// Equal to the key under which CutPicture.Cut stored its images, so those can be reused.
    /// </summary>
    protected override object Look => _piece?.LookOf(_state) ?? typeof(PicturePiece);

    /// <summary>
    /// Reach is in cell units: 40 for a cell 100 wide becomes 20 on a node 50 wide.
    /// </summary>
    public override float Overflow => _piece == null ? 0 : _piece.Reach(_state) * Node.Box.CurrentSize.X / _piece.Cell.Width;

    public override bool Contains(Vector2 local)
    {
        if (_piece == null)
            return base.Contains(local);
        var area = Node.Box.Area;
        // The outline has y pointing down from the upper left corner, so y is flipped.
        return _piece.Outline.Contains(
            (local.X - area.X) * _piece.Cell.Width / area.Width,
            (area.Top - local.Y) * _piece.Cell.Height / area.Height
        );
    }

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        if (_piece == null)
            return;
        canvas.Save();
        canvas.Scale(width / _piece.Cell.Width, height / _piece.Cell.Height);
        _piece.Paint(canvas, _state);
        canvas.Restore();
    }
}
