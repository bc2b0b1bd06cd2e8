/*
 * Draws gallery pages of item art, either whole collections in a grid or single assets in cells.
 * ShowFruits, ShowOthers and ShowSmall differ only in the columns, cell size and collection keys
 * that they hand to ShowAll, which loads everything first and then lays it out. ShowSingles
 * instead creates each asset through the manager itself. Both paths begin with Assets, which lays
 * the ground before any cell is put on it and gets the manager from a scope with the developer
 * bindings.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>The stock collections and single assets that games use.</summary>
internal static class ItemExhibits
{
    private static readonly string[] Singles =
    [
        "blueBall",
        "cactus",
        "Kawaii_sheep001",
        "RC_paperRoll",
        "Laser_gun_01",
        "brick001",
        "CM_mouse",
        "CM_mouse_goal",
        "CM_mouse_enemy",
        "RM_shoppingCartMetal",
    ];

    private static ConfigurableMinigameAssetManager Assets(Node page)
    {
        page.Fill("Ground").Add<BoardGround>();
        return new Scope(null, DevSceneInstaller.InstallBindings).Get<ConfigurableMinigameAssetManager>();
    }

    /// <summary>
    /// Being async void, this returns to the exhibit method at the first unfinished await, so the
    /// cells can appear after that method has ended.
    /// </summary>
    private static async void ShowAll(Node page, int columns, float side, params string[] collections)
    {
        var assets = Assets(page);
        foreach (var folder in (string[])["fruits/", "groceries/", "shapes/", "pictures/"])
            Sprites.Warm(App.Content.SpritesIn(folder)).Wait();
        // WhenAll keeps the order of the keys, which lets Zip pair each collection with its own
        // items below.
        var loaded = await Task.WhenAll(collections.Select(key => GameItems.Load(assets, page, null, new() { assetKey = key }, 1)));
        var y = 20f;
        foreach (var (collection, items) in collections.Zip(loaded))
        {
            page.Text($"{collection}: {items.Count}", TextStyle.Strong, 25, y, 700, 40, Align.Middle);
            for (var i = 0; i < items.Count; i++)
                _ = items.Show(page.Put("Cell", 25 + i % columns * (700f / columns), y + 50 + i / columns * (side + 8), side, side), i);
            // Adds 60 for the heading and rounds the rows up. Nine items in 7 columns give (9 + 6)
            // / 7 = 2 rows, so with a side of 92 y grows by 60 + 2 * 100 = 260.
            y += 60 + (items.Count + columns - 1) / columns * (side + 8);
        }
    }

    [Exhibit("items/fruits", After = 0.5)]
    private static void ShowFruits(Node page) => ShowAll(page, 7, 92, "Collection_Fruits", "Collection_Fruits_Cards");

    [Exhibit("items/others", After = 0.5)]
    private static void ShowOthers(Node page) =>
        ShowAll(page, 7, 92, "Collection_Grocery", "Laser_Fruit", "Collection_Shapes", "Collection_Pictures", Kites.Collection);

    /// <summary>In the smallest size that games use.</summary>
    [Exhibit("items/small", After = 0.5)]
    private static void ShowSmall(Node page) =>
        ShowAll(
            page,
            11,
            60,
            "Collection_Fruits",
            "Collection_Fruits_Cards",
            "Collection_Grocery",
            "Collection_Shapes",
            "Collection_Pictures"
        );

    [Exhibit("items/singles", After = 0.5)]
    private static void ShowSingles(Node page)
    {
        var assets = Assets(page);
        for (var i = 0; i < Singles.Length; i++)
            Show(new() { key = Singles[i] }, i);
        string[] pictures = ["night-parade", "squid-reef"];
        // Paired with the pictures by index, so both arrays need the same length.
        Rgba[] boards = [Look.Coral, Look.Violet];
        for (var i = 0; i < pictures.Length; i++)
        {
            var icon = new JigsawPuzzleIconConfig
            {
                modImage = new ModImage { fileName = pictures[i] },
                boardColor = boards[i],
            };
            var configJson = ConfigurableMinigameAssetManager.GetConfigJson(icon);
            // Continues the numbering after the singles, so the two icons get cells 10 and 11 and
            // don't cover earlier ones.
            Show(new() { key = nameof(JigsawPuzzleIconAsset), configJson = configJson }, Singles.Length + i);
        }
        // Wait while other threads draw the pictures.
        Thread.Sleep(500);

        void Show(ConfigurableMinigameAssetInfo info, int i)
        {
            // Three cells to a row. Cell 10 is in column 1 of row 3, at x = 265 and y = 940.
            var (x, y) = (25 + i % 3 * 240, 40 + i / 3 * 300);
            _ = assets.Create(info, page.Put("Cell", x, y, 220, 220)).StretchToFillParent().Submit();
            page.Text(info.key!, TextStyle.Strong, x, y + 225, 220, 36, Align.Middle).Shrink(14);
        }
    }
}
