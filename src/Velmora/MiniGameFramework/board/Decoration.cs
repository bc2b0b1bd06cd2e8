namespace Velmora;

/// <summary>
/// Marks a node that is only decoration. It and its children may differ between the two players of a duel. Everything else must
/// be the same.
/// </summary>
public sealed class Decoration : Component;
