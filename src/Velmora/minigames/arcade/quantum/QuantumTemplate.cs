/*
 * Builds the board of the quantum game and its options panel. BuildController makes the nodes and
 * hands them to MG_quantum, whose MG_awake reads them, so they must be set before it runs. Sizes
 * follow from the visible part of the field, and the grid is larger than its window.
 * ModPanelBuilder_SquidHop fills four tabs that write to the config, and it keeps the safe and the
 * dangerous tile different.
 */
using System.Numerics;

namespace Velmora;

public sealed class QuantumTemplate : MinigameAssetLocation
{
    /// <summary>
    /// Visible columns and rows. One column at each side and one row above are hidden, so that the moving field never shows its edge.
    /// </summary>
    private const int Columns = HopField.Columns - 2,
        Rows = HopField.Rows - 1;

    private const float Top = 240,
        Hero = 184,
        Arrow = 100;

    internal static readonly Gradient Sea = new("#7FE6F2", "#3C6FD6");

    public override string key => "quantum";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_SquidHop();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        (background.Gradient, background.Hits) = (Sea, true);
        var game = board.Add<MG_quantum>();
        game.swipeArea = board.Add<SwipeArea>();
        game.swipeArea.TakesKeys = true;

        // Divides the space by the visible counts, 7 columns and 8 rows, and not by the 9 by 9
        // cells of the field.
        var cell = new Vector2(Look.Width / Columns, (Look.Height - Top) / Rows);
        // Place the hero in the middle of the tile. The head must not cover the next tile.
        var place = new Vector2(Look.Width / 2, Look.Height - (HopField.HeroRow + 0.5f) * cell.Y);
        board
            .Put("Depth", 0, Top, Look.Width, Look.Height - Top)
            .AddBox(new BoxStyle { Fill = ((Rgba)"#1B4FA8").WithAlpha(0), FillTo = "#1B4FA8" })
            .Hits = false;
        board.Put("Light", place.X - 260, place.Y - 320, 520, 520).Add<Lamp>().Strength = 0.9f;
        var window = board.Put("Field", 0, Top, Look.Width, Look.Height - Top);
        window.Add<Mask>();
        // Starts one cell to the left of the window and one above it. With 9 cells each way, that
        // hides one column at each side and the top row, while the bottom row ends at the lower
        // edge.
        var cells = window.Put("Cells", -cell.X, -cell.Y, HopField.Columns * cell.X, HopField.Rows * cell.Y);
        game._grid = MG_GridSizer.On(cells.Fill("Grid"), ratio: 0, spacing: 0);
        // HopField counts its rows from below, so the grid must too.
        game._grid.Grid.BottomUp = true;
        game.shore = HopShore.On(game._grid.Node, cell);
        game._cellTemplateTF = board.Put("Cell", 0, 0, cell.X, cell.Y);

        game.splash = Splash(board.Put("Splash", place.X, place.Y, 0, 0));
        // The game animates the inner node, and the outer one keeps the place. Of the height, 72
        // percent lies above the middle of the tile.
        game._heroTF = board.Put("Hero", place.X - Hero / 2, place.Y - 0.72f * Hero, Hero, Hero).Fill("Turned");

        // Discs and frame share this parent, so MG_quantum can copy a disc's position to the
        // frame.
        var ring = board.Put("Arrows", place.X, place.Y - 20, 0, 0);
        game.ring = ArrowRing.On(ring);
        game.solution = ring.PutMiddle("Right", default, ArrowRing.Disc + 12).Add<AnswerFrame>();
        (game.solution.Correct, game.solution.Corner) = (true, ArrowRing.Disc);
        game.arrowTemplateSPT = board.PutMiddle("Arrow", default, Arrow).Picture("arrows/right");
        return board;
    }

    private static Emitter Splash(Node node)
    {
        var splash = node.Add<Emitter>();
        (splash.Life, splash.Speed, splash.Direction) = (new(0.3f, 0.6f), new(120, 380), new(20, 160));
        (splash.Size, splash.Colors, splash.Pull) = (new(8, 20), [Rgba.White, "#BDF2FF"], new(0, -900));
        return splash;
    }
}

public sealed class ModPanelBuilder_SquidHop : ModPanelBuilder<MG_quantum.QuantumConfig, MG_quantum.IModData>
{
    private readonly List<ModAssetList_Exclusive> _exclusiveLists = [];

    public override async Task BuildTabs(ModPanelTabBuilder tabs)
    {
        _exclusiveLists.Clear();
        await Task.WhenAll(
            BuildObjectTab(tabs, "Hero", 0, HopAssets.Heroes, hero => _moddedConfig.heroAsset = hero, present: _moddedConfig.heroAsset),
            BuildZoneTab(tabs, "Safe Zone", 1, _moddedConfig.safeAsset, zone => _moddedConfig.safeAsset = zone),
            BuildZoneTab(tabs, "Danger", 2, _moddedConfig.dangerAsset, zone => _moddedConfig.dangerAsset = zone),
            BuildObjectTab(
                tabs,
                "Background",
                3,
                HopAssets.Grounds,
                ground => _moddedConfig.backgroundAsset = ground,
                present: _moddedConfig.backgroundAsset
            )
        );
        // Runs after both tile tabs are done, because it reaches just the lists added so far.
        KeepApart();
    }

    /// <summary>Excludes the chosen tiles from both lists, because players could not tell equal safe and dangerous tiles apart.</summary>
    private void KeepApart()
    {
        // Each list gets both keys: with SH_10 safe and SH_11 dangerous, both lists exclude these
        // two.
        foreach (var list in _exclusiveLists)
            list.SetExclusions([_moddedConfig.safeAsset.key!, _moddedConfig.dangerAsset.key!]);
    }

    private async Task BuildZoneTab(
        ModPanelTabBuilder tabs,
        string title,
        int place,
        ConfigurableMinigameAssetInfo now,
        Action<ConfigurableMinigameAssetInfo> write
    )
    {
        var zones = await tabs.AddTab<ModAssetList_Exclusive>(title, place, ModWidgetKeys.ASSET_LIST_EXCLUSIVE);
        if (zones == null)
            return;
        _exclusiveLists.Add(zones);
        zones.SetSelectionType(InfiniteListItemSelectionType.Single);
        zones.Init(
            HopAssets.Zones,
            null,
            Change<ConfigurableMinigameAssetInfo>(zone =>
            {
                // Written first, because KeepApart reads the choice back from the config.
                write(zone);
                KeepApart();
            })
        );
        zones.SelectItem(now.key!);
    }
}
