using System.Numerics;

namespace Engine;

/// <summary>The values that a node keeps when it moves to another parent: its local ones, or its place in the world.</summary>
public enum Keep
{
    Local,
    Place,
}

/// <summary>
/// A scene object with a transform, an optional layout rectangle and components. Used for the interface and for game worlds. x
/// points right, y up. Angles are in degrees counter-clockwise. A smaller depth is nearer.
/// </summary>
public sealed partial class Node
{
    private static readonly Stack<Node> Builders = new();

    private readonly List<Node> _children = [];
    private readonly List<Component> _components = [];
    private bool _on = true;
    private bool _destroyed;
    internal Scene? Home;
    internal bool LayoutPending;

    /// <summary>
    /// Creates a node under the parent. Without a parent it belongs to the template that is being built, or is a root of the
    /// active scene.
    /// </summary>
    public Node(string name = "Node", Node? parent = null)
    {
        Name = name;
        parent ??= Builders.Count > 0 ? Builders.Peek() : null;
        if (parent != null)
        {
            Parent = parent;
            parent._children.Add(this);
            parent.ChildrenChanged();
        }
        else
        {
            Home = App.Host.Scenes.Active;
            Home.Roots.Add(this);
        }
    }

    /// <summary>Until the returned object is disposed, new nodes without a parent go under <paramref name="holder"/>.</summary>
    public static IDisposable BuildUnder(Node holder)
    {
        Builders.Push(holder);
        return new BuildBlock();
    }

    private sealed class BuildBlock : IDisposable
    {
        public void Dispose() => Builders.Pop();
    }

    public string Name { get; set; }
    public string Tag { get; set; } = "";
    public const string DefaultLayer = "Default";
    public string Layer { get; set; } = DefaultLayer;

    /// <summary>The layer of the node, or of the nearest parent that has one.</summary>
    public string LayerInTree
    {
        get
        {
            for (var node = this; node != null; node = node.Parent)
            {
                if (node.Layer != DefaultLayer)
                    return node.Layer;
            }

            return DefaultLayer;
        }
    }

    public Node? Parent { get; private set; }
    public IReadOnlyList<Node> Children => _children;
    public IReadOnlyList<Component> Components => _components;

    /// <summary>Whether the node itself is active. See <see cref="OnInTree"/>.</summary>
    public bool On
    {
        get => _on;
        set
        {
            if (_on == value || _destroyed)
                return;
            _on = value;
            if (value)
                Activate();
            else
                Deactivate();
            Parent?.ChildrenChanged();
        }
    }

    /// <summary>Whether the node and all its parents are active.</summary>
    public bool OnInTree
    {
        get
        {
            for (var node = this; node != null; node = node.Parent)
            {
                if (!node._on)
                    return false;
            }

            return true;
        }
    }

    internal bool Destroyed => _destroyed;

    /// <summary>Position among the siblings. Too large values mean last. Later siblings are drawn on top.</summary>
    public int Index
    {
        get => Siblings.IndexOf(this);
        set
        {
            var siblings = Siblings;
            siblings.Remove(this);
            siblings.Insert(Math.Clamp(value, 0, siblings.Count), this);
            Parent?.ChildrenChanged();
        }
    }

    private List<Node> Siblings => Parent?._children ?? Home!.Roots;

    /// <summary>The names from the root to this node, for log lines.</summary>
    public string Path => Parent == null ? Name : Parent.Path + "/" + Name;

    public void SetParent(Node? parent, Keep keep)
    {
        if (parent == Parent)
            return;
        for (var above = parent; above != null; above = above.Parent)
        {
            if (above == this)
                throw new InvalidOperationException($"'{Path}' cannot be moved into its own child '{parent!.Path}'");
        }

        var place = WorldPosition;
        var angle = WorldAngle;
        var scale = LossyScale;
        var was = OnInTree;
        var old = Parent;
        Siblings.Remove(this);
        Parent = parent;
        if (parent == null)
            Home = App.Host.Scenes.Active;
        Siblings.Add(this);
        MarkMoved();
        Rect?.Refresh();
        if (keep == Keep.Place)
        {
            WorldPosition = place;
            var above = parent?.LossyScale ?? Vector2.One;
            Scale = new(above.X == 0 ? scale.X : scale.X / above.X, above.Y == 0 ? scale.Y : scale.Y / above.Y);
            Angle = angle - (parent?.WorldAngle ?? 0);
        }
        var now = OnInTree;
        if (was && !now)
            Deactivate();
        else if (!was && now)
            Activate();
        old?.ChildrenChanged();
        parent?.ChildrenChanged();
        Visit(static c => c.CallReparent());
    }

    // ---- components

    public T Add<T>()
        where T : Component, new() => (T)Add(new T());

    public Component Add(Component component)
    {
        component.Node = this;
        _components.Add(component);
        component.Attached();
        if (OnInTree)
        {
            component.CallCreate();
            component.SyncShown();
        }
        return component;
    }

    internal void Remove(Component component) => _components.Remove(component);

