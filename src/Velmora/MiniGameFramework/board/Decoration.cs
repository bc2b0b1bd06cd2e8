namespace Velmora;

/// <summary>
/// Marks a part of a board that only adorns it: it and all below may look different on the two devices of a duel.
/// Everything else has to be the same.
/// </summary>
public sealed class Decoration : Component;
