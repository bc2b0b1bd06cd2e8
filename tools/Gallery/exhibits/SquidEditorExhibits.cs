using Engine;

namespace Velmora.Gallery;

/// <summary>The editor of the swimming squid with each of its tabs.</summary>
internal static class SquidEditorExhibits
{
    [Exhibit("editors/squid", After = 3.5)] private static void Course(Node page) => EditorExhibits.Show(new RereRazovTemplate());
    [Exhibit("editors/squid-items", After = 3.5)] private static void Items(Node page) => Show<DrawerPanel_RereRazovItems>();
    [Exhibit("editors/squid-hero", After = 3.5)] private static void Hero(Node page) => Show<DrawerPanel_RereRazovHero>();
    [Exhibit("editors/squid-water", After = 3.5)] private static void Water(Node page) => Show<DrawerPanel_RereRazovWater>();
    [Exhibit("editors/squid-scenery", After = 3.5)] private static void Scenery(Node page) => Show<DrawerPanel_RereRazovDecorations>();

    private static void Show<T>() where T : DrawerPanel => EditorExhibits.Show<T>(new RereRazovTemplate());
}
