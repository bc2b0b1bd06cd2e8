/*
 * Builds the board of the scale game in code, and names the panel for its options. BuildController
 * adds the MG_tip_the_scale component to the board node and then fills its fields with the nodes
 * it creates. The scales lie in a masked stall that begins below the roof, so positions inside it
 * are counted from there and not from the top of the board.
 */
namespace Velmora;

public sealed class TipTheScaleTemplate : MinigameAssetLocation
{
    private const float Roof = GameBoard.Top + 6,
        Below = 16,
        Top = 292,
        AnswersTop = 1256;

    public override string key => "tipthescale";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_tip_the_scale();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_tip_the_scale>();
        // The mask hides the scales above the roof, so that they don't cover the score and the bulbs.
        var stall = board.Put("Stall", 0, Roof + Below, Look.Width, Look.Height - Roof - Below);
        stall.Add<Mask>();
        game.roof = board.Put("Roof", 25, Roof, Look.Content, 0);
        Awning.Over(game.roof, AwningSize.Wide, Look.Coral);
        // Top is a board position, so the stall's own offset is taken off. The height of 1256 -
        // 292 - 10 = 954 leaves a gap of 10 above the answers.
        var scales = stall.Put("Scales", 25, Top - Roof - Below, Look.Content, AnswersTop - Top - 10);
        // The preview ends above the answers, also while they grow.
        board.EndPreview(AnswersTop - 44);
        game._scalesGridSizer = MG_GridSizer.On(scales, ratio: 0, spacing: 0.03f);
        game._scalesGridSizer.Grid.CentreLastRow = true;
        game._scalePrototype = ScaleHelper.New(board);
        game._scalePrototype.Node.On = false;
        game.proof = ScaleHelper.New(stall);
        game.proof.Node.At(75, 560 - Roof - Below, 600, 560);
        game.proof.Node.On = false;
        game.Answers = board.AddAnswers(25, AnswersTop, Look.Content, GameBoard.Bottom - AnswersTop, 3, 3);
        return board;
    }
}

public sealed class ModPanelBuilder_tip_the_scale : ThemeModPanelBuilder<MG_tip_the_scale.tip_the_scaleConfig, MG_tip_the_scale.IModData>
{
    protected override int MinItems => ScaleQuestions.Places;

    protected override AssetCollectionList.Style Style => AssetCollectionList.Style.Card;
}
