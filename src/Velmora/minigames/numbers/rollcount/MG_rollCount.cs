using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>A block of paper rolls, some of them taken away: how many are left?</summary>
public sealed class MG_rollCount : TapAnswerController<MG_rollCount.rollCountConfig>
{
    /// <summary>With more missing, the front layer of a small block could be short of rolls.</summary>
    private const int MostMissing = 11;
    private const string UsualRoll = "RC_paperRoll";
    private const float CellSize = 232;

    /// <summary>The cat behind the block, and how much of it looks over the rolls.</summary>
    internal const float Cat = 190;
    private const float CatShown = 0.74f;
    private static readonly Rgba Behind = new(0.85f, 0.85f, 0.85f);
    private static readonly Vector2 TagSize = new(74, 50),
        OnTop = new(0, 38);

    private static readonly BoxStyle Tag =
            new()
            {
                Fill = Look.Gold,
                Corner = 25,
                Border = 4,
                BorderColor = Look.GoldLip,
                Shadow = Styles.SlabShadow,
            },
        FrontTag = Tag with { Fill = Look.Mint, BorderColor = Look.MintLip };

    public interface IModData
    {
        ConfigurableMinigameAssetInfo itemInfo { get; set; }
        Vector2 itemOffset { get; set; }
        ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        Gradient gradient { get; set; }
    }

    public sealed class rollCountConfig : NumberGameConfig, IModData, IPictureGround
    {
        public ConfigurableMinigameAssetInfo itemInfo { get; set; } = new() { key = UsualRoll };

        /// <summary>Kept for the games that players have saved.</summary>
        public Vector2 itemOffset { get; set; } = new(-100, -500);
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }

