namespace Velmora;

/// <summary>
/// One of several colour lists that must have different selections. After each selection, the game passes all selected colours to each
/// list.
/// </summary>
public sealed class ModColorList_Exclusive : ColorAssetList
{
    public async void SetExclusions(IEnumerable<Rgba> colors) => Exclude([.. (await Task.WhenAll(colors.Select(KeyOf))).OfType<string>()]);

    [Template(ModWidgetKeys.COLOR_LIST_EXCLUSIVE)]
    private static Node Build() => Build<ModColorList_Exclusive>();
}
