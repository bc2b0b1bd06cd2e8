/*
 * Holds the keys under which the options panel's templates are registered and requested, and picks
 * a tab icon for each picker key. ModPanelTabBuilder.AddTab creates the content by its key and
 * passes the same key to SignOf. Pickers of a similar kind share an icon, and VerifyTabOrder shows
 * icons only if all differ, so a GRADIENT_LIST tab beside a MOD_BACKGROUND_LIST tab leaves the
 * whole row without icons.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Keys of the templates for the options panel. A game's builder uses one for each tab.</summary>
public static class ModWidgetKeys
{
    /// <summary>
    /// Not a content key: AddTab itself creates one of these for each tab.
    /// </summary>
    public const string TAB = "ModPanelTab";
    public const string ASSET_LIST = "ModWidget_AssetList";
    public const string ASSET_LIST_EXCLUSIVE = "ModWidget_AssetListExclusive";
    public const string COLOR_LIST = "ModWidget_ColorList";
    public const string COLOR_LIST_EXCLUSIVE = "ModWidget_ColorListExclusive";
    public const string COLOR_PALETTE_LIST = "ModWidget_ColorPaletteList";
    public const string GRADIENT_LIST = "ModWidget_GradientList";
    public const string MOD_IMAGE_LIST = "ModWidget_ModImageList";
    public const string MOD_BACKGROUND_LIST = "ModWidget_ModBackgroundList";
    public const string MOD_IMAGE_COLLECTION_LIST = "ModWidget_ModImageCollectionList";
    public const string ASSET_COLLECTION_LIST = "ModWidget_AssetCollectionList";
    public const string MOD_MIXEDBACKGROUND_LIST = "ModWidget_ModBackgroundMixedList";
    /// <summary>
    /// Has no case of its own in SignOf, so it gets the fallback icon, Tune.
    /// </summary>
    public const string MOD_SETTINGS_LIST = "ModWidget_SettingsList";
    public const string WORD_INPUT_LIST = "ModWidget_WordInputList";
    public const string ASSET_PRESET_LIST = "ModWidget_AssetPresetList";

    /// <summary>The icon of a tab with this picker.</summary>
    public static MaterialIconKind SignOf(string key) =>
        key switch
        {
            ASSET_LIST or ASSET_LIST_EXCLUSIVE => MaterialIconKind.Flower,
            COLOR_LIST or COLOR_LIST_EXCLUSIVE or COLOR_PALETTE_LIST => MaterialIconKind.Palette,
            GRADIENT_LIST or MOD_BACKGROUND_LIST or MOD_MIXEDBACKGROUND_LIST => MaterialIconKind.Image,
            MOD_IMAGE_LIST => MaterialIconKind.ImageFilterCenterFocus,
            MOD_IMAGE_COLLECTION_LIST or ASSET_COLLECTION_LIST => MaterialIconKind.Cards,
            WORD_INPUT_LIST => MaterialIconKind.FormatLetterCase,
            ASSET_PRESET_LIST => MaterialIconKind.AutoFix,
            _ => MaterialIconKind.Tune,
        };
}
