/*
 * Runs the game in which numbered balloons are popped in ascending order. MG_prepareQuestion draws
 * the cells, sizes the grid, builds the balloons and ties their strings. Each click goes to Tap,
 * which compares the balloon with cells[_popped] and pops it or records the mistake. A wrong tap
 * or the last pop clears MG_waitForAnswer, and MG_processAnswer turns wasCorrect and _mistake into
 * reactions. The cells stay sorted, so _popped is both the count of pops and the index of the
 * balloon that is due.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Pop numbered balloons from the lowest to the highest.</summary>
public sealed class MG_LowPop : MiniGameController<MG_LowPop.LowPopConfig>
{
    private const int LargestRange = 500;
    private const float LargestBalloon = 246,
        RiseTime = 0.35f;

    /// <summary>Distance by which the balloons sink after each pop.</summary>
    private const float Sink = 14,
        Landed = 480;

    /// <summary>Degrees that are added to the swing with each question.</summary>
    private const float Wind = 0.8f,
        WindPeriod = 3.6f;

    /// <summary>Animals in the basket, one for each question in turn.</summary>
    internal static readonly string[] Passengers = ["fox", "bunny", "koala", "cat", "bear", "penguin"];

    /// <summary>Middle and size of the area for the balloons.</summary>
    private static readonly Vector2 SkyMiddle = new(Look.Width / 2, -690),
        Sky = new(650, 860);

    /// <summary>Colours of the balloons. Their number is part of the seeded puzzle, because each balloon draws one.</summary>
    private static readonly Rgba[] palette = [Look.Gold, Look.Cream, Look.Coral, Look.Mint, "#FF9AC8"];

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class LowPopConfig : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            x = Math.Clamp(x, 1, LargestRange);
            // Needs the clamped x, because LowPopGrid draws different numbers from a pool of 2 *
            // x: x = 5 allows 10 balloons, x = 8 or more all 16 places.
            z = Math.Clamp(z, 1, Math.Min(LowPopGrid.Places, 2 * x));
        }
    }

    internal ParticlesBurst particlesBurst = null!;
    internal AnswerPointerWG answerPointer = null!;

    /// <summary>Balloons, strings and basket, which move together.</summary>
    internal Node bunch = null!;

    internal Node basket = null!;
    internal Spectator passenger = null!;

    internal Node _grid = null!;
    internal BalloonStrings strings = null!;

    private LowPopButton[] cells = [];
    /// <summary>
    /// The balloon that was tapped out of turn; null as long as there was no wrong tap.
    /// </summary>
    private LowPopButton? _mistake;
    /// <summary>
    /// The balloon that TakeAlong adds to the bunch. It isn't a child of the grid, so it has to be
    /// destroyed separately.
    /// </summary>
    private Node? _lift;
    private int _popped;
    private bool wasCorrect;

    public override string MgKey => "lowpop";

    internal IReadOnlyList<LowPopButton> Cells => cells;

    private float CellSize => _grid.Box.Size.X / LowPopGrid.Width;

    public static LowPopGrid.Cell[] Grid(LowPopConfig config, ISeededRandom random) =>
        LowPopGrid.Make(config.x, config.z, palette.Length, random);

    protected override void MG_initGame()
    {
        MG_tutorialText = "Tap the numbers in order\nfrom lowest to highest";
        MgCorrectAnswerDelay = 0.8f;
        MG_defaultAnimationForCorrectAnswer = false;
    }

    protected override void MG_prepareQuestion(int i)
    {
        answerPointer.Hide(this);
        // Loops over a copy, so that destroying a child can't disturb the enumeration.
        foreach (var old in _grid.Children.ToArray())
            old.Destroy();
        _lift?.Destroy();
        _lift = null;
        (_popped, _mistake, wasCorrect) = (0, null, false);
        var numbers = Grid(_gameConfig, MG_Random);
        // Must come before the balloons are made, because CellSize is read from the size of the
        // grid.
        FillSky(numbers);
        cells = [.. numbers.Select(cell => LowPopButton.New(_grid, cell, palette[cell.Color], CellSize))];
        foreach (var cell in cells)
        {
            cell.Button.Clicked += () => Tap(cell);
            // Delays come from MG_AnimRNG, because a draw from MG_Random would change the puzzles
            // that follow.
            cell.Node.ScaleTo(1, 0.2f).From(default).Ease(GameBoard.Appearing).Delay(MG_AnimRNG.Next(0.2f));
        }
        // Needs the new cells and _popped = 0, or strings would be tied to the wrong balloons.
        TieStrings();
        passenger.Animal = Passengers[i % Passengers.Length];
        Tweens.KillAll(bunch);
        bunch.PlaceTo(default, RiseTime).From(new(0, -400)).Ease(Ease.OutCubic);
        // The first question has no swing; the sixth, with i = 5, has 4 degrees.
        bunch.Rock(true, Wind * i, period: WindPeriod);
        MG_hurry(false);
    }

    /// <summary>Scales the balloons to fill the sky: the fewer rows and columns they use, the larger they are.</summary>
    private void FillSky(LowPopGrid.Cell[] numbers)
    {
        var low = new Vector2(numbers.Min(cell => cell.Column), numbers.Min(cell => cell.Row));
        var high = new Vector2(numbers.Max(cell => cell.Column), numbers.Max(cell => cell.Row));
        // Columns 0 to 3 and rows 0 to 3 leave 650 / 4 = 162.5 by 860 / 4 = 215, so the side is
        // 162.5. A single cell would have 650 by 860 and is held at LargestBalloon.
        var room = Sky / (high - low + Vector2.One);
        var side = MathF.Min(LargestBalloon, MathF.Min(room.X, room.Y));
        _grid.Box.Size = new(LowPopGrid.Width * side);
        // Brings the middle of the used cells, not that of the grid, to SkyMiddle. If only columns
        // 0 and 1 are used, their middle is 0.5 instead of 1.5, so the grid moves one side to the
        // right.
        _grid.Box.Place = SkyMiddle + side * (new Vector2((LowPopGrid.Width - 1) / 2f) - (low + high) / 2);
    }

    private void TieStrings() => strings.Ends = cells.Skip(_popped).Select(Knot);

    private Vector2 Knot(LowPopButton cell)
    {
        var place = cell.Node.Box.Place;
        // Places count upwards but the strings are drawn downwards from the upper edge, hence the
        // changed signs. A grid 650 high at -690 has its top at 690 - 325 = 365; half a cell is
        // added to reach the lower edge of the balloon.
        return new(_grid.Box.Place.X - _grid.Box.Size.X / 2 + place.X, -_grid.Box.Place.Y - _grid.Box.Size.Y / 2 - place.Y + CellSize / 2);
    }

    private void Tap(LowPopButton cell)
    {
        if (!MG_waitForAnswer)
            return;
        _soundManager.PlaySound(MiniGameSoundId.Bubble);
        // The index stays in range, because the last pop clears MG_waitForAnswer and later taps
        // return above.
        if (cell != cells[_popped])
        {
            MG_waitForAnswer = false;
            _mistake = cell;
            MG_wrongAnswerShake(cell.Node, 20);
            return;
        }
        cell.Pop();
        // The loose string is a separate copy. TieStrings then leaves this balloon out, which
        // works only after _popped was raised.
        strings.Drop(Knot(cell));
        _popped++;
        TieStrings();
        // The target is counted from the start, not from the present place, so quick taps can't
        // add up wrongly: the third pop always leads to -42.
        bunch.PlaceTo(new(0, -Sink * _popped), 0.4f).Ease(Ease.OutBack);
        wasCorrect = _popped == cells.Length;
        if (!wasCorrect)
        {
            passenger.Nod();
            return;
        }
        MG_waitForAnswer = false;
        particlesBurst.AnimateParticleFX(cell.Node, 0, 0.3f, CellSize, false);
    }

    protected override bool MG_processAnswer()
    {
        if (!wasCorrect)
        {
            // Without a right answer at least one balloon is left, so cells[_popped] exists.
            answerPointer.Show(cells[_popped].Node, _mistake?.Node);
            passenger.Pity();
            return false;
        }
        passenger.Cheer();
        if (MG_isLastQuestion)
            Celebrate();
        else
            bunch.PlaceTo(new(0, -Landed), 0.3f).Ease(Ease.InQuad).Delay(0.6f);
        return true;
    }

    /// <summary>Lets new balloons rise after the last question, because all others were popped.</summary>
    private void Celebrate()
    {
        const int balloons = 13;
        for (var i = 0; i < balloons; i++)
        {
            var side = MG_AnimRNG.Range(150, 230f);
            // 4 and 13 share no factor, so i * 4 % 13 gives each of the 13 columns once, in the
            // order 0, 4, 8, 12, 3 and so on, and successive balloons rise apart.
            var x = (i * 4 % balloons + 0.5f) / balloons * Look.Width - side / 2;
            var balloon = LowPopButton.Balloon(Node, x, Look.Height, side, palette[i % palette.Length]).Node.Parent!;
            balloon
                .MoveBy(new(0, Look.Height + side), MG_AnimRNG.Range(1.8f, 2.4f))
                .Ease(Ease.InSine)
                .Delay(0.08f * i)
                .OnEnd(balloon.Destroy);
            balloon.Rock(true, 4);
            balloon.Index = bunch.Index;
        }
        TakeAlong();
    }

    /// <summary>Adds a balloon that carries the last passenger.</summary>
    private void TakeAlong()
    {
        const float side = 260,
            top = 620;
        _lift = LowPopButton.Balloon(bunch, (Look.Width - side) / 2, top, side, Look.Gold).Node.Parent!;
        _lift.Index = 0;
        var place = _lift.Position;
        // The string is tied only when the balloon has arrived, because its end is fixed at the
        // final place and wouldn't follow the rise.
        _lift.MoveTo(place, 1).From(place - new Vector2(0, Look.Height - top)).Ease(Ease.OutBack).Delay(0.5f).OnEnd(Tie);

        void Tie() => strings.Ends = [new(Look.Width / 2, top + 0.97f * side)];
    }

    protected override void MG_hurry(bool late)
    {
        passenger.Hurry(late);
        // The balloons always sway a little, each with its own period.
        foreach (var cell in cells.Skip(_popped))
            cell.Node.Rock(true, late ? 6 : 3, period: (late ? 0.5f : 1) * MG_AnimRNG.Range(1.7f, 2.4f));
    }

    /// <summary>Lets the remaining balloons fly away.</summary>
    protected override void MG_rest(bool timeIsUp) => bunch.MoveBy(new(0, Look.Height), 0.6f).Ease(Ease.InQuad);
}
