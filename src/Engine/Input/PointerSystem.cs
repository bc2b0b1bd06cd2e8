using System.Numerics;

namespace Engine;

/// <summary>
/// Turns raw pointer movements into events for the nodes under them. The topmost hit wins; an event goes to the nearest node
/// upwards that handles its kind.
/// </summary>
public sealed class PointerSystem
{
    /// <summary>Movement in units before a press becomes a drag.</summary>
    public const float DeadZone = 10;

    private enum Kind { Down, Move, Up, Wheel }

    private readonly record struct Raw(Kind What, int Id, Vector2 Position, PointerButton Button, Vector2 Wheel);

    private readonly Queue<Raw> _raw = [];
    private readonly Dictionary<int, PointerEvent> _pointers = [];
    private readonly List<Hit> _hits = [];

    /// <summary>A hit that any of these refuses falls through to what lies below.</summary>
    public List<Predicate<Node>> Filters { get; } = [];

    /// <summary>Fingers and pressed buttons at this moment.</summary>
    public IEnumerable<PointerEvent> Down => _pointers.Values.Where(p => p.RawPressed != null || p.Dragging);

    public static Vector2 ToWorld(Vector2 screen) => screen - new Vector2(Renderer.Width, Renderer.Height) / 2;
    public static Vector2 ToScreen(Vector2 world) => world + new Vector2(Renderer.Width, Renderer.Height) / 2;

    // ---- raw input, from the window or a test

    public void PressAt(int id, Vector2 position, PointerButton button = PointerButton.Left) => _raw.Enqueue(new(Kind.Down, id, position, button, default));
    public void MoveTo(int id, Vector2 position) => _raw.Enqueue(new(Kind.Move, id, position, default, default));
    public void ReleaseAt(int id, Vector2 position, PointerButton button = PointerButton.Left) => _raw.Enqueue(new(Kind.Up, id, position, button, default));
    public void WheelAt(Vector2 position, Vector2 notches) => _raw.Enqueue(new(Kind.Wheel, 0, position, default, notches));

    internal void Run()
    {
        while (_raw.TryDequeue(out var next))
        {
            // Movements in a row count as one.
            while (next.What == Kind.Move && _raw.TryPeek(out var after) && after.What == Kind.Move && after.Id == next.Id) next = _raw.Dequeue();
            var pointer = _pointers.TryGetValue(next.Id, out var known) ? known : _pointers[next.Id] = new() { Id = next.Id, Position = next.Position };
            pointer.Delta = next.Position - pointer.Position;
            pointer.Position = next.Position;
            pointer.Wheel = next.Wheel;
            var over = Topmost(pointer.World);
            Hover(pointer, over);
            switch (next.What)
            {
                case Kind.Down: Press(pointer, over, next.Button); break;
                case Kind.Move: Move(pointer); break;
                case Kind.Up: Release(pointer, over); break;
                case Kind.Wheel: Send<IWheel>(over, h => h.OnWheel(pointer)); break;
            }
        }
    }

    private static void Press(PointerEvent pointer, Node? over, PointerButton button)
    {
        pointer.Button = button;
        pointer.PressPosition = pointer.Position;
        pointer.UseThreshold = true;
        pointer.Dragging = false;
        pointer.RawPressed = over;
        pointer.Pressed = Send<IPointerDown>(over, h => h.OnPointerDown(pointer)) ?? Handler<IPointerClick>(over);
        pointer.Dragged = Handler<IDrag>(over);
        if (pointer.Dragged != null) Call<IPotentialDrag>(pointer.Dragged, h => h.OnPotentialDrag(pointer));
    }

    private static void Move(PointerEvent pointer)
    {
        if (pointer.Dragged == null) return;
        if (!pointer.Dragged.Exists() || !pointer.Dragged.OnInTree)
        {
            pointer.Dragged = null;
            pointer.Dragging = false;
            return;
        }
        if (!pointer.Dragging)
        {
            if (pointer.UseThreshold && Vector2.DistanceSquared(pointer.Position, pointer.PressPosition) < DeadZone * DeadZone) return;
            pointer.Dragging = true;
            // A drag ends the press of anything else: no click will follow.
            if (pointer.Pressed != null && pointer.Pressed != pointer.Dragged)
            {
                Call<IPointerUp>(pointer.Pressed, h => h.OnPointerUp(pointer));
                pointer.Pressed = null;
            }
            Call<IBeginDrag>(pointer.Dragged, h => h.OnBeginDrag(pointer));
        }
        if (pointer.Dragged != null) Call<IDrag>(pointer.Dragged, h => h.OnDrag(pointer));
    }

