/*
 * Maps each sound id to the key of its clip, which FrameworkSoundManager loads by and plays.
 */
namespace Velmora;

/// <summary>Keys of the sounds that all minigames use.</summary>
public sealed class GameAudioConfig
{
    /// <summary>
    /// The indexer reads these fields at each lookup, so a changed key counts from the next one.
    /// </summary>
    public string tutorialSound = "tutorial";
    public string readySound = "ready";
    public string startTurnSound = "startTurn";
    public string completedTurnSound = "completedTurn";
    public string correctSound = "correct";
    public string mistakeSound = "mistake";
    public string winSFX = "win";
    public string defeatSound = "defeat";
    public string bubbleSound = "bubble";
    public string shfffSound = "shfff";
    public string menuButtonSound = "menuButton";

    /// <summary>
    /// An id without a case, such as NONE, gives null. FrameworkSoundManager takes that as the
    /// order to stop the sounds that play once, so a new id needs its own case here to be heard.
    /// </summary>
    public string? this[MiniGameSoundId id] =>
        id switch
        {
            MiniGameSoundId.Tutorial => tutorialSound,
            MiniGameSoundId.Ready => readySound,
            MiniGameSoundId.StartTurn => startTurnSound,
            MiniGameSoundId.CompleteTurn => completedTurnSound,
            MiniGameSoundId.CorrectAnswer => correctSound,
            MiniGameSoundId.WrongAnswer => mistakeSound,
            MiniGameSoundId.Win => winSFX,
            MiniGameSoundId.Defeat => defeatSound,
            MiniGameSoundId.Bubble => bubbleSound,
            MiniGameSoundId.Shfff => shfffSound,
            MiniGameSoundId.Menu => menuButtonSound,
            _ => null,
        };
}