        public override void Clamp()
        {
            base.Clamp();
            z = Math.Clamp(z, 0, MostMissing);
        }
    }

    internal BoardGround _bgGradient = null!;

    /// <summary>The block fills the first; the rolls stand in the second, which is as large as they are.</summary>
    internal Node _rollsParentRT = null!,
        _rollsGroupRT = null!;
    internal Node rollTemplateTF = null!;

    /// <summary>The shadow on which the block stands.</summary>
    internal Node floor = null!;

    internal Onlooker cat = null!;

    /// <summary>The way to the answer: the whole layers, and what the player has to count.</summary>
    internal Label tally = null!;

    private readonly List<Node> _topRolls = [];

    /// <summary>How many rolls the open layer at the front holds; the answer uncovers it.</summary>
    private Node _frontTag = null!;
    private ConfigurableMinigameAsset _roll = null!;
    private RollCountQuestions _questions = null!;

    /// <summary>Steps from column to column and from row to row, and from a layer to the one behind it.</summary>
    private Vector2 _step,
        _layerStep;

    public override string MgKey => "rollcount";

    internal RollCountQuestions.Question Question { get; private set; } = null!;

    protected override async Task PreloadAssetsRoutine()
    {
        var painting = GameItems.LoadBackground(_assetManager, _bgGradient.Node, _gameConfig.backgroundInfo);
        _roll = await Roll(_gameConfig.itemInfo) ?? await Roll(new() { key = UsualRoll }) ?? throw new InvalidOperationException("No roll");
        var overlap = _roll.Node.Get<RC_asset>()?.cellOffset ?? new(32, 50, 30);
        _step = (new Vector2(CellSize) - new Vector2(overlap.X, overlap.Y)) / 2;
        _layerStep = new Vector2(1.5f, 1) * overlap.Z;
        await painting;
    }

    /// <summary>All rolls are copies of one that is never seen.</summary>
    private async Task<ConfigurableMinigameAsset?> Roll(ConfigurableMinigameAssetInfo info) =>
        await _assetManager.Create(info, rollTemplateTF).StretchToFillParent().Submit();

    protected override void MG_initGame()
    {
        _bgGradient.Gradient = _gameConfig.gradient;
        MgCorrectAnswerDelay = 0.1f;
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "How many rolls\ndo we have?";
        _questions = new RollCountQuestions(_gameConfig.z, MG_Random);
    }

    protected override void MG_prepareQuestion(int i)
    {
        Question = _questions.Next();
        Build(Question.Block);
        for (var k = 0; k < answerButtons.Count; k++)
            answerButtons[k].Text = Question.Options[k].ToString(CultureInfo.InvariantCulture);
        Answers.PopIn(from: 0.5f);
        _correctBT = answerButtons[Question.Correct].Node;
    }

    private void Build(RollCountQuestions.Block block)
    {
        foreach (var old in _rollsGroupRT.Children.ToArray())
            old.Destroy();
        _topRolls.Clear();
        var sides = new Vector2(block.Columns - 1, block.Rows - 1) * _step + (block.Layers - 1) * _layerStep + new Vector2(CellSize / 2);
        var above = new Vector2(0, CatShown * Cat);
        var room = (_rollsParentRT.Box.Size - above) / sides;
        var scale = MathF.Min(room.X, room.Y);
        (_rollsGroupRT.Box.Size, _rollsGroupRT.Scale, _rollsGroupRT.Position) = (sides, new(scale), -above / 2);
        floor.Position = new(0, -(scale * sides.Y + above.Y) / 2);
        var top = PlaceOf(block, 0, block.Rows - 1, 0) + new Vector2(_step.X, CellSize / 2) / 2;
        Tweens.KillAll(cat.Node);
        cat.Node.Position = scale * top - above / 2;
        cat.Node.MoveBy(new(0, (CatShown - 0.5f) * Cat), 0.3f).Ease(Ease.OutBack).Delay(0.3f);
        ShowTally("?");

        var made = 0;
        foreach (var (layer, row, column) in block.Rolls)
        {
            var roll = Add(block, layer, row, column);
            roll.ScaleTo(1, 0.1f).From(default).Delay(0.2f * made++ / block.Count);
            if (layer == block.Layers - 1 && row == block.Height(layer, column) - 1)
                _topRolls.Add(roll);
        }

        var front = block.Layers - 1;
        for (var layer = 0; layer < front; layer++)
            AddTag(block, layer).ScaleTo(1, 0.25f).From(default).Ease(Ease.OutBack).Delay(0.2f + 0.06f * layer);
        _frontTag = AddTag(block, front);
        _frontTag.On = false;
    }

    private void ShowTally(string front)
    {
        var block = Question.Block;
        tally.Text = string.Create(CultureInfo.InvariantCulture, $"{block.Layers - 1}  ×  {block.Columns * block.Rows}  +  {front}");
    }

    /// <summary>Whole layers say how many they hold: nobody wants to count a hundred rolls one by one.</summary>
    private Node AddTag(RollCountQuestions.Block block, int layer)
    {
        var column = block.Columns - 1;
        var tag = new Node("Tag", _rollsGroupRT);
        tag.Box.Pin(0.5f, 0.5f);
        tag.Box.Size = TagSize;
        tag.Position = PlaceOf(block, layer, Math.Max(block.Height(layer, column) - 1, 0), column) + OnTop;
        var plate = tag.Dress(layer < block.Layers - 1 ? Tag : FrontTag);
        plate.Hits = false;
        var count = Enumerable.Range(0, block.Columns).Sum(k => block.Height(layer, k));
        tag.Fill("Count").Write($"{count}", TextStyle.Hero.At(44), Align.Middle).Tone(Look.Ink);
        return tag;
    }

    private Node Add(RollCountQuestions.Block block, int layer, int row, int column)
    {
        var roll = _roll.Node.Clone(_rollsGroupRT);
        roll.Name = FormattableString.Invariant($"roll k:{layer}, j:{row}, i{column}:");
        roll.Box.Pin(0.5f, 0.5f);
        roll.Box.Size = new(CellSize / 2);
        roll.Position = PlaceOf(block, layer, row, column);
        if (layer < block.Layers - 1 && roll.Below<SpritePicture>() is { } picture)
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
        _frontTag.On = true;
        _frontTag.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack);
        var block = Question.Block;
        ShowTally($"{block.Count - (block.Layers - 1) * block.Columns * block.Rows}  =  {block.Count}");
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

    protected override void MG_hurry(bool late)
    {
        cat.Hurry(late);
        foreach (var roll in _topRolls)
            roll.Rock(late, 4);
    }
}
