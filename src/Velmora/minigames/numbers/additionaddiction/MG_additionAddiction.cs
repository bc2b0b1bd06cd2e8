using System.Globalization;

namespace Velmora;

/// <summary>Tap tiles from 1 to 9 until their sum is the number above.</summary>
public sealed class MG_additionAddiction : MiniGameController<MG_additionAddiction.additionAddictionConfig>
{
    private const float AnimDuration = 0.3f,
        Small = 0.6f;
    private const int LargestTarget = 99,
        LongestDelay = 100;

    /// <summary>
    /// Positions of the targets in fifths of the strip: the solved one, the current one, the next two, and the point where they
    /// enter.
    /// </summary>
    private static readonly float[] ds = [-1, 0, 1.12f, 1.85f, 2.2f];

    /// <summary>
    /// Shadow behind the next numbers, which are too pale to read without it. It fades with them, so its alpha is above 1.
    /// </summary>
    private static readonly Shadow Backing = new(0, 0, 0, Look.Ink.WithAlpha(2.4f));

    internal static readonly BoxStyle Enough = new() { Fill = "#12897B" };
    private static readonly BoxStyle TooMuch = new() { Fill = "#C93A3A" };

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class additionAddictionConfig : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            y = Math.Clamp(y, 1, LargestTarget);
            x = Math.Clamp(x, y, LargestTarget);
            z = Math.Clamp(z, 0, LongestDelay);
        }
    }

    internal MG_GridSizer _gridSizer = null!;
    internal ParticlesBurst particlesBurst = null!;
    internal AnswerPointerWG answerPointer = null!;
    internal Node _numberRoot = null!,
        _ring = null!;
    internal Label _numberTemplate = null!;
    internal Spectator fox = null!;

    /// <summary>Level in the ring that rises with the sum.</summary>
    internal Box _level = null!;
    internal SumUpButton[] _buttons = [];

    private readonly List<Label> _numberList = [];
    private int[] _targets = [];
    private int _currentQuestion = -1,
        _tapped;

    public override string MgKey => "additionaddiction";

    internal int Target => _targets[_currentQuestion];

    internal int Sum { get; private set; }

    /// <summary>Draws the targets of all questions, and five more that are only shown as the next ones.</summary>
    public static int[] Targets(additionAddictionConfig config, ISeededRandom random)
    {
        var targets = new int[config.questions + 5];
        for (var i = 0; i < targets.Length; i++)
            targets[i] = random.Range(config.y, config.x + 1);
        return targets;
    }

    protected override void MG_awake() => _gridSizer.Init(3, 3);

    protected override void MG_initGame()
    {
        MG_tutorialText = "Sum up tiles to equal\nthe indicated number above!\nNote: Tiles can be reused";
        for (var i = 0; i < _buttons.Length; i++)
            _buttons[i].Init(i + 1, OnCellClicked, _gameConfig.z / 10f);

        _targets = Targets(_gameConfig, MG_Random);
        foreach (var target in _targets)
        {
            var label = _numberTemplate.Node.Clone(_numberRoot).Get<Label>()!;
            label.Text = target.ToString("N0", CultureInfo.InvariantCulture);
            _numberList.Add(label);
        }
    }

    protected override void MG_prepareQuestion(int i)
    {
        _currentQuestion = i;
        answerPointer.Hide(this);
        foreach (var button in _buttons)
            button.Reset();
        Sum = 0;
        ShowLevel();
        PositionTheLabels();
        // Shows that the question is new, even if its number is the same.
        _ring.PunchScale(0.14f, AnimDuration, 1, 0).Delay(AnimDuration / 2);
    }

    private void ShowLevel()
    {
        _level.Style = Sum > Target ? TooMuch : Enough;
        var node = _level.Node;
        var share = Math.Min((float)Sum / Target, 1);
        Tweens.Kill(_level);
        TweenExtensions.Value(_level, () => node.Box.AnchorMax.Y, top => node.Box.AnchorMax = new(1, top), share, 0.2f);
    }

    private void PositionTheLabels()
    {
        var unit = 0.2f * _numberRoot.Box.Size.X;
        for (var i = 0; i < _numberList.Count; i++)
        {
            var (label, d) = (_numberList[i], i - _currentQuestion);
            var node = label.Node;
            node.On = d is >= -1 and <= 2;
            if (!node.On)
                continue;
            var (start, end) = (unit * ds[d + 2], unit * ds[d + 1]);
            Tweens.KillAll(node);
            if (_currentQuestion == 0 || d == 2)
                (node.Position, node.Scale) = (new(start, 0), new(Small));
            label.Color = d switch
            {
                2 => Rgba.Clear,
                1 => Rgba.Black.WithAlpha(0.3f),
                _ => Rgba.White,
            };
            label.Under = d > 0 ? Backing : null;
            if (d == 2)
                label.ColorTo(Rgba.Black.WithAlpha(0.2f), AnimDuration);
            if (d == -1)
                label.ColorTo(Rgba.White.WithAlpha(0), AnimDuration);
            node.MoveXTo(end, AnimDuration);
            node.ScaleTo(d <= 0 ? 1 : Small, AnimDuration).Ease(d == 0 ? Ease.OutBack : Ease.OutQuad);
        }
    }

    private void OnCellClicked(int value)
    {
        if (!MG_playing || !MG_waitForAnswer)
            return;
        Sum += value;
        _tapped = value;
        MG_waitForAnswer = Sum < Target;
        ShowLevel();
        var tile = _buttons[value - 1];
        if (Sum > Target)
        {
            MG_wrongAnswerShake(tile.Node, 20);
            answerPointer.ShowMistake(tile.Node);
        }
        else
        {
            MG_pulseClickedButton(tile.Node, 0.2f, 0.2f, false);
            fox.Nod();
        }
        if (Sum == Target)
            particlesBurst.AnimateParticleFX(tile.Node, 0, 0.3f, _gridSizer.Grid.Cell.X, true);
        tile.Sleep();
    }

    protected override bool MG_processAnswer()
    {
        if (Sum == Target)
        {
            fox.Cheer();
            return true;
        }
        fox.Pity();
        ShowSolution(Sum > Target ? _tapped : 0);
        return false;
    }

    /// <summary>Shows the solution: its tiles keep their colours, and the others fade.</summary>
    /// <param name="mistake">Tile whose tap exceeded the target. The solution avoids it.</param>
    private void ShowSolution(int mistake)
    {
        var solution = Solution(Target, mistake) ?? [];
        foreach (var (i, button) in _buttons.Index())
        {
            if (solution.Contains(i + 1))
                button.Shine();
            else if (i + 1 != mistake)
                button.Doze();
        }
    }

    /// <summary>Finds a few different tiles with this sum; null if there are none.</summary>
    internal static List<int>? Solution(int target, int without)
    {
        for (var largest = 9; largest > 0; largest--)
        {
            var (tiles, rest) = (new List<int>(), target);
            for (var value = largest; value > 0; value--)
            {
                if (value > rest || value == without)
                    continue;
                tiles.Add(value);
                rest -= value;
            }
            if (rest == 0)
                return tiles;
        }
        return null;
    }

    protected override void MG_hurry(bool late)
    {
        _ring.Breathe(late, 1.06f);
        fox.Hurry(late);
    }

    protected override void MG_rest(bool timeIsUp)
    {
        foreach (var button in _buttons)
            button.Doze();
    }
}
