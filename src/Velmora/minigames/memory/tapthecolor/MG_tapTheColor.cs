/*
 * Runs questions in two phases: first the open pails are shown, then the player brings a row of
 * drops to the closed pails. MG_prepareQuestion moves everything aside and starts Fill, which
 * holds the question back until all items and paints are loaded. The Go button closes the pails
 * and brings in the drops. Each tap on a pail then goes to OnCellClicked, which either pours the
 * next drop or ends the question with a mistake. totalCorrectColors counts the poured drops and is
 * also the index of the next one in _dots and _paints.Drops.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Remember the colours in the pails, then bring each drop to the pail of its colour.</summary>
public sealed class MG_tapTheColor : MiniGameController<MG_tapTheColor.TapTheColorConfig>
{
    private const float SlideTime = 0.2f,
        Waiting = 0.62f;

    public interface IModData : IThemeModData, IGameOptions;

    public sealed class TapTheColorConfig : ThemeGameConfig, IModData
    {
        /// <summary>Allowed numbers of pails. They fill whole rows.</summary>
        private static readonly int[] Pails = [3, 4, 6, 9];

        public TapTheColorConfig() => gradient = new("#7C67FC", "#5748AF");

        public override void Clamp()
        {
            base.Clamp();
            // Takes the nearest allowed number, and the smaller one if two are equally near: 5
            // becomes 4, and 7 becomes 6. The subtraction uses long because an extreme z would
            // overflow an int.
            z = Pails.MinBy(count => Math.Abs((long)count - z));
            // Must follow the line above, because the limit is the corrected number of pails.
            x = Math.Clamp(x, 1, z);
        }
    }

    internal Node dotTemplate = null!,
        dotsParent = null!,
        boxesGrid = null!;
    internal RaisedButton goButton = null!;

    /// <summary>Asks the player to remember the colours.</summary>
    internal Node remember = null!;
    internal AnswerCelebrationWG answerCelebrationWG = null!;
    internal AnswerPointerWG answerPointer = null!;

    private readonly List<Node> _dots = [];
    private readonly List<BoxButton> _boxButtons = [];
    private GameItems _items = null!;
    private PaintPails _paints = null!;
    /// <summary>
    /// Resting places of the pails and the drops. They are kept because each question first moves
    /// both off to the side.
    /// </summary>
    private Vector2 _boxesHome,
        _dotsHome;
    private int totalCorrectColors;
    private BoxButton? _lastTapped;
    /// <summary>
    /// canClickAnswer separates the phases: false while the player memorizes, true after Go.
    /// </summary>
    private bool canClickAnswer,
        _isCorrect;

    public override string MgKey => "tapthecolor";

    /// <summary>What a player who makes no mistake taps next.</summary>
    internal Node Next => !canClickAnswer ? goButton.Node : Solution?.Node ?? boxesGrid;

    /// <summary>A closed pail of the next drop's colour.</summary>
    private BoxButton? Solution =>
        totalCorrectColors < _dots.Count ? _boxButtons.Find(pail => pail.pressEnabled && IsColor(pail, totalCorrectColors)) : null;

    protected override void MG_awake() => goButton.Clicked += OnGoButtonClicked;

    protected override async Task PreloadAssetsRoutine() =>
        _items = await GameItems.Load(_assetManager, Ground.Node, _gameConfig.backgroundInfo, _gameConfig.collectionInfo, atLeast: 2);

    protected override void MG_initGame()
    {
        MG_tutorialText = "Memorize paint colors.\nPress Go once memorized.\nPick bucket matching each drop!";
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.5f;
        MgWrongAnswerDelay = 1;
        answerCelebrationWG.Hide();
        (_boxesHome, _dotsHome) = (boxesGrid.Box.Place, dotsParent.Box.Place);
        goButton.Node.On = remember.On = false;
        PlacePails();
        // There is one drop for each pail, because a pail takes only one. The drops are made once
        // and used again in each question.
        for (var i = 0; i < _gameConfig.z; i++)
        {
            var drop = dotTemplate.Clone(dotsParent);
            drop.Name = $"{i}";
            _dots.Add(drop);
        }
    }

    private void PlacePails()
    {
        // Four pails make a square of 2 by 2. The other allowed numbers fill rows of three, so the
        // division for the rows leaves no rest.
        var columns = _gameConfig.z == 4 ? 2 : 3;
        var rows = _gameConfig.z / columns;
        var cell = boxesGrid.Box.Size / new Vector2(columns, rows);
        for (var i = 0; i < _gameConfig.z; i++)
        {
            var pail = BoxButton.New(boxesGrid, $"BoxButton{i}");
            pail.intTag = i;
            // Closed until the paint has loaded.
            pail.Reveal(show: false, animated: false);
            pail.NotifyOnPointerDown(OnCellClicked);
            // Centres the cells on the middle of the grid, with the first row at the top. Of 6
            // pails, number 4 is in column 1 and row 1, so it lies at x = 0 and half a cell below
            // the middle.
            pail.Node.Position = new((i % columns - (columns - 1) / 2f) * cell.X, ((rows - 1) / 2f - i / columns) * cell.Y);
            // The smaller of the two ratios makes the pail fit its cell in both directions without
            // distortion.
            pail.Node.Scale = new(MathF.Min(cell.X / pail.Node.Box.Size.X, cell.Y / pail.Node.Box.Size.Y));
            _boxButtons.Add(pail);
        }
    }

    protected override void MG_prepareQuestion(int i)
    {
        answerCelebrationWG.Hide();
        answerPointer.Hide(this);
        (_isCorrect, canClickAnswer, totalCorrectColors, _lastTapped) = (false, false, 0, null);
        // There cannot be more different paints than loaded items, so the wish in x is limited by
        // their number.
        _paints = PaintPails.Make(Math.Min(_gameConfig.x, _items.Count), _gameConfig.z, _items.Count, MG_Random);
        Tweens.KillAll(boxesGrid);
        // One board width to the right is out of sight, so the player does not see the pails being
        // filled.
        var away = new Vector2(Node.Box.CurrentSize.X, 0);
        (boxesGrid.Box.Place, dotsParent.Box.Place) = (_boxesHome + away, _dotsHome + away);
        // Must be set before Fill starts, because Fill clears it. In the other order a Fill that
        // ends at once would leave the question waiting.
        MG_waitForQuestion = true;
        _ = Fill();
    }

    /// <summary>Loads the paint and shows the pails when all of them are filled.</summary>
    private async Task Fill()
    {
        // Collects what to show, where to show it and how to paint it, so that pails and drops can
        // be loaded and coloured in one pass.
        var parts = new List<(int Item, Node Place, Action<Rgba> Paint)>();
        foreach (var (place, pail) in _boxButtons.Index())
        {
            // Taps on the pails have no effect until Go.
            pail.pressEnabled = false;
            pail.Reveal(show: true, animated: false);
            parts.Add((_paints.Pails[place], pail.ItemPlace, color => pail.Color = color));
        }
        foreach (var (place, drop) in _dots.Index())
        {
            drop.On = false;
            parts.Add((_paints.Drops[place], drop.Find("Label/Item")!, color => drop.Find("Art")!.Get<SpritePicture>()!.Color = color));
        }
        // The items load side by side. The results keep the order of parts, which the Zip below
        // relies on.
        var colors = await Task.WhenAll(parts.Select(part => Show(part.Item, part.Place)));
        // The game may have been closed during the wait, and its nodes must not be touched then.
        if (!Node.Exists())
            return;
        var paints = new Dictionary<int, Rgba>();
        foreach (var ((item, _, paint), color) in parts.Zip(colors))
        {
            // The first place that shows an item fixes its paint, and later places use the same
            // one. Pail and drop of one item therefore match exactly. The colours already given
            // are passed along, so that a new one can be kept apart from them.
            if (!paints.ContainsKey(item))
                paints[item] = PaintColor.Apart(color, paints.Values);
            paint(paints[item]);
        }
        _ = boxesGrid.PlaceTo(_boxesHome, SlideTime);
        goButton.Node.On = remember.On = true;
        MG_waitForQuestion = false;
    }

    /// <summary>Shows the item and returns the colour of its paint.</summary>
    private async Task<Rgba> Show(int item, Node place) =>
        PaintColor.Of((await _items.Show(place, item, card: false))?.Node.FindChild<SpritePicture>(true)?.Sprite);

    private void OnGoButtonClicked()
    {
        // Go counts once in a question, and only while an answer is awaited.
        if (!MG_waitForAnswer || canClickAnswer)
            return;
        canClickAnswer = true;
        goButton.Node.On = remember.On = false;
        foreach (var pail in _boxButtons)
        {
            pail.Reveal(show: false, animated: true);
            // Opens the second phase for this pail, after Fill had locked it.
            pail.pressEnabled = true;
        }
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        foreach (var drop in _dots)
            drop.On = true;
        // The drops are still out of sight, so they are lined up without a move and then slide in
        // as a finished row.
        AdjustDots(animate: false);
        dotsParent.PlaceTo(_dotsHome, SlideTime).Delay(SlideTime);
    }

    /// <summary>Lines up the drops. The next one is at the left, and the others are smaller.</summary>
    private void AdjustDots(bool animate)
    {
        var spacing = dotTemplate.Box.Size.X * 2.618f;
        for (var i = totalCorrectColors; i < _dots.Count; i++)
        {
            // The next drop stands at 0, the one after it one spacing to the right, and so on.
            // Poured drops are left out, because the loop starts after them.
            var x = spacing * (i - totalCorrectColors);
            var size = i == totalCorrectColors ? 1 : Waiting;
            // With quick taps the last shift may still be running and would pull the drop to its
            // old place.
            Tweens.KillAll(_dots[i]);
            if (animate)
            {
                _dots[i].MoveXTo(x, SlideTime);
                _dots[i].ScaleTo(size, SlideTime).Ease(Ease.OutBack);
            }
            else
            {
                (_dots[i].Position, _dots[i].Scale) = (new(x, 0), new(size));
            }
        }
    }

    /// <summary>
    /// Compares the items, not the visible colours.
    /// </summary>
    private bool IsColor(BoxButton pail, int drop) => _paints.Pails[pail.intTag] == _paints.Drops[drop];

    private void OnCellClicked(BoxButton pail)
    {
        // After the last tap the question still waits for the drop to land. A further tap must
        // stop here, because there is no drop left to compare with.
        if (!MG_waitForAnswer || !MG_playing || !canClickAnswer || totalCorrectColors == _dots.Count)
            return;
        _lastTapped = pail;
        var solution = Solution;
        pail.pressEnabled = false;
        pail.Reveal(show: true, animated: true);
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        if (IsColor(pail, totalCorrectColors))
        {
            // Pour comes before the count rises, and AdjustDots after it. The shift then starts at
            // the following drop and does not stop the one that is flying.
            Pour(_dots[totalCorrectColors], pail);
            totalCorrectColors++;
            AdjustDots(animate: true);
            return;
        }
        MG_wrongAnswerShake(pail.Node, 20);
        // Shows where the drop belonged, with the right pail opened and the pointer on both pails.
        if (solution != null)
        {
            solution.Reveal(show: true, animated: true);
            answerPointer.Show(solution.Node, pail.Node);
        }
        // _isCorrect is still false, so MG_processAnswer reports a mistake.
        MG_waitForAnswer = false;
    }

    private void Pour(Node drop, BoxButton pail)
    {
        // The drop and the pail have different parents, so the goal is taken in world coordinates.
        var goal = pail.dropDestinationTF.WorldPosition;
        // The player may tap while the drop is still moving forward.
        Tweens.KillAll(drop);
        drop.MoveWorldTo(goal, SlideTime).Ease(Ease.InCubic);
        drop.ScaleTo(0.5f, SlideTime)
            .Ease(Ease.InCubic)
            .OnEnd(() =>
            {
                // The count already includes this drop, so the first one starts at pitch step 0.
                _soundManager.PlaySound(MiniGameSoundId.Bubble, MG_risingPitch(totalCorrectColors - 1));
                drop.On = false;
                pail.particlesBurst.AnimateParticleFX(pail.dropDestinationTF, 0, 0.3f, 80, true);
                // While drops are left to assign, a landing changes nothing else. The question
                // ends only when the whole row was poured.
                if (totalCorrectColors < _dots.Count)
                    return;
                _isCorrect = true;
                MG_waitForAnswer = false;
            });
    }

    protected override bool MG_processAnswer()
    {
        if (_isCorrect)
        {
            answerCelebrationWG.Animate(0.2f);
            // The pails leave to the left only if another question follows. After the last one
            // they stay in view for MG_rest.
            if (!MG_isLastQuestion)
                boxesGrid.PlaceTo(_boxesHome - new Vector2(Node.Box.CurrentSize.X, 0), SlideTime).Delay(0.2f);
        }
        else if (_lastTapped == null)
        {
            // No pail was tapped before the question ended. The shake points to what the player
            // should have used: the Go button in the first phase, the pails in the second.
            MG_wrongAnswerShake(canClickAnswer ? boxesGrid : goButton.Node, 20);
        }
        return _isCorrect;
    }

    protected override void MG_hurry(bool late)
    {
        foreach (var pail in _boxButtons)
            pail.Rattle(late);
    }

    /// <summary>Opens all pails at the end.</summary>
    protected override void MG_rest(bool timeIsUp)
    {
        // Pails that are already open are left out, so that their lids do not fly off a second
        // time.
        foreach (var pail in _boxButtons.Where(pail => pail.Closed))
            pail.Reveal(show: true, animated: true);
    }
}
