namespace Velmora;

/// <summary>How far a minigame, or the app itself, is released.</summary>
public enum MiniGameReleaseStatus { Inactive, Internal, External, Released }
