namespace Velmora;

/// <summary>A game that shows some of its options late in a round. Its preview in the options has them in sight from the beginning.</summary>
public interface IPreviewed
{
    /// <summary>Set before the round begins.</summary>
    bool IsPreview { set; }
}
