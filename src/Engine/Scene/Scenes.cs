namespace Engine;

/// <summary>A named set of root nodes that is loaded and removed together.</summary>
public sealed class Scene(string name)
{
    public string Name { get; } = name;
    public List<Node> Roots { get; } = [];
}

/// <summary>The loaded scenes.</summary>
public sealed class Scenes
{
    private readonly List<Scene> _loaded = [new("Start")];
    private readonly HashSet<Node> _kept = [];

    public IReadOnlyList<Scene> Loaded => _loaded;

    /// <summary>The scene that gets new nodes without a parent.</summary>
    public Scene Active { get; private set; }

    public Scenes() => Active = _loaded[0];

    /// <summary>Keeps a root node when other scenes are loaded, now and later.</summary>
    public void KeepOnLoad(Node root) => _kept.Add(root);

    /// <summary>
    /// Creates a scene and runs its builder. Removes the other scenes at the end of the frame, except for kept roots, unless
    /// <paramref name="added"/> is set.
    /// </summary>
    public Scene Load(string name, Action build, bool added = false)
    {
        var scene = new Scene(name);
        if (!added)
        {
            _kept.RemoveWhere(static root => !root.Exists());
            foreach (var old in _loaded)
            {
                foreach (var root in old.Roots.ToArray())
                {
                    if (_kept.Contains(root))
                    {
                        old.Roots.Remove(root);
                        scene.Roots.Add(root);
                        root.Home = scene;
                    }
                    else
                    {
                        root.Destroy();
                    }
                }
            }

            _leaving.AddRange(_loaded);
            _loaded.Clear();
        }
        _loaded.Add(scene);
        Active = scene;
        build();
        return scene;
    }

    private readonly List<Scene> _leaving = [];

    internal void DropLeft() => _leaving.Clear();

    /// <summary>All components of that class or interface in the loaded scenes.</summary>
    public List<T> All<T>(bool inactiveToo = false)
        where T : class
    {
        var found = new List<T>();
        foreach (var scene in _loaded)
        {
            foreach (var root in scene.Roots)
                found.AddRange(root.FindChildren<T>(inactiveToo));
        }

        return found;
    }
}
