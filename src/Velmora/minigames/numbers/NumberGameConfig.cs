namespace Velmora;

/// <summary>Configuration of the question games with numbers.</summary>
public class NumberGameConfig : LegacyGameConfig
{
    /// <summary>The board's ground.</summary>
    public Gradient gradient { get; set; } = GameBoard.Numbers;

    public override void Clamp()
    {
        questions = Math.Max(questions, 1);
        base.Clamp();
    }
}
