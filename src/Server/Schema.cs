using System.Reflection;

namespace Velmora.Server;

/// <summary>
/// The tables of a feature, beside the class that uses them, or a later change to them. A step is applied once to each database, so never change a
/// released one nor its name: add another.
/// </summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false, AllowMultiple = true)]
internal sealed class DatabaseStepAttribute(string name, string sql) : Attribute
{
    public string Name => name;

    public string Sql => sql;

    /// <summary>
    /// Names of the steps whose tables this one changes or reads, separated by ", ". They are applied first. REFERENCES needs no order.
    /// </summary>
    public string? After { get; set; }
}

internal static class Schema
{
    public static DatabaseStepAttribute[] StepsOf(params IEnumerable<Assembly> assemblies) =>
        [.. assemblies.SelectMany(assembly => assembly.GetTypes()).SelectMany(type => type.GetCustomAttributes<DatabaseStepAttribute>())];

    /// <summary>Applies the steps that the database does not have yet: all of them, or none when one fails.</summary>
    public static void Update(Database database, IReadOnlyCollection<DatabaseStepAttribute> steps) =>
        database.Atomically(() =>
        {
            if (!Has(database, "applied_step"))
            {
                database.Execute("CREATE TABLE applied_step (name TEXT PRIMARY KEY) WITHOUT ROWID");
                if (Has(database, "player"))
                    OldDatabases.Update(database);
            }
            var byName = steps.ToDictionary(step => step.Name);
            var done = database.All("SELECT name FROM applied_step", r => r.GetString(0)).ToHashSet();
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
                database.Execute("INSERT INTO applied_step VALUES (?1)", step.Name);
            }
        });

    public static bool Has(Database database, string table) =>
        database.Number("SELECT count(*) FROM sqlite_schema WHERE type = 'table' AND name = ?1", table) > 0;
}