    /// <summary>The first component of that class or interface on this node, or null.</summary>
    public T? Get<T>()
        where T : class
    {
        foreach (var component in _components)
        {
            if (component is T found && !component.Destroyed)
                return found;
        }

        return null;
    }

    public T GetOrAdd<T>()
        where T : Component, new() => Get<T>() ?? Add<T>();

    /// <summary>The nearest component of that kind on this node or its parents, or null.</summary>
    public T? FindParent<T>(bool withSelf = true)
        where T : class
    {
        for (var node = withSelf ? this : Parent; node != null; node = node.Parent)
        {
            if (node.Get<T>() is { } found)
                return found;
        }

        return null;
    }

    /// <summary>The first component of that kind in the subtree, starting with this node, or null.</summary>
    public T? FindChild<T>(bool inactiveToo = false)
        where T : class
    {
        if (!inactiveToo && !_on)
            return null;
        if (Get<T>() is { } found)
            return found;
        foreach (var child in _children)
        {
            if (child.FindChild<T>(inactiveToo) is { } deeper)
                return deeper;
        }

        return null;
    }

    public List<T> FindChildren<T>(bool inactiveToo = false)
        where T : class
    {
        var list = new List<T>();
        Collect(this, inactiveToo, list);
        return list;

        static void Collect(Node node, bool inactiveToo, List<T> list)
        {
            if (!inactiveToo && !node._on)
                return;
            foreach (var component in node._components)
            {
                if (component is T found && !component.Destroyed)
                    list.Add(found);
            }

            foreach (var child in node._children)
                Collect(child, inactiveToo, list);
        }
    }

    /// <summary>A child by its name, or a deeper one by a path such as "panel/title". Null when there is none.</summary>
    public Node? Find(string path)
    {
        var slash = path.IndexOf('/');
        var name = slash < 0 ? path : path[..slash];
        foreach (var child in _children)
        {
            if (child.Name == name && !child._destroyed)
            {
                var found = slash < 0 ? child : child.Find(path[(slash + 1)..]);
                if (found != null)
                    return found;
            }
        }

        return null;
    }

    // ---- life

    /// <summary>
    /// Destroys the node at the end of the frame. Until then it stays in all lists, but <c>Exists()</c> is false.
    /// </summary>
    public void Destroy()
    {
        if (_destroyed)
            return;
        MarkDestroyed();
        App.Host.Dying.Add(this);
    }

    public void DestroyNow()
    {
        MarkDestroyed();
        Finish();
    }

    private void MarkDestroyed()
    {
        _destroyed = true;
        foreach (var child in _children)
            child.MarkDestroyed();
    }

    internal void Finish()
    {
        if (Home == null && Parent == null)
            return;
        var parent = Parent;
        Deactivate();
        // OnDestroy hooks and late answers may still add components. On an inactive node they are never shown.
        _on = false;
        FinishTree();
        Siblings.Remove(this);
        Parent = null;
        Home = null;
        parent?.ChildrenChanged();
    }

    private void FinishTree()
    {
        for (var i = _components.Count - 1; i >= 0 && i < _components.Count; i--)
            _components[i].CallDestroy();
        for (var i = _children.Count - 1; i >= 0 && i < _children.Count; i--)
            _children[i].FinishTree();
    }

    // All OnCreate hooks of the subtree run before the first OnShow. A hook may deactivate its own node in between.
    private void Activate()
    {
        if (!OnInTree)
            return;
        CreatePass();
        ShowPass();
    }

    private void CreatePass()
    {
        for (var i = 0; i < _components.Count; i++)
        {
            _components[i].CallCreate();
            if (!OnInTree)
                return;
        }
        for (var i = 0; i < _children.Count; i++)
        {
            if (_children[i]._on)
                _children[i].CreatePass();
        }
    }

    private void ShowPass()
    {
        for (var i = 0; i < _components.Count; i++)
        {
            _components[i].SyncShown();
            if (!_on)
                return;
        }
        for (var i = 0; i < _children.Count; i++)
        {
            if (_children[i]._on)
                _children[i].ShowPass();
        }
    }

    private void Deactivate()
    {
        for (var i = 0; i < _components.Count; i++)
            _components[i].SyncShown(false);
        for (var i = 0; i < _children.Count; i++)
            _children[i].Deactivate();
    }

    internal void Visit(Action<Component> action)
    {
        for (var i = 0; i < _components.Count; i++)
            action(_components[i]);
        for (var i = 0; i < _children.Count; i++)
            _children[i].Visit(action);
    }

    private void ChildrenChanged()
    {
        if (_destroyed)
            return;
        LayoutSystem.ChildrenChanged(this);
        for (var i = 0; i < _components.Count; i++)
            _components[i].CallChildren();
    }

    public override string ToString() => Path;
}

public static class NodeExtensions
{
    /// <summary>False for null and for destroyed objects.</summary>
    public static bool Exists([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this Node? node) => node is { Destroyed: false };

    public static bool Exists([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this Component? component) =>
        component is { Destroyed: false } && component.Node.Exists();
}
