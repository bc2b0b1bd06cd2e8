namespace Velmora.Server;

/// <summary>
/// Updates databases of 2026 to the tables that the first steps of today's features create. A player's own saves may be years old, so this stays.
/// </summary>
internal static class OldDatabases
{
    /// <summary>Names of the changes of versions 1, 2 and 3. The oldest databases store only their version, and not the names of their changes.</summary>
    private static readonly string[][] OfVersion =
    [
        ["player", "session", "player game", "round count", "score"],
        ["solo round", "division"],
        ["counted round"],
    ];

    /// <summary>All changes of the file "old-databases.sql", the oldest first.</summary>
    public static IEnumerable<(string Name, string Sql)> Changes
    {
        get
        {
            using var file = new StreamReader(typeof(OldDatabases).Assembly.GetManifestResourceStream("old-databases.sql")!);
            foreach (var change in file.ReadToEnd().Split("\n---- ").Skip(1))
            {
                var sql = change.IndexOf('\n');
                yield return (change[..sql].TrimEnd(), change[sql..]);
            }
        }
    }

    public static void Update(Database database)
    {
        var done = Schema.Has(database, "database_step")
            ? database.All("SELECT name FROM database_step", r => r.GetString(0))
            : [.. OfVersion.Take((int)database.Number("PRAGMA user_version")).SelectMany(names => names)];
        foreach (var (name, sql) in Changes)
        {
            if (!done.Contains(name))
                database.Execute(sql);
        }
    }
}
