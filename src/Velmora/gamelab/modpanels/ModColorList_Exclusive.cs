namespace Velmora;

/// <summary>
/// One of several colour lists whose choices must differ: after each pick the game gives every one of them the colours of all.
/// </summary>
public sealed class ModColorList_Exclusive : ColorAssetList
{
    public async void SetExclusions(IEnumerable<Rgba> colors) => Exclude([.. (await Task.WhenAll(colors.Select(KeyOf))).OfType<string>()]);

    [Template(ModWidgetKeys.COLOR_LIST_EXCLUSIVE)]
    private static Node Build() => Build<ModColorList_Exclusive>();
}
