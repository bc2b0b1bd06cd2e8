using Material.Icons;

namespace Velmora;

/// <summary>Configuration of an asset that shows an uploaded picture.</summary>
public class PlayerImageConfig : MinigameAssetConfig
{
    private const int LongestFileId = 100;

    /// <summary>
    /// File name of the picture. Longer names are invalid, and hundreds of them would make another player's level too large to
    /// save.
    /// </summary>
    public string? fileId
    {
        get;
        set => field = value is { Length: > LongestFileId } ? null : value;
    }
}

/// <summary>Shows a picture that a player has uploaded.</summary>
public class PlayerImageMinigameAsset<T> : ConfigurableMinigameAsset<T>
    where T : PlayerImageConfig, new()
{
    private string? _processedFileId;
    private ModImageSize _processedImageSize;

    internal ModPicture Picture { get; set; } = null!;

    /// <summary>Shown while there is no picture. May be null.</summary>
    internal Node? EmptyGroup { private get; set; }

    /// <summary>There is no picture, or it could not be loaded.</summary>
    public bool IsEmpty => Picture.IsEmpty;

    public override async Task ProcessConfig()
    {
        if (config!.fileId == _processedFileId && Picture.Wanted == _processedImageSize)
            return;
        (_processedFileId, _processedImageSize) = (config.fileId, Picture.Wanted);
        if (EmptyGroup != null)
            EmptyGroup.On = true;
        // Do not wait too long. A level may contain hundreds of pictures, and on a slow connection they can still appear during
        // the round.
        await await Task.WhenAny(Show(_processedFileId), Task.Delay(Picture.Patience, App.Timers));
    }

    private async Task Show(string? fileId)
    {
        await Picture.Show(string.IsNullOrEmpty(fileId) ? null : new ModImage { fileName = fileId, isCustom = true });
        if (EmptyGroup != null)
            EmptyGroup.On = IsEmpty;
    }

    public override SegregatedAssetManifest GenerateAssetManifest()
    {
        var manifest = base.GenerateAssetManifest();
        if (!string.IsNullOrEmpty(_processedFileId))
            manifest.imageURLs.Add(_processedFileId);
        return manifest;
    }
}

/// <summary>A preset with a frame for a player's picture.</summary>
public sealed class PlayerImageMinigameAssetPreset : ConfigurableMinigameAssetPreset<PlayerImageConfig>
{
    /// <summary>Creates the asset info for this picture in the frame.</summary>
    public ConfigurableMinigameAssetInfo With(string fileName)
    {
        var picture = ConfigurableMinigameAssetManager.DeserializeConfigJson<PlayerImageConfig>(Info.configJson) ?? new();
        picture.fileId = fileName;
        return new() { key = Info.key, configJson = ConfigurableMinigameAssetManager.GetConfigJson(picture) };
    }
}

public sealed class PlayerImageMinigameAsset : PlayerImageMinigameAsset<PlayerImageConfig>
{
    /// <summary>Fills its parent. For backgrounds.</summary>
    public const string Rectangle = "RectanglePlayerImageAsset";

    /// <summary>Shows the picture on a card. For items of a player's own collection.</summary>
    public const string Card = "CardPlayerImageAsset";

    [Template(Rectangle)]
    private static Node BuildRectangle()
    {
        var node = PictureAsset.Square(out PlayerImageMinigameAsset asset);
        asset.Picture = ModPicture.On(node.Fill("Picture"));
        asset.DetectSpriteRenderers();
        return node;
    }

    [Template(Card)]
    private static Node BuildCard()
    {
        var node = PictureAsset.Square(out PlayerImageMinigameAsset asset);
        var frame = ItemCard.Under(node).Frame();
        asset.Picture = ModPicture.On(frame);
        var sign = frame.Fill("Empty").Add<Glyph>();
        (sign.Kind, sign.Color, sign.Hits) = (MaterialIconKind.ImageOutline, Look.Mist, false);
        asset.EmptyGroup = sign.Node;
        asset.DetectSpriteRenderers();
        return node;
    }
}
