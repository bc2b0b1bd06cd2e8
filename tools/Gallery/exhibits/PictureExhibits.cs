/*
 * Fills a player's library with sample uploads and opens the popups that work with them. The
 * exhibits start with Open, which sets up the stage, registers the pictures through AddUploads and
 * shows a root panel, and then open and set up one popup. Where a popup has to load pictures
 * first, Read lets the app run for a while. AddUploads is also called from PickerExhibits, which
 * needs the uploads without these screens.
 */
using Engine;
using SkiaSharp;

namespace Velmora.Gallery;

/// <summary>The player's own pictures, and the screens that use them.</summary>
internal static class PictureExhibits
{
    /// <summary>
    /// Keeps the part of each key after the last slash, so "a/b/cat" gives "cat". A key with no
    /// slash is kept whole, because LastIndexOf returns -1 and the range then starts at 0.
    /// </summary>
    private static readonly string[] Names = [.. App.Content.Under("MG_Image").Select(key => key[(key.LastIndexOf('/') + 1)..])];

    [Exhibit("library/new-collection", After = 2, Of = typeof(EditImageCollectionPopup))]
    private static void NewCollection(Node page)
    {
        var popup = Open().OpenPopup<EditImageCollectionPopup>();
        popup.Setup(8, null);
        // The list has to have its pictures before SelectItem can pick them by name, so the wait
        // comes between Setup and the selection.
        Read();
        var list = popup.Node.FindChild<CustomImageList_AssetLibrary>()!;
        foreach (var name in Names.Take(6))
            list.SelectItem(name);
    }

    [Exhibit("library/collection", After = 2)]
    private static void Collection(Node page)
    {
        Open()
            .OpenPopup<EditImageCollectionPopup>()
            .Setup(
                2,
                new()
                {
                    id = "own",
                    displayName = "N/A",
                    fileNames = Names[..5],
                }
            );
        Read();
    }

    [Exhibit("library/preview", After = 2, Of = typeof(ViewImageCollectionPopup))]
    private static void Preview(Node page) =>
        Open().OpenPopup<ViewImageCollectionPopup>().Setup(new ConfigurableAssetCollectionInfo { assetKey = Fruits.Collection });

    [Exhibit("library/preview-on-sale", After = 2)]
    private static void OnSale(Node page)
    {
        var popup = Open().OpenPopup<ViewImageCollectionPopup>();
        popup.Setup(new ConfigurableAssetCollectionInfo { assetKey = Fruits.Collection });
        // The checkout widget takes a list item for the collection, so one is created by hand and
        // given the same key as the popup.
        var copy = ScreenStage.Scope.Get<AssetCollectionListItem.Factory>().Create(null);
        copy.SetData(Fruits.Collection);
        popup.SetupCheckoutWidget(Fruits.Collection, "reflex", copy);
    }

    [Exhibit("library/preview-cards", After = 2)]
    private static void PreviewCards(Node page)
    {
        var popup = Open().OpenPopup<ViewImageCollectionPopup>();
        popup.Setup(ScreenStage.Scope.Get<CardCollectionManager>().GetAllCollections<ImageCardCollection>(0)[0]);
    }

    [Exhibit("library/hero", After = 2, Of = typeof(GameLabCustomHeroPopup))]
    private static void Hero(Node page)
    {
        var popup = Open().OpenPopup<GameLabCustomHeroPopup>();
        popup.Setup(null, PictureShapes.Presets, _ => { });
        // A picture is selected first, then the host is stepped, and after that the second preset
        // is chosen. FindChild is used without a null check, so both lists must exist by the time
        // they are looked up.
        popup.Node.FindChild<CustomImageList_AssetLibrary>()!.SelectItem(Names[4]);
        App.Host.Step(60);
        popup.Node.FindChild<AssetPresetList>()!.SelectItem(PictureShapes.Presets[1]);
    }

    [Exhibit("library/remove", After = 2, Of = typeof(DeleteUploadedImagePopup))]
    private static void Remove(Node page)
    {
        var screens = Open();
        var editor = screens.OpenPopup<EditImageCollectionPopup>(animate: false);
        editor.Setup(0, null);
        // The delete popup needs a real item from the editor. The editor opens without animation
        // and the host is stepped, so that its list has created items by the time FindChild looks
        // for one.
        App.Host.Step(2);
        screens.OpenPopup<DeleteUploadedImagePopup>().Init(editor.Node.FindChild<CustomImageListItem>()!);
        Read();
    }

    [Exhibit("library/upload", After = 2, Of = typeof(UploadModImagePopup))]
    private static void Upload(Node page)
    {
        var file = Path.Combine(Path.GetTempPath(), "velmora-gallery", "picture.png");
        // WriteAllBytes does not create folders, so the folder is made first. CreateDirectory
        // accepts one that already exists, and the file is overwritten on each run.
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllBytes(file, Picture(Names[0]));
        Open().OpenPopup<UploadModImagePopup>().LoadImage(file, circleMode: false);
        Read();
    }

    /// <summary>A player with many uploaded pictures.</summary>
    private static DisplayManager Open()
    {
        var screens = DiscoveryExhibits.Stage(12);
        // Uploads are registered before the panel and any popup open, so that these find the
        // pictures in the library.
        AddUploads();
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        return screens;
    }

    /// <returns>File names of the pictures.</returns>
    internal static string[] AddUploads()
    {
        var (textures, library) = (ScreenStage.Scope.Get<TextureManager>(), ScreenStage.Scope.Get<PlayerAssetLibraryManager>());
        foreach (var name in Names)
        {
            // Add the picture to the cache, as after an upload.
            var file = Picture(name);
            // The cache key is the base address plus the name. It has to match
            // playerImageAssetURL, set below, followed by the asset's fileName; otherwise the
            // picture would not be found under its address.
            textures.AddUploadedImage("http://pictures.invalid/upload/" + name, SKImage.FromEncodedData(file), file);
            library.allAssets.Add(new PlayerImageAsset { id = name, fileName = name });
        }
        textures.playerImageAssetURL = "http://pictures.invalid/upload/";
        // This is the shared array itself, not a copy, so callers must not write to it.
        return Names;
    }

    // Wait in real time while the app reads the pictures.
    private static void Read() => App.Host.StepWhileWaiting(() => false, 1.5);

    /// <summary>
    /// Renders the sprite at 512 by 512 and encodes it as PNG. First throws if no key ends with the
    /// name. ToArray copies the bytes, so the result outlives the disposed image data.
    /// </summary>
    private static byte[] Picture(string name)
    {
        using var image = Sprites
            .Get(App.Content.Under("MG_Image").First(key => key.EndsWith(name, StringComparison.Ordinal)))!
            .ToImage(512, 512);
        using var data = image.Encode(SKEncodedImageFormat.Png, 100);
        return data.ToArray();
    }
}
