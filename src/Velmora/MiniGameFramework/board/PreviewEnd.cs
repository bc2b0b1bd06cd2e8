namespace Velmora;

/// <summary>
/// Marks the lowest part of a board that must be fully visible in the preview of the options. The preview leaves out everything
/// below.
/// </summary>
public sealed class PreviewEnd : Component
{
    /// <summary>The content works with any height. In the preview it gets the remaining height, so that no row is cut off.</summary>
    public bool Shrinks { get; set; }

    /// <summary>The preview also leaves out everything above this part.</summary>
    public bool Begins { get; set; }
}
