/*
 * Draws a calendar sheet with a coral head, two rings, a face and a text area. New builds the
 * parts and returns the component. Wear is the common path for mood changes: it stops the eyes and
 * swaps the pictures of eyes and mouth, after which Puzzle starts a new spin and Smile sets the
 * eyes upright. The game writes its question and solution into Words.
 */
namespace Velmora;

/// <summary>A calendar sheet with the question. Its face looks dizzy until the question is answered.</summary>
public sealed class CalendarFace : Component
{
    private const float TurnTime = 3,
        EyeSide = 96,
        Head = 112;

    private readonly SpritePicture[] _eyes = new SpritePicture[2];
    private SpritePicture _mouth = null!;

    public Label Words { get; private set; } = null!;

    public static CalendarFace New(Node board, float x, float y, float width, float height)
    {
        var sheet = board.Put("Calendar", x, y, width, height);
        sheet.Angle = 1.2f;
        var head = Head / height;
        // Two stops only 0.001 apart make a hard edge between head and paper. With a height of 486
        // the edge lies at 112 / 486, about 0.23.
        var paper = new Gradient([new(Look.Coral, 0), new(Look.Coral, head), new(Look.Cream, head + 0.001f), new(Look.Cream, 1)]);
        sheet.AddBox(Styles.Paper with { Gradient = paper, TopLight = 4, TopLightAlpha = 0.4f }).Hits = false;
        foreach (var at in (ReadOnlySpan<float>)[110, width - 110])
            Ring(sheet, at, 36, 80, "#7E2A44");

        var face = sheet.Add<CalendarFace>();
        var middle = width / 2;
        foreach (var side in (ReadOnlySpan<int>)[-1, 1])
        {
            var cheek = sheet.Put("Cheek", middle + side * 128 - 17, 66, 34, 34);
            cheek.AddBox(new BoxStyle { Fill = "#E0485A", Corner = 17 }).Hits = false;
            // Side -1 gives index 0 and side 1 gives index 1. On a sheet 690 wide the eyes start
            // at x 231 and 363.
            face._eyes[(side + 1) / 2] = sheet.Sprite("", middle + side * 66 - EyeSide / 2, 2, EyeSide, EyeSide);
        }
        face._mouth = sheet.Sprite("", middle - 36, 40, 72, 72);
        // The text starts 6 below the head and ends 20 above the bottom edge: for a height of 486
        // it runs from 118 to 466.
        face.Words = sheet
            .Text("", TextStyle.Hero.At(92), 20, Head + 6, width - 40, height - Head - 26, Align.Middle)
            .Tone(Look.Ink)
            .Shrink(30);
        (face.Words.LineHeight, face.Words.Rich) = (1.06f, true);
        return face;
    }

    /// <summary>Adds one of the rings that hold a calendar sheet, and the hole for it.</summary>
    internal static void Ring(Node sheet, float x, float width, float height, Rgba hole)
    {
        // Here x is the centre of the ring, and 38% of its height stands above the top of the
        // sheet.
        var holder = sheet.Put("Holder", x - width / 2, -height * 0.38f, width, height);
        var round = new BoxStyle { Corner = width / 2 };
        // Added before the ring and reaching lower: at height 80 the hole ends at 88, so 8 units
        // of it show below the ring.
        holder.Put("Hole", 0, height * 0.2f, width, height * 0.9f).AddBox(round with { Fill = hole }).Hits = false;
        holder.Put("Ring", 0, 0, width, height).AddBox(round with { Fill = "#E4E8FF", FillTo = "#AEB6EE" }).Hits = false;
    }

    /// <summary>Lets the eyes turn.</summary>
    /// <param name="late">Little time is left: the eyes turn twice as fast.</param>
    public void Puzzle(bool late)
    {
        // Wear must come first, since it kills the running spin. A second call can then change the
        // speed without two spins on one eye, and the turn goes on from the current angle.
        Wear("dizzy");
        foreach (var eye in _eyes)
            eye.Node.SpinTo(eye.Node.Angle - 360, late ? TurnTime / 2 : TurnTime).Ease(Ease.Linear).Loops(-1);
    }

    public void Smile()
    {
        Wear("happy");
        // The spin may have stopped at any angle, and a happy eye must stand upright.
        foreach (var eye in _eyes)
            eye.Node.Angle = 0;
        Node.Hop(14);
    }

    /// <summary>Stops the eyes.</summary>
    public void Rest() => Wear("dizzy");

    public void Nod() => Node.PunchAngle(4, 0.5f, 2);

    private void Wear(string mood)
    {
        foreach (var eye in _eyes)
        {
            Tweens.Kill(eye.Node);
            eye.Key = "calendar/eye-" + mood;
        }
        _mouth.Key = "calendar/mouth-" + mood;
    }
}
