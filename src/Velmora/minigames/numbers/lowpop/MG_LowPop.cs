using System.Numerics;

namespace Velmora;

/// <summary>Balloons with numbers: pop them from the lowest to the highest.</summary>
public sealed class MG_LowPop : MiniGameController<MG_LowPop.LowPopConfig>
{
    private const int LargestRange = 500;
    private const float LargestBalloon = 246;

    /// <summary>Where balloons fly.</summary>
    private static readonly Vector2 SkyMiddle = new(Look.Width / 2, -690),
        Sky = new(720, 860);

    /// <summary>Part of the puzzle: a colour is drawn for each balloon.</summary>
    private static readonly Rgba[] palette = [Look.Gold, Look.Cream, Look.Coral, Look.Mint, "#FF9AC8"];

    public interface IModData : IBackgroundModData;

    public sealed class LowPopConfig : NumberGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            x = Math.Clamp(x, 1, LargestRange);
            z = Math.Clamp(z, 1, Math.Min(LowPopGrid.Places, 2 * x));
        }
    }

    internal BoardGround _bgGradient = null!;
    internal ParticlesBurst particlesBurst = null!;
    internal AnswerPointerWG answerPointer = null!;
    internal Node _grid = null!;
    internal BalloonStrings strings = null!;

    private LowPopButton[] cells = [];
    private LowPopButton? _mistake;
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
        _bgGradient.Gradient = _gameConfig.gradient;
    }

    protected override void MG_prepareQuestion(int i)
    {
        answerPointer.Hide(this);
        foreach (var old in _grid.Children.ToArray())
            old.Destroy();
        (_popped, _mistake, wasCorrect) = (0, null, false);
        var bunch = Grid(_gameConfig, MG_Random);
        FillSky(bunch);
        cells = [.. bunch.Select(cell => LowPopButton.New(_grid, cell, palette[cell.Color], CellSize))];
        foreach (var cell in cells)
        {
            cell.Button.Clicked += () => Tap(cell);
            cell.Node.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack).Delay(MG_AnimRNG.Next(0.2f));
        }
        // A string needs a balloon that pulls it up.
        strings.Ends = [];
        CallLater(TieStrings, 0.25f);
        MG_hurry(false);
    }

    /// <summary>The fewer places a bunch takes, the larger are its balloons.</summary>
    private void FillSky(LowPopGrid.Cell[] bunch)
    {
        var low = new Vector2(bunch.Min(cell => cell.Column), bunch.Min(cell => cell.Row));
        var high = new Vector2(bunch.Max(cell => cell.Column), bunch.Max(cell => cell.Row));
        var room = Sky / (high - low + Vector2.One);
        var side = MathF.Min(LargestBalloon, MathF.Min(room.X, room.Y));
        _grid.Box.Size = new(LowPopGrid.Width * side);
        _grid.Box.Place = SkyMiddle + side * (new Vector2((LowPopGrid.Width - 1) / 2f) - (low + high) / 2);
    }

    private void TieStrings() =>
        strings.Ends = cells
            .Skip(_popped)
            .Select(cell =>
            {
                var place = cell.Node.Box.Place;
                return new Vector2(
                    _grid.Box.Place.X - _grid.Box.Size.X / 2 + place.X,
                    -_grid.Box.Place.Y - _grid.Box.Size.Y / 2 - place.Y + CellSize / 2
                );
            });

    private void Tap(LowPopButton cell)
    {
        if (!MG_waitForAnswer)
            return;
        _soundManager.PlaySound(MiniGameSoundId.Bubble);
        if (cell != cells[_popped])
        {
            MG_waitForAnswer = false;
            _mistake = cell;
            MG_wrongAnswerShake(cell.Node, 20);
            return;
        }
        cell.Pop();
        _popped++;
        TieStrings();
        wasCorrect = _popped == cells.Length;
        if (!wasCorrect)
            return;
        MG_waitForAnswer = false;
        particlesBurst.AnimateParticleFX(cell.Node, 0, 0.3f, CellSize, false);
    }

    protected override bool MG_processAnswer()
    {
        if (!wasCorrect)
            answerPointer.Show(cells[_popped].Node, _mistake?.Node);
        else if (MG_isLastQuestion)
            Celebrate();
        return wasCorrect;
    }

    /// <summary>Nothing is left in the sky when the last one is popped, so new ones rise.</summary>
    private void Celebrate()
    {
        const int balloons = 13;
        for (var i = 0; i < balloons; i++)
        {
            var side = MG_AnimRNG.Range(150, 230f);
            var x = (i * 4 % balloons + 0.5f) / balloons * Look.Width - side / 2;
            var balloon = LowPopButton.Balloon(Node, x, Look.Height, side, palette[i % palette.Length]).Node.Parent!;
            balloon
                .MoveBy(new(0, Look.Height + side), MG_AnimRNG.Range(1.8f, 2.4f))
                .Ease(Ease.InSine)
                .Delay(0.08f * i)
                .OnEnd(balloon.Destroy);
            balloon.Rock(true, 4);
        }
    }

    protected override void MG_hurry(bool late)
    {
        // Always a little wind, but no two balloons sway alike.
        foreach (var cell in cells.Skip(_popped))
            cell.Node.Rock(true, late ? 6 : 3, period: (late ? 0.5f : 1) * MG_AnimRNG.Range(1.7f, 2.4f));
    }

    /// <summary>What is left floats up and away.</summary>
    protected override void MG_rest(bool timeIsUp)
    {
        strings.Ends = [];
        _grid.MoveBy(new(0, Look.Height), 0.6f).Ease(Ease.InQuad);
    }
}
