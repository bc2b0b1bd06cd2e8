namespace Velmora.Server;

/// <summary>A game in the lists of games that players have made.</summary>
internal sealed record MadeGame(string Key, string Creator)
{
    private const int MaxInFront = 3;

    /// <summary>Puts the first three games of each maker in front, so that one maker does not fill the page.</summary>
    public static IEnumerable<string> Mix(IEnumerable<MadeGame> games)
    {
        var made = new Dictionary<string, int>();
        var isInFront = games.ToLookup(game => (made[game.Creator] = made.GetValueOrDefault(game.Creator) + 1) <= MaxInFront);
        return isInFront[true].Concat(isInFront[false]).Select(game => game.Key);
    }
}
