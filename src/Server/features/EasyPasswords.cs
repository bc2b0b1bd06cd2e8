namespace Velmora.Server;

/// <summary>Which passwords somebody patient finds: he tries common words, short numbers and what he knows of the player one after the other.</summary>
internal static class EasyPasswords
{
    private const int LeastTyped = 5,
        LeastGuesses = 20_000,
        Long = 30;

    // It knows tens of thousands of words, which take a while to read.
    private static readonly Zxcvbn.Zxcvbn Words = new();

    /// <summary>What it doesn't know: our own name, and what is usual in other languages and on their keyboards.</summary>
    private static readonly string[] UsualHere =
    [
        .. "velmora game пароль йцукен привет любовь qwertz azerty schatz ichliebedich passwort hallo doudou loulou chouchou jetaime".Split(),
        .. "motdepasse contraseña contrasena hola teamo tequiero senha haslo kocham heslo geheim welkom sayang woaini aşkım sifre".Split(),
        .. "prinzessin einhorn sommer sternchen schnecke mausi katze pferd schokolade sonnenschein fussball bayern schalke borussia".Split(),
        .. "princesse licorne soleil bisous papillon chocolat etoile marseille princesa estrella mariposa corazon unicornio gatito".Split(),
        .. "principessa stellina amoremio cucciolo juventus napoli estrela flamengo benfica schatje prinses eenhoorn ajax".Split(),
        .. "kotek misiek myszka kochanie sloneczko polska galatasaray fenerbahce besiktas солнышко принцесса котенок наташа спартак".Split(),
    ];

    /// <param name="known">What somebody who knows the player tries first: names and addresses.</param>
    public static bool Has(string password, IEnumerable<string?> known)
    {
        // The game fills up what is short with zeros.
        var typed = password.TrimEnd('0');
        var words = known
            .OfType<string>()
            .SelectMany(text => text.Split([.. text.Where(sign => !char.IsLetter(sign))]).Prepend(text.Split('@')[0]).Prepend(text))
            .Where(word => word.Length > 0);
        // The longer one is, the longer it takes.
        return typed.Length < LeastTyped
            || typed.Length < Long && Math.Pow(2, (double)Words.EvaluatePassword(typed, words.Concat(UsualHere)).Entropy) < LeastGuesses;
    }
}
