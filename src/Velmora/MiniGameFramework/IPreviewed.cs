namespace Velmora;

/// <summary>
/// A game whose preview in the options looks different from its round: one that shows some of its options late has them in sight from
/// the beginning.
/// </summary>
public interface IPreviewed
{
    /// <summary>Set before the round begins.</summary>
    bool IsPreview { set; }
}
