namespace Velmora;

/// <summary>
/// Marks the two main parts of a board, one below the other. The preview in the options is wider than it is high and shows them side by
/// side; whatever lies above the lower part goes with the upper one.
/// </summary>
public sealed class PreviewSide : Component;
