namespace Velmora;

/// <summary>Taking back what was done to the level, one touch after another.</summary>
public abstract partial class GameLabPanel<T>
{
    private const int MostSteps = 50;

    // The level after each touch that changed it; the last one is as it stands.
    private readonly List<string> _steps = [];

    /// <summary>After the level has been written down.</summary>
    private void NoteStep()
    {
        if (_steps.Count == 0 || _steps[^1] != Level)
            _steps.Add(Level);
        if (_steps.Count > MostSteps)
            _steps.RemoveAt(0);
        Controls.UndoButton.Node.On = _steps.Count > 1;
    }

    /// <summary>Builds the level up again as it was before the last change.</summary>
    private void Undo()
    {
        if (!_setupComplete || _gameLabDetails is not { } game)
            return;
        // Also what was done a moment ago.
        UpdateConfig(false);
        NoteStep();
        if (_steps.Count < 2)
            return;
        _steps.RemoveAt(_steps.Count - 1);
        game.UpdateConfig(MinigameDetails.DeserializeConfigJson<T>(_steps[^1]));
        BeginSetup(undoes: true);
    }
}
