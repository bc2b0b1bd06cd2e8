namespace Velmora;

/// <summary>
/// A game that looks different in the preview of the options. For example, things that appear late in a round are visible from
/// the start.
/// </summary>
public interface IPreviewed
{
    /// <summary>Set this before the round starts.</summary>
    bool IsPreview { set; }
}
