/*
 * Builds the board of the roll count minigame and the panel that edits its settings.
 * BuildController creates the nodes and hands them to the MG_rollCount component through its
 * fields. The floor, cat, rolls and speech bubble share the parent "Rolls" and are placed relative
 * to it, while the answers hang on the board itself. The panel builder writes the chosen item
 * straight into _moddedConfig.
 */
namespace Velmora;

public sealed class RollCountTemplate : MinigameAssetLocation
{
    public override string key => "rollcount";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_rollCount();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_rollCount>();
        game._rollsParentRT = board.Put("Rolls", 30, 240, 690, 826);
        game._rollsParentRT.Add<PreviewEnd>();
        game.floor = new Node("Floor", game._rollsParentRT);
        game.floor.Box.Size = new(710, 170);
        var shadow = game.floor.Add<Lamp>();
        (shadow.Tone, shadow.Strength) = ("#0B2B66", 0.75f);
        game.cat = Spectator.New(game._rollsParentRT, "cat", 0, 0, MG_rollCount.Cat);
        game._rollsGroupRT = new Node("Block", game._rollsParentRT);
        // Switched off, so that the template itself is not seen among the rolls.
        game.rollTemplateTF = new Node("Roll", game._rollsParentRT) { On = false };
        var bubble = game._rollsParentRT.PutMiddle("Bubble", default, MG_rollCount.Bubble.X, MG_rollCount.Bubble.Y);
        bubble
            .PutMiddle("Point", new(MG_rollCount.Bubble.X / 2 - 6, -8), 34)
            .AddBox(new BoxStyle { Fill = Look.Cream, Corner = 6 })
            .Node.Angle = 45;
        bubble.AddBox(Styles.Paper with { Corner = 40, Lip = 10 }).Hits = false;
        // The words keep 16 free on both sides, 4 above and 14 below, because the lip of the paper
        // takes 10 at the bottom.
        game.speech = bubble
            .Put("Words", 16, 4, MG_rollCount.Bubble.X - 32, MG_rollCount.Bubble.Y - 18)
            .Write("", TextStyle.Hero.At(60), Align.Middle)
            .Tone(Look.Ink)
            .Shrink(40);
        // The top, 1092, is also subtracted from GameBoard.Bottom to get the height, so both
        // numbers must change together.
        game.Answers = board.AddAnswers(25, 1092, 700, GameBoard.Bottom - 1092, RollCountQuestions.Answers, 2);
        return board;
    }
}

public sealed class ModPanelBuilder_rollCount : ModPanelBuilder<MG_rollCount.rollCountConfig, MG_rollCount.IModData>
{
    private static readonly string[] ItemKeys = ["RC_paperRoll", "Kawaii_sheep001", "blueBall", "cactus"];

    /// <summary>
    /// The present item is read once, when this call is made, whereas the background tabs get a
    /// function and read the config when they call it.
    /// </summary>
    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        Task.WhenAll(
            BuildObjectTab(tabBuilder, "Item", 0, ItemKeys, item => _moddedConfig.itemInfo = item, present: _moddedConfig.itemInfo),
            BuildGroundTabs(tabBuilder, "Background", 1, () => _moddedConfig)
        );
}
