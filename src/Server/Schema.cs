using System.Reflection;

namespace Velmora.Server;

/// <summary>
/// A table of the database or a change to one, beside the class that uses it. It is applied once. Never change a released step nor its name:
/// add another.
/// </summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false, AllowMultiple = true)]
internal sealed class DatabaseStepAttribute(string name, string sql) : Attribute
{
    public string Name => name;

    public string Sql => sql;

    /// <summary>
    /// The steps whose tables this one changes or reads, with commas between. A reference to a table needs no order.
    /// </summary>
    public string? After { get; set; }
}

internal static class Schema
{
    // The steps of the oldest databases, which have only a version of 1, 2 or 3.
    private static readonly string[][] Counted =
    [
        ["player", "session", "player game", "round count", "score"],
        ["solo round", "division"],
        ["counted round"],
    ];

    public static DatabaseStepAttribute[] StepsOf(params IEnumerable<Assembly> assemblies) =>
        [.. assemblies.SelectMany(assembly => assembly.GetTypes()).SelectMany(type => type.GetCustomAttributes<DatabaseStepAttribute>())];

    public static void Update(Database database, IReadOnlyCollection<DatabaseStepAttribute> steps) =>
        database.Atomically(() =>
        {
            if (database.Number("SELECT count(*) FROM sqlite_schema WHERE name = 'database_step'") == 0)
            {
                database.Execute("CREATE TABLE database_step (name TEXT PRIMARY KEY) WITHOUT ROWID");
                foreach (var name in Counted.Take((int)database.Number("PRAGMA user_version")).SelectMany(names => names))
                    Remember(name);
            }
            var byName = steps.ToDictionary(step => step.Name);
            var done = database.All("SELECT name FROM database_step", r => r.GetString(0)).ToHashSet();
            foreach (var step in steps)
                Apply(step);
            return true;

            void Apply(DatabaseStepAttribute step)
            {
                if (!done.Add(step.Name))
                    return;
                foreach (var earlier in step.After?.Split(", ") ?? [])
                    Apply(byName[earlier]);
                database.Execute(step.Sql);
                Remember(step.Name);
            }

            void Remember(string name) => database.Execute("INSERT INTO database_step VALUES (?1)", name);
        });
}
