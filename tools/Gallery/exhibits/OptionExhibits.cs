using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The options of a game: its preview, its tabs and what they offer.</summary>
internal static class OptionExhibits
{
    public static void Show(Node page, MinigameAssetLocation game) => Show(page, game, game.modPanelBuilder!);

    public static void Show(Node page, MinigameAssetLocation game, ModPanelBuilder options)
    {
        var priced = Directory.GetFiles(Path.Combine(AppContext.BaseDirectory, "content/records/gameAssetStoreList"), "*.json");
        var prices = new StandInRecords()
            .With(() => new VersionedMiniGameList())
            .With(() => priced.SelectMany(file => Json.Read<List<GameAssetStoreItem>>(File.ReadAllText(file))!).ToList());
        ScreenStage.Open(bindings => bindings.Instance<IConfigLoader>(prices));
        ScreenStage.Player.Ready();
        page = new Node("Options", ScreenStage.Scope.Get<MainCanvases>().PanelCanvas);
        page.Box.Stretch();
        page.Ground();
        page.Text(game.key, TextStyle.Title, 115, 20, 600, 60);
        page.Text("Make it yours", TextStyle.Body, 115, 78, 600, 34).Tone(Look.Mist);
        var preview = page.Put("Preview", 25, 134, 700, 556);
        preview.Add<Mask>().Corner = 44;
        var tabs = page.Put("Tabs", 25, 712, 700, 64);
        (tabs.Add<Row>().Spacing, var group) = (12, tabs.Add<ToggleGroup>());

        ScreenStage.Scope.Inject(options);
        ConfigurableMinigameAsset? shown = null;
        options.Setup(
            VersionedMiniGameList.Shipped.miniGameList.First(details => details.key == game.key),
            () => shown?.Setup(options.GetModdedConfigJson())
        );
        _ = Build();

        async Task Build()
        {
            shown = await options.BuildPreview(preview, preview.Fill("Picture").Add<LivePicture>());
            var builder = new ModPanelTabBuilder(
                ScreenStage.Scope.Get<AddressableAssetPool>(), group, page.Put("Content", 0, 790, 750, 740), list => list.SetMinigameKey(game.key));
            await options.BuildTabs(builder);
            builder.VerifyTabOrder();
            builder.SelectFirstTab();
            page.Below<GradientAssetList>()?.SelectItem("Gradient_Sunset");
            page.Below<ModAssetList>()?.SelectItem("Critter_Fox");
        }
    }
}
