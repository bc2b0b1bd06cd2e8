using System.Reflection;
using Engine;

namespace Velmora.Gallery;

/// <summary>
/// Marks a static method that fills a page of the gallery: <c>[Exhibit("kit/buttons")] static void Buttons(Node page)</c>.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ExhibitAttribute(string name) : Attribute
{
    public string Name => name;

    /// <summary>Seconds to wait before taking the picture, so that animations can finish.</summary>
    public double After { get; set; } = 1;

    /// <summary>The screen that this exhibit shows with contents. The gallery then does not list the empty screen as well.</summary>
    public Type? Of { get; set; }
}

/// <summary>All exhibits by name.</summary>
public static class Exhibits
{
    public sealed record Entry(string Name, double After, Action<Node> Build);

    public static readonly SortedDictionary<string, Entry> All = Find();

    /// <summary>True in a window. The intro of a game is then shown too. Pictures skip it.</summary>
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
        // Each minigame and each stock level is an exhibit.
        foreach (var key in new MinigameAssetList().Keys)
            found.TryAdd("games/" + key, new("games/" + key, 2.5, page => GameExhibits.Play(page, key)));
        foreach (var level in VersionedMiniGameList.Shipped.miniGameList.Where(level => level.assetId != level.key))
        {
            found.TryAdd(
                "games/" + level.key,
                new("games/" + level.key, 3, page => GameExhibits.ShowLevel(page, level.assetId!, level.key))
            );
        }
        // The options and the editor of each game are exhibits too.
        foreach (var game in new MinigameAssetList().Locations.Where(game => game.modPanelBuilder != null))
            found.TryAdd("options/" + game.key, new("options/" + game.key, 2.3, _ => OptionExhibits.Show(game)));
        foreach (var game in new MinigameAssetList().Locations.Where(game => game.gameLabPanel.Length > 0))
            found.TryAdd("editors/" + game.key, new("editors/" + game.key, 2.5, _ => EditorExhibits.Show(game)));
        // So is each screen of the main scene.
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
