namespace Velmora;

/// <summary>A part of a long answer, and whether more of it follows.</summary>
public sealed record Page<T>(IReadOnlyList<T> Entries, bool More = false);
