using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>How many paper rolls are left in a block from which some were removed?</summary>
public sealed class MG_rollCount : TapAnswerController<MG_rollCount.rollCountConfig>
{
    /// <summary>Limit for missing rolls. With more, the front layer of a small block might not have enough.</summary>
    private const int MaxMissing = 11;
    private const string UsualRoll = "RC_paperRoll";
    private const float CellSize = 232;

    /// <summary>Size of the cat behind the block, and the share of it that is visible above the rolls.</summary>
    internal const float Cat = 190;
    private const float CatShown = 0.74f;

    /// <summary>Number of questions in which the gaps are marked from the start.</summary>
    private const int QuestionsWithMarkedGaps = 2;

    /// <summary>Number of questions in which the cat tells the size of a full block. Later it shows a multiplication.</summary>
    private const int QuestionsWithTotal = 6;
    private static readonly Rgba Behind = new(0.85f, 0.85f, 0.85f);
    internal static readonly Vector2 Bubble = new(320, 104);
    private static readonly Vector2 BesideCat = new(-(Cat + Bubble.X) / 2 - 4, 58);

    public interface IModData : IBackgroundModData, IGameOptions
    {
        ConfigurableMinigameAssetInfo itemInfo { get; set; }
        Vector2 itemOffset { get; set; }
        ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
    }

    public sealed class rollCountConfig : GroundGameConfig, IModData, IPictureGround
    {
        public ConfigurableMinigameAssetInfo itemInfo { get; set; } = new() { key = UsualRoll };

        /// <summary>Not used any more. It stays for stored games.</summary>
        public Vector2 itemOffset { get; set; } = new(-100, -500);
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }

