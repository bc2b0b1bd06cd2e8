namespace Velmora;

/// <summary>
/// What the player tries on: one thing at each place. Keys that the catalogue has lost stay as they were, and nothing is worn
/// before the server has it.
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

    /// <summary>What is tried on and not the player's.</summary>
    public List<DecorationsManager.Decoration> Cart => [.. Known.Where(item => !item.IsUnlocked)];

    /// <summary>Whatever sat at its place makes room.</summary>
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

    /// <summary>For the server; later changes do not touch it.</summary>
    public Wardrobe ToSave() => Copy(Wardrobe);

    /// <summary>The server has this now.</summary>
    public void Saved(Wardrobe wardrobe) => _saved = Copy(wardrobe);

    /// <summary>Back to what the server has.</summary>
    public void Restore() => (Wardrobe.bg, Wardrobe.ornaments) = (_saved.bg, [.. _saved.ornaments!]);
}
