namespace Velmora;

/// <summary>
/// One of several asset lists whose choices must differ: after each pick the game gives every one of them the keys of all.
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
