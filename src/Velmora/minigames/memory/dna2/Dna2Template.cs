/*
 * Builds the board of the base pair game in code and fills the fields of its MG_dna2 controller.
 * The window masks a long strand made of layers, and the order in which they are added is the
 * order in which they cover each other. The controller later moves the layers "Pairs" and "Front"
 * by whole rows, so the measures here and its rowHeight must agree.
 */
using System.Numerics;

namespace Velmora;

public sealed class Dna2Template : MinigameAssetLocation
{
    private const float Pitch = 144,
        High = 114,
        First = 16,
        WindowTop = 164,
        WindowHeight = 1024,
        FogHeight = 60;
    /// <summary>
    /// Width of a base without its joint at the height of a pair: 114 * 240 / 104, about 263.
    /// </summary>
    private const float Body = High * DnaBase.BodyWidth / DnaBase.ArtHeight,
        ButtonHeight = 138,
        ButtonPitch = 160;

    /// <summary>Length by which the rails exceed the strand at each end.</summary>
    private const float Beyond = 700;

    private static readonly BoxStyle Marker = new()
    {
        Fill = "#3A2478",
        FillTo = "#2A1860",
        Border = 11,
        BorderColor = Look.Gold,
        Corner = 50,
        Glow = Styles.GoldGlow,
    };

    public override string key => "dna2";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_dna2();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_dna2>();
        // The controller scrolls by this value, so it must equal the distance at which the pairs
        // are placed below.
        game.rowHeight = Pitch;
        game.answerPointer = AnswerPointerWG.New(board);

        var window = board.Put("Strand", 0, WindowTop, Look.Width, WindowHeight);
        window.Add<Mask>();
        var strand = window.Fill("Strand");
        Rail(strand, "#A99BEA", 46, -1);
        strand
            .Put("Inside", Look.Width / 2 - Body, -Beyond, 2 * Body, Length)
            .AddBox(new BoxStyle { Fill = ((Rgba)"#F3EDFF").WithAlpha(0.5f) })
            .Hits = false;
        game.dnaTF = strand.Fill("Pairs");
        // The same rail as the next one, but darker and 9 lower, so it shows as a shadow under it.
        Rail(strand, "#B9A7D8", 50, 1, 9);
        Rail(strand, Look.Cream, 50, 1);
        // The second value is the height on the board as a share from 0 to 1, at which DressFog
        // picks the background colour.
        game.fog =
        [
            (window.Put("Fog", 0, 0, Look.Width, FogHeight).AddBox(new()), WindowTop / Look.Height),
            (window.Put("Fog", 0, WindowHeight - FogHeight, Look.Width, FogHeight).AddBox(new()), (WindowTop + WindowHeight) / Look.Height),
        ];
        foreach (var (strip, _) in game.fog)
            strip.Hits = false;

        // Added after the fog, so that the current pair, which MarkDue moves here, is drawn above
        // it.
        game.front = window.Fill("Front");
        game.polymeraseSPT = game.front.Put("Marker", 20, 0, 710, High + 44);
        game.polymeraseSPT.AddBox(Marker).Hits = false;
        // Stays off until MG_startGame has filled the pairs; OnFrame does nothing before that.
        game.polymeraseSPT.On = false;
        game.pairs = [.. Enumerable.Range(0, MG_dna2.dnaLength).Select(i => BasePairWG.New(game.dnaTF, First + i * Pitch, High))];
        // Fills two columns row by row: A and T at 1212, C and G at 1372. The integer division i /
        // 2 gives the row.
        game.answerButtons = [.. DnaStrand.acidNames.Select((letter, i) => Button(board, letter, i % 2 == 1, 1212 + i / 2 * ButtonPitch))];
        return board;
    }

    /// <summary>
    /// 20 * 144 + 2 * 700 = 4280.
    /// </summary>
    private const float Length = MG_dna2.dnaLength * Pitch + 2 * Beyond;

    private static DnaBase Button(Node board, char letter, bool atRight, float y)
    {
        const float width = ButtonHeight * DnaBase.ArtWidth / DnaBase.ArtHeight;
        var acid = DnaBase.New(board, atRight ? Look.Width - 25 - width : 25, y, ButtonHeight, atRight);
        acid.Letter = letter;
        acid.Node.Add<TapArea>();
        var click = acid.Node.Add<ClickReaction>();
        (click.PressScale, click.ClickSound, click.ClickGuard) = (1.03f, "", 0);
        return acid;
    }

    /// <summary>Adds one of the two winding rails. Those in the back wind in the opposite direction.</summary>
    private static void Rail(Node strand, Rgba color, float thick, int side, float lower = 0)
    {
        foreach (var sign in (ReadOnlySpan<int>)[-1, 1])
        {
            var rail = strand.Fill("Rail").Add<LineStrip>();
            (rail.Color, rail.Width) = (color, thick);
            var points = new Vector2[(int)(Length / 18)];
            for (var k = 0; k < points.Length; k++)
            {
                var down = k * 18 - Beyond;
                // A full wave takes four rows, with the widest swing of 26 after one row. A side
                // of -1 mirrors it, so back and front rails cross.
                var swing = MathF.Sin(down / Pitch * MathF.PI * 0.5f) * 26 * side;
                // Heights count upwards from the middle of the window, so going down the strand
                // lowers the value.
                points[k] = new(sign * (Body - 4 + swing), WindowHeight / 2 - down - lower);
            }
            rail.Set(points);
        }
    }
}

public sealed class ModPanelBuilder_dna2 : BackgroundModPanelBuilder<MG_dna2.DnaConfig, MG_dna2.IModData>;
