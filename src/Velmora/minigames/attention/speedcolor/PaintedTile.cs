/*
 * Shows a word above coloured paint that sways inside an answer tile. On builds a masked window in
 * which the flat fill and both waves are children of `_paint`, so moving that one node moves them
 * together. Show sets the word and colour, puts the paint back and starts the swaying, and the
 * other methods then act on the same node.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A word above moving paint, on the face of an answer.</summary>
public sealed class PaintedTile : Component
{
    // The paint is wider than the tile, so that its ends stay hidden while it moves.
    private const float Level = 0.47f,
        WaveHeight = 200,
        Wider = 90,
        Overlap = 8;
    private const float SwayTime = 2,
        Sway = 2.5f,
        Slop = 12;

    private Label _word = null!;
    private Node _paint = null!;
    private SpritePicture _wave = null!;
    private Box _rest = null!;
    private Vector2 _home;

    public static PaintedTile On(AnswerTile tile, float corner)
    {
        var window = tile.Face.Fill("Window");
        var painted = window.Add<PaintedTile>();
        window.Add<Mask>().Corner = corner;
        // Fills the lower 47 percent of the window. The pivot is on the upper edge, so the paint
        // rocks around the middle of its surface.
        painted._paint = Part(window, "Paint", 0, Level, -Wider, pivot: 1);
        painted._home = painted._paint.Box.Place;
        painted._rest = Part(painted._paint, "Rest", 0, 1, 0).AddBox(new BoxStyle());
        // The fill starts 192 below the top of the paint and the wave reaches down to 200, so 8 of
        // overlap hide the seam.
        painted._rest.Node.Box.InsetMax = new(0, Overlap - WaveHeight);
        // Reaches 300 below the paint, so that no gap opens at the bottom when it tilts or rises.
        painted._rest.Node.Box.InsetMin = new(0, -300);
        painted._wave = Wave("wave");
        // Not kept in a field, because Show colours only the first wave.
        Wave("wave-light");
        painted._word = Part(window, "Word", Level + 0.08f, 1, 14).Write("", TextStyle.Board.At(100), Align.Middle).Shrink(40);
        // All words have an outline: yellow could not be read on cream without it.
        (painted._word.Wrap, painted._word.Outline) = (false, 3);
        return painted;

        SpritePicture Wave(string name)
        {
            var picture = Part(painted._paint, name, 1, 1, 0).Add<SpritePicture>();
            (picture.Key, picture.KeepAspect, picture.Hits) = ("paint/" + name, false, false);
            picture.Node.Box.InsetMin = new(0, -WaveHeight);
            return picture;
        }
    }

    /// <summary>
    /// `from` and `to` are fractions of the parent's height, from the bottom. A positive `side`
    /// narrows the node and a negative one widens it: -90 adds 180 in all.
    /// </summary>
    private static Node Part(Node parent, string name, float from, float to, float side, float pivot = 0.5f)
    {
        var node = parent.Fill(name);
        node.Box.Pivot = new(0.5f, pivot);
        (node.Box.AnchorMin, node.Box.AnchorMax) = (new(0, from), new(1, to));
        (node.Box.InsetMin, node.Box.InsetMax) = (new(side, 0), new(-side, 0));
        return node;
    }

    public void Show(string word, Rgba color)
    {
        _word.Text = word;
        _word.Color = _wave.Color = color;
        _word.OutlineColor = RaisedButton.Shade(RaisedButton.Shade(color));
        // Matches the shadow under the wave.
        _rest.Style = new BoxStyle { Fill = Shapes.Shade(color, 0.14f) };
        // The tweens must end before the place is reset, or a running Rise would move the paint
        // again.
        Tweens.KillAll(_paint);
        _paint.Box.Place = _home;
        Hurry(false);
    }

    /// <summary>
    /// The paint sways in both cases; `late` only cuts the period from 2 seconds to 1.
    /// </summary>
    public void Hurry(bool late) => _paint.Rock(true, Sway, period: late ? SwayTime / 2 : SwayTime);

    public void Rise() => _paint.PlaceTo(_home + new Vector2(0, 24), 0.2f).Ease(Ease.OutBack);

    public void Spill()
    {
        // Rocking and punching both turn this node, so the rocking stops first.
        _paint.Rock(false);
        _paint.PunchAngle(Slop, 0.7f, 4);
    }

    public void Settle() => _paint.Rock(false);
}
