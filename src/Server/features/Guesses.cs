namespace Velmora.Server;

/// <summary>How often somebody may be wrong about a password.</summary>
internal sealed class Guesses(TimeProvider clock)
{
    // A password takes a tenth of a second to check, so guessing costs everybody. Whoever knows theirs never meets a limit, also
    // while somebody elsewhere guesses at the same account.
    private readonly Attempts _lately = new(10, TimeSpan.FromMinutes(15), clock);

    // Or somebody patient would try tens of thousands of words. Whoever has really forgotten has a password mailed.
    private readonly Attempts _inMonth = new(30, TimeSpan.FromDays(30), clock);

    /// <returns>Why not; none when it is counted.</returns>
    public string? Take(string guess) =>
        !_lately.Take(guess) ? "There were too many attempts. Please try again in a quarter of an hour."
        : !_inMonth.Take(guess) ? "There were very many attempts. Please ask for a new password."
        : null;

    public void WasRight(string guess)
    {
        _lately.GiveBack(guess);
        // With those before it: whoever mistypes now and then never uses them up.
        _inMonth.GiveBack(guess, 5);
    }

    /// <summary>Others have used them up.</summary>
    public void BeginAnew(string guess) => _inMonth.GiveBack(guess, int.MaxValue);
}