    private static void Release(PointerEvent pointer, Node? over)
    {
        var pressed = pointer.Pressed;
        if (pressed.Exists()) Call<IPointerUp>(pressed, h => h.OnPointerUp(pointer));
        if (pressed.Exists() && !pointer.Dragging && Handler<IPointerClick>(over) is { } clicked && (clicked == pressed || clicked == Handler<IPointerClick>(pointer.RawPressed)))
            Call<IPointerClick>(clicked, h => h.OnPointerClick(pointer));
        if (pointer.Dragging && pointer.Dragged.Exists()) Call<IEndDrag>(pointer.Dragged, h => h.OnEndDrag(pointer));
        pointer.Pressed = pointer.RawPressed = pointer.Dragged = null;
        pointer.Dragging = false;
    }

    private static void Hover(PointerEvent pointer, Node? over)
    {
        if (over == pointer.Over) return;
        var old = pointer.Over;
        pointer.Over = over;
        for (var node = old; node != null; node = node.Parent)
            if (node.Exists() && !Within(over, node))
                Call<IPointerExit>(node, h => h.OnPointerExit(pointer));
        for (var node = over; node != null; node = node.Parent)
            if (!Within(old, node))
                Call<IPointerEnter>(node, h => h.OnPointerEnter(pointer));
    }

    private static bool Within(Node? node, Node above)
    {
        for (; node != null; node = node.Parent)
            if (node == above)
                return true;
        return false;
    }

    // ---- sending

    /// <summary>The nearest node upwards with an active handler of that kind.</summary>
    public static Node? Handler<T>(Node? from) where T : class
    {
        for (var node = from; node != null; node = node.Parent)
            foreach (var component in node.Components)
                if (component is T && component.ActiveAndEnabled)
                    return node;
        return null;
    }

    /// <summary>Hands an event to the nearest handler upwards and says who took it.</summary>
    public static Node? Send<T>(Node? from, Action<T> call) where T : class
    {
        var node = Handler<T>(from);
        if (node != null) Call(node, call);
        return node;
    }

    private static void Call<T>(Node node, Action<T> call) where T : class
    {
        for (var i = 0; i < node.Components.Count; i++)
        {
            if (node.Components[i] is not T handler || !node.Components[i].ActiveAndEnabled) continue;
            try { call(handler); }
            catch (Exception e) { Log.Error($"{handler.GetType().Name} on '{node.Path}' failed at {typeof(T).Name}", e); }
        }
    }

    // ---- hit-testing

    public Node? Topmost(Vector2 world)
    {
        _hits.Clear();
        Find(world, firstOnly: true);
        return _hits.Count > 0 ? _hits[0].Node : null;
    }

    /// <summary>Everything under a world point, nearest first.</summary>
    public IReadOnlyList<Hit> All(Vector2 world)
    {
        _hits.Clear();
        Find(world, firstOnly: false);
        return _hits.ToArray();
    }

    private void Find(Vector2 world, bool firstOnly)
    {
        var layers = Renderer.Order();
        var i = layers.Count - 1;
        for (; i >= 0 && layers[i].Order >= 0; i--)
            if (Reachable(layers[i].Node) && Search(layers[i].Node, world, firstOnly, true)) return;
        var scenes = App.Scenes.Loaded;
        for (var s = scenes.Count - 1; s >= 0; s--)
            for (var r = scenes[s].Roots.Count - 1; r >= 0; r--)
                if (Search(scenes[s].Roots[r], world, firstOnly, false)) return;
        for (; i >= 0; i--)
            if (Reachable(layers[i].Node) && Search(layers[i].Node, world, firstOnly, true)) return;
    }

    // A lifted element leaves the masks above it, but not the groups that let taps through.
    private static bool Reachable(Node node)
    {
        for (var above = node.Parent; above != null; above = above.Parent)
            if (above.Get<OpacityGroup>() is { BlocksHits: false })
                return false;
        return true;
    }

    private bool Search(Node node, Vector2 world, bool firstOnly, bool top)
    {
        if (!node.On || node.Destroyed) return false;
        if (!top && node.Get<CanvasLayer>() is { Enabled: true }) return false;
        if (node.Get<OpacityGroup>() is { BlocksHits: false }) return false;
        if (node.Get<Mask>() is { Enabled: true } && !(node.Rect?.Area.Contains(node.ToLocal(world)) ?? true)) return false;
        for (var i = node.Children.Count - 1; i >= 0; i--)
            if (Search(node.Children[i], world, firstOnly, false))
                return true;
        foreach (var component in node.Components)
        {
            if (component is not Graphic { Hits: true, ActiveAndEnabled: true } graphic || !graphic.Contains(node.ToLocal(world))) continue;
            if (Refused(node)) break;
            _hits.Add(new(node, node.Layer));
            if (firstOnly) return true;
            break;
        }
        return false;
    }

    private bool Refused(Node node)
    {
        foreach (var filter in Filters)
            if (!filter(node))
                return true;
        return false;
    }

    /// <summary>Whether the groups above let controls react.</summary>
    public static bool Interactable(Node node)
    {
        for (var above = node; above != null; above = above.Parent)
            if (above.Get<OpacityGroup>() is { Interactable: false })
                return false;
        return true;
    }
}
