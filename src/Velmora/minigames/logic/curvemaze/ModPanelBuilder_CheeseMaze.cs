/*
 * Builds the option tabs of the maze game and keeps its three pictures different. The role number
 * serves as both the tab's position and the index in themeIcons. Each list that was built is
 * remembered, and every new choice passes the chosen keys to all of them again through Exclude.
 */
namespace Velmora;

/// <summary>Options for the hero, the goal and the enemies, which must differ, and for the colours.</summary>
public sealed class ModPanelBuilder_CheeseMaze : ModPanelBuilder<MG_curveMaze.CurveMazeConfig, MG_curveMaze.IModData>
{
    private readonly List<ModAssetList_Exclusive> _exclusiveAssetLists = [];

    public override async Task BuildTabs(ModPanelTabBuilder tabs)
    {
        // Lists of an earlier build must not receive exclusions any more.
        _exclusiveAssetLists.Clear();
        await Task.WhenAll(
            BuildIconTab(tabs, "Hero", 0),
            BuildIconTab(tabs, "Goal", 1),
            BuildIconTab(tabs, "Enemy", 2),
            BuildColorTab(tabs, "Maze Color", 3, color => _moddedConfig.tileColor = color, of: options => options.tileColor),
            BuildGradientTab(tabs, "Back Color", 4, gradient => _moddedConfig.gradient = gradient)
        );
        // The tabs load side by side, so the lists are complete only here.
        Exclude();
    }

    private async Task BuildIconTab(ModPanelTabBuilder tabs, string title, int role)
    {
        var icons = await tabs.AddTab<ModAssetList_Exclusive>(title, role, ModWidgetKeys.ASSET_LIST_EXCLUSIVE);
        // Without a list there is nothing to fill or to exclude from.
        if (icons == null)
            return;
        var pick = Change<ConfigurableMinigameAssetInfo>(icon =>
        {
            _moddedConfig.themeIcons[role] = icon;
            Exclude();
        });
        icons.SetSelectionType(InfiniteListItemSelectionType.Single);
        // The first selection only shows the current picture and is no change.
        icons.Init(
            MazeIcons.Keys,
            null,
            icon =>
            {
                if (icon?.key != _moddedConfig.themeIcons[role].key)
                    pick(icon);
            }
        );
        icons.SelectItem(_moddedConfig.themeIcons[role].key!, animate: false);
        _exclusiveAssetLists.Add(icons);
    }

    private void Exclude()
    {
        // Every list gets all the chosen keys, its own included.
        foreach (var icons in _exclusiveAssetLists)
            icons.SetExclusions(_moddedConfig.themeIcons.Select(icon => icon.key!));
    }
}
