/*
 * Lays out the board of the two-column target game and hands its parts to the MG_RollsMadness
 * controller through that controller's fields. The columns, buttons and tap areas are arrays in
 * which 0 is left and 1 is right, the same numbering as the sides of a TargetStack. The card, the
 * sign and the row frames start switched off, and the controller turns on the sign, the frames and
 * its clones of the card. The panel class edits the theme, cart and back colour of the same game's
 * config.
 */
using Material.Icons;

namespace Velmora;

public sealed class TargetsMadnessTemplate : MinigameAssetLocation
{
    /// <summary>
    /// The columns reach from 25 to 335 and from 415 to 725, which leaves a gap of 80 between them.
    /// </summary>
    private const float Width = 310,
        Height = 185,
        Top = 236,
        LowestRow = 886,
        Buttons = 1320,
        Left = 25,
        Right = 415;

    /// <summary>Scale at which the cart and its load fit between the columns and the buttons.</summary>
    private const float CartScale = 0.8f;

    private static readonly BoxStyle Frame = new()
    {
        Fill = Rgba.Clear,
        Border = 9,
        BorderColor = Look.Gold,
        Corner = 52,
    };

    private static readonly BoxStyle Sign = new()
    {
        Fill = Look.Gold,
        Lip = 10,
        LipColor = Look.GoldLip,
        Corner = 90,
        Shadow = Styles.CardShadow,
    };

    public override string key => "targetsmadness";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_RollsMadness();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_RollsMadness>();
        var lane = board.Put("Basket", 225, 1038, 300, 300);
        lane.Scale = new(CartScale);
        // The controller resets the position and scale of this inner node, so the place and the
        // cart scale must stay on the lane around it.
        game.basketTF = lane.Fill("Moves");
        // The mask hides higher rows behind the bulbs.
        var window = board.Put("Columns", 0, Top, Look.Width, (Buttons + GameBoard.Bottom) / 2 - Top);
        window.Add<Mask>();
        game.columns = [Column(Left), Column(Right)];
        game.nextMarks = [.. game.columns.Select(column => column.Find("Next")!)];
        game.cardTemplate = window.AddItemCard("Card", 0, 0, Width, Height, out _);
        game.cardTemplate.Box.Pin(0.5f, 0.5f);
        // The controller reads this group on the clones without a null check, so the template must
        // have it.
        game.cardTemplate.Add<OpacityGroup>();
        game.cardTemplate.On = false;

        game.targetSign = board.Put("Target", 285, 242, 180, 190);
        game.targetSign.AddBox(Sign).Hits = false;
        game.targetSign.Put("Paper", 10, 10, 160, 160).AddBox(new BoxStyle { Fill = Look.Cream, Corner = 80 }).Hits = false;
        game.targetParent = game.targetSign.Put("Sample", 20, 19, 140, 140);
        game.targetSign.On = false;

        // The order matters: the controller compares the index of the tapped button with the side
        // of the target.
        game.answerButtons = [Button("Left", MaterialIconKind.ArrowLeftBold, 25), Button("Right", MaterialIconKind.ArrowRightBold, 385)];
        game.sides = [HalfOfBoard(0), HalfOfBoard(Look.Width / 2)];
        game.answerCelebrationWG = AnswerCelebrationWG.New(board);
        game.answerPointer = AnswerPointerWG.New(board);
        board.EndPreview(GameBoard.Bottom, from: 650);
        return board;

        ClickReaction HalfOfBoard(float x)
        {
            // Ends at 1320, where the buttons begin, so the tap areas and the buttons do not
            // overlap.
            var half = board.Put("Side", x, Top, Look.Width / 2, Buttons - Top);
            half.Add<TapArea>();
            var click = half.Add<ClickReaction>();
            (click.PressScale, click.ClickGuard, click.ClickSound) = (1, 0, "");
            return click;
        }

        Node Column(float x)
        {
            // The window starts at Top, so y is 886 - 236 = 650 inside it. Row 0 rests here, and
            // the controller places the other rows upwards from it.
            var column = window.Put("Column", x, LowestRow - Top, Width, Height);
            var mark = column.Fill("Next", -8);
            mark.AddBox(Frame).Hits = false;
            mark.On = false;
            return column;
        }

        RaisedButton Button(string name, MaterialIconKind arrow, float x)
        {
            var slab = RaisedButton.On(
                board.Put(name, x, Buttons, 340, GameBoard.Bottom - Buttons),
                ButtonKind.OnBright,
                "",
                TextStyle.Hero,
                arrow,
                16,
                44
            );
            slab.Sign!.Node.Box.Size = new(150, 150);
            (slab.Click.ClickGuard, slab.Click.ClickSound) = (0, "");
            return slab;
        }
    }
}

/// <summary>
/// Options for the collection of things, the basket and the background. A random thing of a new collection is the target.
/// </summary>
public sealed class ModPanelBuilder_RollsMadness : ModPanelBuilder<MG_RollsMadness.RollsMadnessConfig, MG_RollsMadness.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildThemeTab(
                tabs,
                "Theme",
                0,
                StockCollection.Themes,
                2,
                picked => _moddedConfig.collectionInfo = picked,
                present: _moddedConfig.collectionInfo
            ),
            BuildObjectTab(tabs, "Cart", 1, RM_basket.Keys, picked => _moddedConfig.basketInfo = picked, present: _moddedConfig.basketInfo),
            BuildGradientTab(tabs, "Back Color", 2, gradient => _moddedConfig.gradient = gradient)
        );

    public override string? ValidateConfig()
    {
        // Replaces the target key, so that preloading finds no item of that name in an ordinary
        // collection and keeps its random target.
        _moddedConfig.targetInfo = new() { key = "undefined" };
        return null;
    }
}
