/*
 * Checks that applying a theme in the level editor asks first when the level has unsaved changes.
 * Bind supplies a template for the game with one theme, and ApplyTheme walks through the menus to
 * it each time. The item count after the first theme is the baseline that both answers to the
 * question are measured against.
 */
namespace Velmora.Tests;

/// <summary>Applies a theme to a level that the player is building.</summary>
public sealed class ThemeChangeTests : LevelEditorTests<BrickBreakerGameLabPanel>
{
    protected override string Game => "brickbreaker";

    protected override void Bind(Bindings bindings)
    {
        base.Bind(bindings);
        bindings.Instance<IConfigLoader>(
            new StandInRecords()
                .With(() => VersionedMiniGameList.Shipped)
                .With(() =>
                    new List<GameLabTemplate>
                    {
                        new()
                        {
                            assetId = Game,
                            name = "Bricks",
                            themes = [new() { name = "Balloon", config = StockGames.Level(Game) }],
                        },
                    }
                )
        );
    }

    private void ApplyTheme()
    {
        Press(_editor.Controls.SideMenuButton);
        Press(_editor.Controls.ThemesButton!);
        Host.Tap(Slab("Apply Theme"));
        Host.StepFor(0.5);
    }

    /// <summary>
    /// Buttons that are not on in the tree are skipped even if their text matches. First throws
    /// when nothing matches, so a popup without the button fails the test.
    /// </summary>
    private Node Slab(string words) =>
        Screens.CurrentPopup!.Node.FindChildren<RaisedButton>().First(slab => slab.Text == words && slab.Node.OnInTree).Node;

    [Fact]
    public void A_theme_replaces_unsaved_changes_only_after_a_question()
    {
        Assert.True(Host.StepWhileWaiting(() => Main.Get<GameLabManager>().initComplete));
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
        OpenNew();
        // The page accepts no taps while it slides in.
        Host.StepFor(1);
        ApplyTheme();
        Wait();
        var things = Workspace.SpawnedItems.Count;
        Assert.True(things > 10);

        // One extra item makes the level differ from the theme, so the next theme must ask.
        // Keeping leaves things + 1 items, and replacing brings the count back to things.
        Spawn(Workspace.GetToolPanel<DrawerPanel_Decorations>()!.PanelPresets!.First(one => one.name == "Sun"));
        ApplyTheme();
        Assert.StartsWith("The theme takes the place of everything", Alert);
        Host.Tap(Slab("Keep my level"));
        Host.StepFor(0.5);
        Assert.Equal(things + 1, Workspace.SpawnedItems.Count);

        ApplyTheme();
        Host.Tap(Slab("Replace my level"));
        Host.StepFor(0.5);
        Wait();
        Assert.Equal(things, Workspace.SpawnedItems.Count);
    }
}
