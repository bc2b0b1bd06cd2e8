namespace Velmora;

/// <summary>A game whose preview in the options plays by itself from question to question.</summary>
public interface IPlaysOn
{
    /// <summary>Gives the correct answer if the game waits for one.</summary>
    void PlayOn();
}
