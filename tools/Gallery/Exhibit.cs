using System.Reflection;
using Engine;

namespace Velmora.Gallery;

/// <summary>
/// Marks a static method that fills a page with something to look at: <c>[Exhibit("kit/buttons")] static void Buttons(Node
/// page)</c>.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ExhibitAttribute(string name) : Attribute
{
    public string Name => name;

    /// <summary>Seconds that pass before the picture is taken, for things that move in.</summary>
    public double After { get; set; } = 1;

    /// <summary>The screen that is shown here with something in it; it is not shown empty as well.</summary>
    public Type? Of { get; set; }
}

/// <summary>Everything the gallery can show, by name.</summary>
public static class Exhibits
{
    public sealed record Entry(string Name, double After, Action<Node> Build);

    public static readonly SortedDictionary<string, Entry> All = Find();

    /// <summary>Somebody looks on from the first moment: what a game shows before it can be played is shown as well.</summary>
    internal static bool Live { get; set; }

    private static SortedDictionary<string, Entry> Find()
    {
        var found = new SortedDictionary<string, Entry>(StringComparer.Ordinal);
        var shown = new HashSet<Type>();
        foreach (var type in typeof(Exhibits).Assembly.GetTypes())
        {
            foreach (var method in type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
            {
                if (method.GetCustomAttribute<ExhibitAttribute>() is { } mark)
                {
                    if (method.GetParameters() is not [{ ParameterType.Name: nameof(Node) }])
                    {
                        throw new InvalidOperationException(
                            $"{type.Name}.{method.Name} is an exhibit and needs one parameter, 'Node page'"
                        );
                    }

                    if (!found.TryAdd(mark.Name, new(mark.Name, mark.After, method.CreateDelegate<Action<Node>>())))
                        throw new InvalidOperationException($"{type.Name}.{method.Name}: another exhibit is called '{mark.Name}' too");
                    if (mark.Of != null)
                        shown.Add(mark.Of);
                }
            }
        }
        // Every minigame shows itself, and so does every level that was built for one.
        foreach (var key in new MinigameAssetList().Keys)
            found.TryAdd("games/" + key, new("games/" + key, 2.5, page => GameExhibits.Play(page, key)));
        foreach (var level in VersionedMiniGameList.Shipped.miniGameList.Where(level => level.assetId != level.key))
        {
            found.TryAdd(
                "games/" + level.key,
                new("games/" + level.key, 3, page => GameExhibits.ShowLevel(page, level.assetId!, level.key))
            );
        }
        // So do its options.
        foreach (var game in new MinigameAssetList().Locations.Where(game => game.modPanelBuilder != null))
            found.TryAdd("options/" + game.key, new("options/" + game.key, 2.3, _ => OptionExhibits.Show(game)));
        foreach (var game in new MinigameAssetList().Locations.Where(game => game.gameLabPanel.Length > 0))
            found.TryAdd("editors/" + game.key, new("editors/" + game.key, 2.5, _ => EditorExhibits.Show(game)));
        // And so does every screen of the main scene.
        foreach (var type in AppCode.Assemblies.SelectMany(assembly => assembly.GetTypes()))
        {
            if (
                !shown.Contains(type)
                && type.GetCustomAttribute<ScreenAttribute>() is { } screen
                && (type.IsAssignableTo(typeof(AppPanel)) || type.IsAssignableTo(typeof(Popup)))
            )
            {
                found.TryAdd(
                    $"screens/{screen.Folder}/{type.Name}",
                    new($"screens/{screen.Folder}/{type.Name}", 1, _ => ScreenStage.Show(type))
                );
            }
        }

        return found;
    }
}
