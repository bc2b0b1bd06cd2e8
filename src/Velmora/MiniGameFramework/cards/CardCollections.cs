using System.Globalization;
using SkiaSharp;

namespace Velmora;

/// <summary>A set of card faces, numbered from 0 to <see cref="size"/> - 1.</summary>
public interface ICardCollection
{
    MG_card.CardType CardType { get; }
    int size { get; }
}

public interface IImageCardCollection : ICardCollection
{
    /// <summary>The picture of a card. An index beyond the end returns the last one.</summary>
    Sprite? GetSprite(int index);
}

/// <summary>A built-in collection. Saved games store only its name.</summary>
public abstract class CardCollection(string name) : IModCardCollection, ICardCollection
{
    public string displayName => name;
    public string id => name;
    public string[]? fileNames => null;
    public bool isCustom => false;
    public abstract MG_card.CardType CardType { get; }
    public abstract int size { get; }
}

/// <summary>A collection of built-in pictures.</summary>
public class ImageCardCollection(string displayName, IReadOnlyList<string> cardTextures) : CardCollection(displayName), IImageCardCollection
{
    public override MG_card.CardType CardType => MG_card.CardType.IMAGE;
    public override int size => cardTextures.Count;

    public virtual Sprite? GetSprite(int index) => size == 0 ? null : Sprites.Get(cardTextures[Math.Min(index, size - 1)]);
}

/// <summary>A collection of configurable assets. Each card shows an asset instead of a picture.</summary>
public sealed class ConfigurableAssetCardCollection(
    string displayName,
    ConfigurableAssetCollectionInfo collectionInfo,
    ConfigurableMinigameAssetManager assetManager
) : ImageCardCollection(displayName, [])
{
    public ConfigurableAssetCollectionInfo CollectionInfo => collectionInfo;
    public IReadOnlyList<ConfigurableMinigameAssetInfo> AssetList { get; } = [.. assetManager.Infos(collectionInfo)];
    public override int size => AssetList.Count;

    /// <summary>Creates a new asset that fills the parent. The caller owns it.</summary>
    public Task<ConfigurableMinigameAsset?> GetAsset(int index, Node parent) =>
        assetManager.Create(AssetList[Math.Min(index, size - 1)], parent).StretchToFillParent().Submit();

    public override Sprite GetSprite(int index) => throw new NotSupportedException("This collection contains assets and no sprites");
}

/// <summary>
/// A collection of a player's own pictures. They stay in memory until <see cref="CardCollectionManager.ReleaseCollection"/>.
/// </summary>
/// <param name="pictures">Some may still be loading. A result of null means that the picture cannot be loaded.</param>
public sealed class CustomImageCardCollection(IReadOnlyList<Task<SKImage?>> pictures) : IImageCardCollection
{
    private readonly Sprite?[] _shown = new Sprite?[pictures.Count];

    internal IReadOnlyList<Task<SKImage?>> Pictures => pictures;
    public MG_card.CardType CardType => MG_card.CardType.IMAGE;
    public int size => pictures.Count;

    /// <summary>
    /// The picture of a card, or a fruit if it is not loaded yet. The opponent may have the picture, and both players must get
    /// the same cards. A card keeps the face that it showed first, so that the player recognises it.
    /// </summary>
    public Sprite? GetSprite(int index)
    {
        if (size == 0)
            return null;
        index = Math.Min(index, size - 1);
        return _shown[index] ??= pictures[index] is { IsCompletedSuccessfully: true, Result: { } picture }
            ? Sprite.Of(picture)
            : Sprites.Get(Fruits.StandInPicture(index));
    }
}

public readonly record struct LabelCardDetails(Rgba fontColor, Rgba cardColor, string text = "");

public abstract class TextCardCollection(string displayName) : CardCollection(displayName)
{
    private static readonly Rgba Turquoise = new(51 / 255f, 204 / 255f, 204 / 255f),
        Violet = new(88 / 255f, 72 / 255f, 178 / 255f),
        Cream = new(1, 235 / 255f, 172 / 255f);

    internal static readonly LabelCardDetails[] TextColorPairs =
    [
        new(Turquoise, Violet),
        new(Violet, Cream),
        new(Cream, Turquoise),
        new(Turquoise, Cream),
        new(Cream, Violet),
        new(Violet, Turquoise),
    ];

    public override MG_card.CardType CardType => MG_card.CardType.LABEL;

    public virtual LabelCardDetails GetDetails(int index) => TextColorPairs[index % TextColorPairs.Length];
}

/// <summary>The numbers from 0 to 99.</summary>
public sealed class NumbersCardCollection() : TextCardCollection("Numbers")
{
    public override int size => 100;

    public override LabelCardDetails GetDetails(int index) =>
        base.GetDetails(index) with
        {
            text = index.ToString("N0", CultureInfo.InvariantCulture),
        };
}

/// <summary>A to Z, then a to z without l, because it looks like a capital I.</summary>
public sealed class AlphabetCardCollection() : TextCardCollection("Letters")
{
    public override int size => 51;

    public override LabelCardDetails GetDetails(int index)
    {
        var letter = index < 26 ? 'A' + index : 'a' + index - 26;
        if (letter >= 'l')
            letter++;
        return base.GetDetails(index) with { text = ((char)letter).ToString() };
    }
}
