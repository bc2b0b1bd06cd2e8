namespace Velmora;

/// <summary>The mode of a round. The values are stored and sent, so do not change them.</summary>
public enum MiniGameModes
{
    Tutorial = 0,
    Solo = 1,
    Quest = 2,
    PVP = 3,
    Tournament = 4,
    Challenge = 5,
    Workout = 6,
    PassAndPlay = 7,
    TryMe = 8,
    None = 9,
    Preview = 10,
    Practice = 11,
    GameRound = 12,
}
