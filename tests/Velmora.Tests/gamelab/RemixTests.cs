using Newtonsoft.Json.Linq;

namespace Velmora.Tests;

public sealed class RemixTests : TwoPlayerTests
{
    protected override void Bind(Bindings bindings)
    {
        base.Bind(bindings);
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
    }

    /// <summary>Far away, where no editor leads, stand frames whose pictures have names without end.</summary>
    [Fact]
    public void Whoever_builds_on_a_strangers_level_can_save_it()
    {
        var level = JObject.Parse(StockGames.Level(StockGames.PlayedBy("skiing").First()));
        for (var i = 0; i < 440; i++)
        {
            var photo = new JObject
            {
                ["localPosition"] = new JObject { ["x"] = 100_000, ["y"] = -100_000 - 100 * i },
                ["size"] = new JObject { ["x"] = 20, ["y"] = 20 },
                ["artAssetInfo"] = new JObject
                {
                    ["key"] = PictureShapes.Presets[0].key,
                    ["configJson"] = $$"""{"fileId":"{{i}}{{new string('a', 1500)}}"}""",
                },
            };
            ((JArray)level["levelAssets"]!).Add(new JObject { ["key"] = DecorationMinigameAsset.Key, ["configJson"] = photo.ToString() });
        }
        var made = BenCalls("GameLabRequest", "Create", ("templateId", "skiing")).GetRLDataList("miniGameList")![0].GetString("key")!;
        var levels = new RLRequestData().AddString("Easy", level.ToString(Newtonsoft.Json.Formatting.None));
        BenCalls("GameLabRequest", "Save", ("key", made), ("title", "Nice slope"), ("state", "Complete"), ("gameConfigs", levels));
        BenCalls("GameLabRequest", "Publish", ("key", made), ("isRemixable", true));

        Main.Get<GameMaking>().OpenGameLabPanel(Get(Main.Get<GameLabManager>().RemixGame(made, "My slope"))!);
        Until(() => Screens.CurrentPanel is GameLabBasePanel);
        var editor = (GameLabBasePanel)Screens.CurrentPanel!;
        Host.Step();
        Until(() => !editor.Node.Find("Blocker")!.On);
        editor.Save(null);
        Until(() => !editor.Node.Find("Blocker")!.On);
        Host.StepFor(2);

        Assert.Null(Screens.CurrentPopup);
    }
}
