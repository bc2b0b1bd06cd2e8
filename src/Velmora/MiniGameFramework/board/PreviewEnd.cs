namespace Velmora;

/// <summary>Marks the last part of a board that the preview in the options shows whole. What comes below it is left out.</summary>
public sealed class PreviewEnd : Component;
