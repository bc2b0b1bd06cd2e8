namespace Velmora;

/// <summary>One page of a list from the server, and whether more pages follow.</summary>
public sealed record Page<T>(IReadOnlyList<T> Entries, bool More = false);
