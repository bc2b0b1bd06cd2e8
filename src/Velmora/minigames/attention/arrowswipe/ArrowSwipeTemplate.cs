/*
 * Builds the board of the arrow game and hands its nodes to the controller, which relies on the
 * fields set here. Wind and cells are both children of the drifting field, so moving that one node
 * carries streaks and arrows together. The arrow template hangs on the board itself and stays
 * switched off.
 */
namespace Velmora;

public sealed class ArrowSwipeTemplate : MinigameAssetLocation
{
    /// <summary>Leaves room for the trail of an arrow between the rule sign and the arrows.</summary>
    private const float Top = 350,
        Wide = 1700;

    public override string key => "arrowswipe";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_ArrowSwipe();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        board.AddFairView(view: FarView.Balloons);
        var game = board.Add<MG_ArrowSwipe>();
        game.drifting = board.Fill("Field");
        game.lines = Lines(game.drifting);
        game._gridSizer = MG_GridSizer.On(
            game.drifting.Put("Cells", Look.Margin, Top, Look.Content, GameBoard.Bottom - Top),
            ratio: 0,
            spacing: 0
        );
        game.arrowTemplate = DriftingArrow.New(board);
        game.arrowTemplate.Node.On = false;
        SwipeBoard.Fill(game, background);
        return board;
    }

    /// <summary>Streaks of wind. They are larger than the screen because they turn with the wind.</summary>
    private static Node Lines(Node field)
    {
        var lines = new Node("Wind", field);
        lines.Box.Size = new(Wide);
        // The fixed seed gives the same streaks each time. Rows are 95 apart and shift by at most
        // 39, so streaks 22 high never touch the next row. Within a row, starts are at least 460
        // apart and widths at most 309.
        var random = new Random(5);
        for (var y = 40; y < Wide; y += 95)
        {
            for (var x = random.Next(200); x < Wide; x += 460 + random.Next(200))
            {
                var streak = lines.Put("Streak", x, y + random.Next(40), 150 + random.Next(160), 22);
                streak.AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.3f), Corner = 11 }).Hits = false;
            }
        }
        return lines;
    }
}

public sealed class ModPanelBuilder_ArrowSwipe()
    : SwipeModPanelBuilder<MG_ArrowSwipe.ArrowSwipeConfig, MG_ArrowSwipe.IModData>("Shape", MG_ArrowSwipe.swipeWithArrowsColor);
