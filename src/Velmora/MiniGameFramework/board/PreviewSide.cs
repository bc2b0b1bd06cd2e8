namespace Velmora;

/// <summary>
/// Marks the two main parts of a board, one above the other. The preview in the options shows them side by side, because it is
/// wider than high. Everything above the lower part moves with the upper one.
/// </summary>
public sealed class PreviewSide : Component;