        public override void Clamp()
        {
            base.Clamp();
            z = Math.Clamp(z, 0, MaxMissing);
        }
    }

    /// <summary>Area for the block, and the parent of the rolls, which has the block's size.</summary>
    internal Node _rollsParentRT = null!,
        _rollsGroupRT = null!;
    internal Node rollTemplateTF = null!;

    /// <summary>Shadow below the block.</summary>
    internal Node floor = null!;

    internal Spectator cat = null!;

    /// <summary>Text of the cat: the number of rolls in a full block, and at the end the number that is left.</summary>
    internal Label speech = null!;

    private readonly List<Node> _topRolls = [],
        _gaps = [];
    private ConfigurableMinigameAsset _roll = null!;
    private RollCountQuestions _questions = null!;

    /// <summary>Distance between columns and between rows, and from one layer to the next.</summary>
    private Vector2 _step,
        _layerStep;

    public override string MgKey => "rollcount";

    internal RollCountQuestions.Question Question { get; private set; } = null!;

    protected override async Task PreloadAssetsRoutine()
    {
        var painting = GameItems.LoadBackground(_assetManager, Ground.Node, _gameConfig.backgroundInfo);
        // The rolls are copies of this one, which stays hidden.
        _roll = await GameItems.LoadOne(_assetManager, rollTemplateTF, _gameConfig.itemInfo, UsualRoll);
        var overlap = _roll.Node.Get<RC_asset>()?.cellOffset ?? new(32, 50, 30);
        _step = (new Vector2(CellSize) - new Vector2(overlap.X, overlap.Y)) / 2;
        _layerStep = new Vector2(1.5f, 1) * overlap.Z;
        await painting;
    }

    protected override void MG_initGame()
    {
        MgCorrectAnswerDelay = 0.1f;
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "How many rolls\ndo we have?";
        _questions = new RollCountQuestions(_gameConfig.z, MG_Random);
    }

    protected override void MG_prepareQuestion(int i)
    {
        Question = _questions.Next();
        var block = Question.Block;
        Build(block);
        if (i < QuestionsWithTotal)
            Say($"Full: {block.Full}");
        else
            Say($"Full: {block.Layers} × {block.Columns * block.Rows}");
        if (i < QuestionsWithMarkedGaps)
            MarkGaps(0.4f);
        for (var k = 0; k < answerButtons.Count; k++)
            answerButtons[k].Text = Question.Options[k].ToString(CultureInfo.InvariantCulture);
        Answers.PopIn(from: 0.5f);
        _correctBT = answerButtons[Question.Correct].Node;
    }

    private void Build(RollCountQuestions.Block block)
    {
        _rollsGroupRT.DestroyChildren();
        _topRolls.Clear();
        _gaps.Clear();
        var sides = new Vector2(block.Columns - 1, block.Rows - 1) * _step + (block.Layers - 1) * _layerStep + new Vector2(CellSize / 2);
        var above = new Vector2(0, CatShown * Cat);
        var room = (_rollsParentRT.Box.Size - above) / sides;
        var scale = MathF.Min(room.X, room.Y);
        (_rollsGroupRT.Box.Size, _rollsGroupRT.Scale, _rollsGroupRT.Position) = (sides, new(scale), -above / 2);
        floor.Position = new(0, -(scale * sides.Y + above.Y) / 2);
        var top = PlaceOf(block, 0, block.Rows - 1, block.Columns - 2) + new Vector2(_step.X, CellSize / 2) / 2;
        Tweens.KillAll(cat.Node);
        cat.Node.Position = scale * top - above / 2;
        cat.Node.MoveBy(new(0, (CatShown - 0.5f) * Cat), 0.3f).Ease(Ease.OutBack).Delay(0.3f);
        var bubble = speech.Node.Parent!;
        bubble.Position = cat.Node.Position + BesideCat;
        bubble.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack).Delay(0.4f);

        var made = 0;
        foreach (var (layer, row, column) in block.Rolls)
        {
            var roll = Add(block, layer, row, column);
            roll.ScaleTo(1, 0.1f).From(default).Delay(0.2f * made++ / block.Count);
            if (layer == block.Layers - 1 && row == block.Height(layer, column) - 1)
                _topRolls.Add(roll);
        }

        for (var column = 0; column < block.Columns; column++)
        {
            for (var row = block.Height(block.Layers - 1, column); row < block.Rows; row++)
                _gaps.Add(AddGap(PlaceOf(block, block.Layers - 1, row, column)));
        }
    }

    private void Say(FormattableString words) => speech.Text = FormattableString.Invariant(words);

    private Node AddGap(Vector2 place)
    {
        var gap = _rollsGroupRT.PutMiddle("Gap", place, CellSize / 2);
        gap.Picture("products/gap");
        gap.Scale = default;
        return gap;
    }

    private void MarkGaps(float delay)
    {
        foreach (var (i, gap) in _gaps.Index())
            gap.ScaleTo(1, 0.2f).Ease(Ease.OutBack).Delay(delay + 0.06f * i);
    }

    private Node Add(RollCountQuestions.Block block, int layer, int row, int column)
    {
        var roll = _roll.Node.Clone(_rollsGroupRT);
        roll.Name = FormattableString.Invariant($"roll k:{layer}, j:{row}, i{column}:");
        roll.Box.Pin(0.5f, 0.5f);
        roll.Box.Size = new(CellSize / 2);
        roll.Position = PlaceOf(block, layer, row, column);
        if (layer < block.Layers - 1 && roll.FindChild<SpritePicture>() is { } picture)
            picture.Color = Behind;
        return roll;
    }

    private Vector2 PlaceOf(RollCountQuestions.Block block, int layer, int row, int column)
    {
        var place = new Vector2(2 * column + 1 - block.Columns, 2 * row + 1 - block.Rows) * _step;
        return (place + (block.Layers - 2 * layer - 1) * _layerStep) / 2;
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        // No explanation after a right answer: the next block comes too soon to read it.
        if (!isCorrect || MG_isLastQuestion)
            Explain();
        if (!isCorrect)
        {
            cat.Pity();
            return;
        }
        cat.Cheer();
        foreach (var roll in _topRolls)
        {
            roll.Hop(16, 0.25f);
            roll.PunchAngle(5, 0.4f, 4);
        }
    }

    private void Explain()
    {
        MarkGaps(0);
        var block = Question.Block;
        Say($"{block.Full} − {_gaps.Count} = {block.Count}");
    }

    protected override void MG_hurry(bool late)
    {
        cat.Hurry(late);
        foreach (var roll in _topRolls)
            roll.Rock(late, 4);
    }
}
