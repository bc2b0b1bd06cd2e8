/*
 * Opens the track editor on a fresh RacingTemplate for each exhibit. Most exhibits go through
 * ShowRace, where the type argument picks the drawer tab; RacingCarFeel instead passes ShowCar as
 * a callback, which selects the car and opens its attributes.
 */
using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The track editor with each of its tabs.</summary>
internal static class RaceEditorExhibits
{
    [Exhibit("editors/racing-items", After = 3.5)]
    private static void RacingItems(Node page) => ShowRace<DrawerPanel_CarRacingItems>();

    [Exhibit("editors/racing-car", After = 3.5)]
    private static void RacingCar(Node page) => ShowRace<DrawerPanel_CarRacingHero>();

    [Exhibit("editors/racing-road", After = 3.5)]
    private static void RacingRoad(Node page) => ShowRace<DrawerPanel_CarRacingTrackType>();

    [Exhibit("editors/racing-ground", After = 3.5)]
    private static void RacingGround(Node page) => ShowRace<DrawerPanel_CarRacingBackground>();

    [Exhibit("editors/racing-rules", After = 3.5)]
    private static void RacingRules(Node page) => ShowRace<DrawerPanel_CarRacingSettings>();

    [Exhibit("editors/racing-car-feel", After = 3.5)]
    private static void RacingCarFeel(Node page) => EditorExhibits.Show(new RacingTemplate(), ShowCar);

    private static void ShowCar(GameLabBasePanel editor)
    {
        // Polls until the car item is in the editor's node tree: a miss schedules the same call
        // again after 0.5 and returns, so nothing below runs without a car. Lookups at 0, 0.5 and
        // 1 all fit before the After = 3.5 of the exhibit.
        var workspace = editor.Controls.Workspace;
        if (editor.Node.FindChild<CarRacingHeroWorkspaceItem>() is not { } car)
        {
            App.Timers.After(0.5, () => ShowCar(editor));
            return;
        }
        workspace.SelectItem(car);
        workspace.OpenAttributesPanel(car, car.WorkspaceAsset);
    }

    private static void ShowRace<T>()
        where T : DrawerPanel => EditorExhibits.Show<T>(new RacingTemplate());
}
