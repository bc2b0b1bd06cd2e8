/*
 * Shows wearable decorations, either as a grid of portraits or in the editor panel. Both pages
 * call Open first, which starts the screen stage with the shipped decorations as its records and
 * readies the player; everything after that takes its services from the stage.
 */
using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>Hats, frames and other things that players can wear.</summary>
internal static class LookExhibits
{
    private const int Columns = 6;
    private const float Cell = 123,
        Row = 168;

    private static List<DecorationsManager.Decoration> Shipped =>
        EconomyExhibits.Shipped<List<DecorationsManager.Decoration>>("decorations");

    private static DisplayManager Open()
    {
        var screens = ScreenStage.Open(bindings => bindings.Instance<IConfigLoader>(new StandInRecords().With(() => Shipped)));
        ScreenStage.Player.Ready();
        return screens;
    }

    /// <summary>Every ornament on a portrait, large and small, to compare a new one with the others.</summary>
    [Exhibit("looks/ornaments", After = 1)]
    private static void Ornaments(Node page)
    {
        Open();
        page = page.Fill("Looks");
        page.Ground();
        var looks = ScreenStage.Scope.Get<DecorationsManager>().GetDecorationConfigs(DecorationCategory.ornament, includeLocked: true);
        foreach (var (i, look) in looks.Index())
        {
            // Fills the grid row by row: item 7 lands in column 1 of row 1, at x = 6 + 123 = 129
            // and y = 20 + 168 = 188.
            var place = page.Put(look.key, 6 + i % Columns * Cell, 20 + i / Columns * Row, Cell, Row);
            foreach (var (x, y, side) in new[] { (30f, 44f, 62f), (78f, 124f, 24f) })
            {
                var player = PlayerDisplayWidget.On(place.Put("Player", x, y, side, side));
                ScreenStage.Scope.Inject(player.Node);
                player.RepresentedPlayer = ScreenStage.Player;
                player.AddOrnament(look.key, false);
            }
        }
    }

    [Exhibit("looks/all-owned", After = 2)]
    private static void AllOwned(Node page)
    {
        var screens = Open();
        // The inventory must be set before the panel opens, so that the panel finds every shipped
        // key owned.
        DecorationsManager.SetLocalDecorationInventory(Shipped.Select(item => item.key));
        screens.SetRootPanelGeneric<DecorationEditorPanel>(animate: false);
    }
}
