/*
 * Runs a game in which each question is one stack of rows, and the player taps the side that holds
 * the target, lowest row first. Preloading puts the target first in _order, and MG_prepareQuestion
 * lays out two cards per row from a new TargetStack. Taps reach clickHandler, which sends the card
 * to the basket and lowers the rest, or ends the stack on a wrong side. currentIndex is the shared
 * progress that taps, fading and falling all read. Both endings clear MG_waitForAnswer, and
 * MG_processAnswer then reports completedStack.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Two columns of things, with one target in every row: grab the targets from the bottom up.</summary>
public sealed class MG_RollsMadness : MiniGameController<MG_RollsMadness.RollsMadnessConfig>
{
    private const string StockItems = "Collection_Grocery",
        StockBasket = "RM_shoppingCartMetal";
    private const int MaxRows = 40;
    private const float animationDelay = 0.5f,
        RowPitch = 1.2f,
        DropTime = 0.15f,
        GrabTime = 0.2f,
        ComesBackIn = 0.25f,
        OffBoard = 620;

    /// <summary>Rows between which a thing fades in. Three rows are visible, and the next one comes from behind the sign.</summary>
    private const float _fadeStartIndex = 2,
        _fadeEndIndex = 2.7f;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        ConfigurableAssetCollectionInfo collectionInfo { get; set; }
        ConfigurableMinigameAssetInfo basketInfo { get; set; }
        ConfigurableMinigameAssetInfo targetInfo { get; set; }
    }

    public sealed class RollsMadnessConfig : LegacyGameConfig, IModData
    {
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        public ConfigurableMinigameAssetInfo basketInfo { get; set; } = new() { key = StockBasket };

        /// <summary>The target. If the collection has no such item, a random one is the target.</summary>
        public ConfigurableMinigameAssetInfo targetInfo { get; set; } = new() { key = "Grocery_Roll" };

        public Gradient gradient { get; set; } = new("#0CCCAD", "#00548E");
        public ConfigurableAssetCollectionInfo collectionInfo { get; set; } = new() { assetKey = StockItems };

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            // x is the number of rows in a stack. With no rows, Next would read index -1.
            x = Math.Clamp(x, 1, MaxRows);
        }
    }

    /// <summary>The left and the right button.</summary>
    internal RaisedButton[] answerButtons = [];

    /// <summary>A tap on a thing counts as a tap on the button of its side.</summary>
    internal ClickReaction[] sides = [];
    internal Node[] columns = [],
        nextMarks = [];
    internal Node basketTF = null!,
        targetParent = null!,
        targetSign = null!,
        cardTemplate = null!;
    internal AnswerCelebrationWG answerCelebrationWG = null!;
    internal AnswerPointerWG answerPointer = null!;

    // The target of row r is at index 2r, and the other thing at 2r + 1.
    private readonly List<Node> cards = [];
    private GameItems _items = null!;
    /// <summary>
    /// Turns the item numbers of a TargetStack into indices of _items. The target comes first: with
    /// five items and target 3 it is [3, 0, 1, 2, 4].
    /// </summary>
    private int[] _order = [];
    private TargetStack _stack = null!;
    /// <summary>
    /// Parent of the grabbed cards. ClearStack tells by this parent which cards are in the basket.
    /// </summary>
    private Node _basketContentAnchor = null!;
    private bool _mirrorBasket,
        completedStack;
    /// <summary>
    /// Row to grab next, and so the number of rows already taken. A failure sets it to the row
    /// count.
    /// </summary>
    private int currentIndex;

    public override string MgKey => "targetsmadness";

    /// <summary>The right button for the next target.</summary>
    internal RaisedButton Next => answerButtons[_stack.Sides[Math.Min(currentIndex, _gameConfig.x - 1)]];

    /// <summary>
    /// Distance from one row to the next: a card 185 high gives 222.
    /// </summary>
    private float offset_y => cardTemplate.Box.Size.Y * RowPitch;

    protected override void MG_awake()
    {
        for (var side = 0; side < 2; side++)
        {
            // A copy for each pass, because the handlers would otherwise share the loop variable
            // and see its final value 2.
            var tapped = side;
            answerButtons[side].Clicked += () => clickHandler(tapped);
            sides[side].Clicked += () => clickHandler(tapped);
        }
    }

    protected override async Task PreloadAssetsRoutine()
    {
        _items = await GameItems.Load(
            _assetManager,
            Ground.Node,
            _gameConfig.backgroundInfo,
            _gameConfig.collectionInfo,
            atLeast: 2,
            StockItems
        );
        var all = Enumerable.Range(0, _items.Count).ToList();
        // Drawn even when the configured target exists, so the round's random moves on in the same
        // way in both cases.
        var target = MG_Random.GetRandomFromList(all);
        var wanted = all.FindLastIndex(item => _items.Key(item) == _gameConfig.targetInfo.key);
        if (wanted >= 0)
            target = wanted;
        _order = [target, .. all.Where(item => item != target)];
        _ = _items.Show(targetParent, target, card: false);
        targetSign.On = true;
        _ = targetSign.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack);

        Log.Info("preload basket asset " + _gameConfig.basketInfo.key);
        var basket = await GameItems.LoadOne(_assetManager, basketTF, _gameConfig.basketInfo, StockBasket);
        // A basket without this component still works: cards then hang on its root node, and it is
        // not mirrored.
        var carrier = basket.Node.FindChild<RM_basket>(true);
        _basketContentAnchor = carrier?.contentAnchor ?? basket.Node;
        _mirrorBasket = carrier?.mirrorBasket == true;
        Log.Info("Created basket asset " + basket.key);
    }

    protected override void MG_initGame()
    {
        answerCelebrationWG.Hide();
        MG_tutorialText = "Grab ALL\nthe paper targets!";
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = animationDelay;
    }

    protected override void MG_prepareQuestion(int i)
    {
        answerCelebrationWG.Hide();
        answerPointer.Hide(this);
        // Must come before the new cards, because a card's row follows from its index in the list,
        // and its delay from the count.
        ClearStack();
        Tweens.KillAll(basketTF);
        basketTF.Scale = Vector2.One;
        basketTF.MoveXTo(0, ComesBackIn).From(i == 0 ? 0 : -OffBoard).Ease(Ease.OutCubic);
        foreach (var button in answerButtons)
            button.Node.Scale = Vector2.One;
        foreach (var mark in nextMarks)
            mark.On = true;
        completedStack = false;
        currentIndex = 0;
        _stack = TargetStack.Make(_gameConfig.x, _order.Length, MG_Random);
        for (var row = 0; row < _gameConfig.x; row++)
        {
            // The target must be added before the other card of its row. 1 - side is the opposite
            // column.
            AddCard(_stack.Sides[row], 0, row);
            AddCard(1 - _stack.Sides[row], _stack.Others[row], row);
        }
    }

    /// <summary>Lets the remaining things fall. The others have left with the basket.</summary>
    private void ClearStack()
    {
        foreach (var card in cards)
        {
            Tweens.KillAll(card);
            if (card.Parent == _basketContentAnchor)
                card.Destroy();
            else
                card.MoveYTo(-Node.Box.CurrentSize.Y, ComesBackIn).Ease(Ease.InQuad).OnEnd(card.Destroy);
        }
        // Emptied at once, although some cards are still falling. The callback in animateFailure
        // looks its card up here, so a late one cannot end the next question.
        cards.Clear();
    }

    private void AddCard(int side, int item, int row)
    {
        var card = cardTemplate.Clone(columns[side]);
        card.On = true;
        _ = _items.Show(card.Find("Item")!, _order[item], card: false);
        card.Position = new(0, 2000);
        card.MoveYTo(offset_y * row, 0.3f).Ease(Ease.Back(1)).Delay(cards.Count * 0.01f);
        cards.Add(card);
    }

    private void clickHandler(int side)
    {
        // The row check also drops taps after a wrong one, when MG_waitForAnswer stays true until
        // the target has landed.
        if (!MG_waitForAnswer || !MG_playing || currentIndex >= _gameConfig.x)
            return;
        var button = answerButtons[side].Node;
        DriveTo(button, side);
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        if (side != _stack.Sides[currentIndex])
        {
            MG_wrongAnswerShake(button, 20);
            answerPointer.Show(answerButtons[1 - side].Node, button);
            animateFailure();
            return;
        }
        MG_pulseClickedButton(button, 0.2f, 0.2f, false);
        _soundManager.PlaySound(MiniGameSoundId.Bubble, MG_risingPitch(currentIndex));
        animateSpritesDown();
        if (currentIndex < _gameConfig.x)
            return;
        // Must be set by the time MG_processAnswer runs, since that method returns it as the
        // result.
        completedStack = true;
        MG_waitForAnswer = false;
    }

    /// <summary>Moves the basket to the side and back.</summary>
    private void DriveTo(Node button, int side)
    {
        Tweens.KillAll(basketTF);
        // A killed tween leaves the basket wherever it was, so a quick second tap starts again
        // from the middle.
        basketTF.Position = Vector2.Zero;
        if (_mirrorBasket)
            basketTF.Scale = new(1 - 2 * side, 1);
        // The button has another parent, so its place is converted to the space in which the
        // basket moves.
        var x = basketTF.Parent!.ToLocal(button.WorldPosition).X;
        basketTF.MoveXTo(x, GrabTime).OnEnd(() => basketTF.MoveXTo(0, GrabTime));
    }

    private void DriveOff()
    {
        Tweens.KillAll(basketTF);
        // Takes 0.5 + 0.1 - 0.2 = 0.4 seconds. MG_prepareQuestion stops a drive that is still
        // under way.
        basketTF.MoveXTo(OffBoard, animationDelay + 0.1f - GrabTime).Ease(Ease.InBack);
    }

    private void animateSpritesDown()
    {
        var (card, other) = (cards[2 * currentIndex], cards[2 * currentIndex + 1]);
        var size = cardTemplate.Box.Size;
        var width = (int)(0.25f * size.X);
        // Uses the random of the round, because the following stacks depend on the number of draws.
        var jitter = MG_Random.Range(-width, width);
        Tweens.KillAll(card);
        card.Get<Box>()!.Enabled = false;
        // OnFrame fades only the rows not yet taken, so a card grabbed while half faded would stay
        // that way.
        card.Get<OpacityGroup>()!.Alpha = 1;
        card.SetParent(_basketContentAnchor, Keep.Place);
        card.Scale = Vector2.One;
        // Each grabbed card lies a tenth of its height above the one before: at height 185, the
        // fifth card rests at 74.
        card.MoveTo(new(jitter, size.Y * currentIndex / 10), GrabTime);
        // The tilt comes from MG_AnimRNG, so it costs no draw from MG_Random.
        card.SpinTo(MG_AnimRNG.Range(-18f, 18f), GrabTime);
        Tweens.KillAll(other);
        other.MoveYTo(-Node.Box.CurrentSize.Y, 1);

        // Counted up before the loop, so that the next row lands at height 0. After the first
        // grab, card 6 of row 3 moves to row 6 / 2 - 1 = 2.
        currentIndex++;
        for (var i = 2 * currentIndex; i < cards.Count; i++)
        {
            // The columns may still be sliding when a quick player grabs again.
            Tweens.KillAll(cards[i]);
            cards[i].MoveYTo(offset_y * (i / 2 - currentIndex), DropTime).Ease(Ease.OutSine);
        }
    }

    /// <summary>Lets the target fall past the basket and ends the stack.</summary>
    private void animateFailure()
    {
        // Must be read before currentIndex jumps to the row count, which points past the last
        // card.
        var card = cards[2 * currentIndex];
        currentIndex = _gameConfig.x;
        // Three quarters of the way from the height of the buttons to that of the basket's
        // content.
        var goal = 0.75f * _basketContentAnchor.WorldPosition.Y + 0.25f * answerButtons[0].Node.WorldPosition.Y;
        Tweens.KillAll(card);
        card.MoveWorldTo(card.WorldPosition with { Y = goal }, 0.5f)
            .Ease(Ease.OutBounce)
            .OnEnd(() =>
            {
                if (cards.Contains(card))
                    MG_waitForAnswer = false;
            });
    }

    protected override bool MG_processAnswer()
    {
        foreach (var mark in nextMarks)
            mark.On = false;
        if (completedStack)
        {
            answerCelebrationWG.Animate(0.3f, stays: true);
            // The full basket drives away, and an empty one comes.
            if (!MG_isLastQuestion)
                CallLater(DriveOff, GrabTime);
        }
        return completedStack;
    }

    protected override void OnFrame()
    {
        // The row is taken from the current position, so the fade follows a sliding card: full up
        // to row 2, half at 2.35 and gone from 2.7. After a failure the loop starts past the end
        // and changes nothing.
        for (var i = 2 * Math.Min(currentIndex, _gameConfig.x); i < cards.Count; i++)
        {
            var row = cards[i].Position.Y / offset_y;
            cards[i].Get<OpacityGroup>()!.Alpha = 1 - Math.Clamp((row - _fadeStartIndex) / (_fadeEndIndex - _fadeStartIndex), 0, 1);
        }
    }

    protected override void MG_hurry(bool late) => targetSign.Rock(late, 5);

    protected override void MG_rest(bool timeIsUp) => basketTF.Hop();
}
