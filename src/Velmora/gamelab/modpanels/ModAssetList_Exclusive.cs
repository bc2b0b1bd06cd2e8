namespace Velmora;

/// <summary>
/// One of several asset lists that must have different selections. After each selection, the game passes all selected keys to each
/// list.
/// </summary>
public sealed class ModAssetList_Exclusive : ModAssetList
{
    public ModAssetList_Exclusive SetExclusions(IEnumerable<string> keys)
    {
        if (SelectedData.Count == 0)
            Vex.Log("Setting exclusions with no selection. Is this intentional?");
        Exclude([.. keys]);
        return this;
    }

    [Template(ModWidgetKeys.ASSET_LIST_EXCLUSIVE)]
    private static Node Build() => Build<ModAssetList_Exclusive>();
}
