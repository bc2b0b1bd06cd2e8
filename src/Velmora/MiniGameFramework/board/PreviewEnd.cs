namespace Velmora;

/// <summary>Marks the last part of a board that the preview in the options shows whole. What comes below it is left out.</summary>
public sealed class PreviewEnd : Component
{
    /// <summary>Its content takes any height: in the preview it gets what is left there, so that no row is cut.</summary>
    public bool Shrinks { get; set; }

    /// <summary>Also what lies above this part is left out.</summary>
    public bool Begins { get; set; }
}
