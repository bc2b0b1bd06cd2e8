namespace Velmora;

/// <summary>
/// The decorations that the player tries on, one at each position. Keys missing in the catalogue are kept. Nothing counts as worn until
/// the server has saved it.
/// </summary>
public sealed class Fitting
{
    private readonly DecorationsManager _catalogue;
    private Wardrobe _saved;

    public Fitting(DecorationsManager catalogue, Wardrobe? worn)
    {
        _catalogue = catalogue;
        _saved = Copy(worn ?? new());
        Wardrobe = Copy(_saved);
    }

    public Wardrobe Wardrobe { get; }

    private static Wardrobe Copy(Wardrobe wardrobe) => new() { bg = wardrobe.bg, ornaments = [.. wardrobe.ornaments ?? []] };

    private static IEnumerable<string> Keys(Wardrobe wardrobe) =>
        string.IsNullOrEmpty(wardrobe.bg) ? wardrobe.ornaments! : wardrobe.ornaments!.Append(wardrobe.bg);

    private IEnumerable<DecorationsManager.Decoration> Known =>
        Keys(Wardrobe).Select(_catalogue.GetDecoration).OfType<DecorationsManager.Decoration>();

    public bool Edited => !Keys(_saved).ToHashSet().SetEquals(Keys(Wardrobe));

    /// <summary>Decorations that are tried on but not owned.</summary>
    public List<DecorationsManager.Decoration> Cart => [.. Known.Where(item => !item.IsUnlocked)];

    /// <summary>Puts on a decoration and removes the one at the same position.</summary>
    public void Add(DecorationsManager.Decoration item)
    {
        if (Wardrobe.HasDecoration(item.key))
            return;
        foreach (var other in Known.Where(other => other.mainLocation == item.mainLocation).ToList())
            Remove(other);
        if (item.category == DecorationCategory.background)
            Wardrobe.bg = item.key;
        else
            Wardrobe.ornaments!.Add(item.key);
    }

    public void Remove(DecorationsManager.Decoration item)
    {
        if (Wardrobe.bg == item.key)
            Wardrobe.bg = null;
        else
            Wardrobe.ornaments!.Remove(item.key);
    }

    /// <summary>A copy for the server, so that later changes do not affect it.</summary>
    public Wardrobe ToSave() => Copy(Wardrobe);

    /// <summary>Called after the server has saved this wardrobe.</summary>
    public void Saved(Wardrobe wardrobe) => _saved = Copy(wardrobe);

    /// <summary>Resets to the wardrobe that the server has saved.</summary>
    public void Restore() => (Wardrobe.bg, Wardrobe.ornaments) = (_saved.bg, [.. _saved.ornaments!]);
}
