namespace Velmora;

/// <summary>A game that is known by how it moves: its preview in the options goes on from question to question.</summary>
public interface IPlaysOn
{
    /// <summary>Gives the right answer, if one is awaited.</summary>
    void PlayOn();
}
