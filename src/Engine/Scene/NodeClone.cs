using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using SkiaSharp;

namespace Engine;

public sealed partial class Node
{
    /// <summary>
    /// Copies the node and its subtree in their current state, including the fields of the components. References inside the
    /// subtree point to the copies, all others are shared. The members are injected by the same scopes as in the original, and
    /// the hooks run as for a new node. <para>Listeners, callbacks, tweens and routines are not copied, so connect the copy
    /// like the original. Clone a component that creates children in OnCreate before it is first shown, or they exist twice.
    /// Components need a constructor without parameters.</para>
    /// </summary>
    public Node Clone(Node? parent = null)
    {
        parent ??= Builders.Count > 0 ? Builders.Peek() : null;
        var copy = Templates.Hidden(() => new TreeCopy().Of(this));
        Templates.Release(copy, parent);
        return copy;
    }

    private sealed class TreeCopy
    {
        private const BindingFlags Own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        private static readonly ConcurrentDictionary<Type, FieldInfo[]> Fields = new();

        private readonly Dictionary<object, object> _twins = new(ReferenceEqualityComparer.Instance);

        public Node Of(Node tree)
        {
            var copy = CopyNode(tree, null);
            var components = _twins.Where(twin => twin.Key is Component).ToArray();
            foreach (var (from, to) in components)
            {
                foreach (var field in FieldsOf(from.GetType()))
                    field.SetValue(to, Copy(field.GetValue(from), field.GetValue(to), field.IsInitOnly));
            }

            foreach (var (from, to) in components)
                ((Component)from).FilledBy?.Inject(to);
            return copy;
        }

        private Node CopyNode(Node from, Node? parent)
        {
            var to = new Node(from.Name, parent)
            {
                Tag = from.Tag,
                Layer = from.Layer,
                Z = from.Z,
            };
            (to._on, to._position, to._scale) = (from._on, from._position, from._scale);
            (to._angle, to._turnX, to._turnY) = (from._angle, from._turnX, from._turnY);
            if (from.Rect != null)
                to.Box.CopyFrom(from.Rect);
            _twins[from] = to;
            foreach (var component in from._components)
            {
                if (component.Destroyed)
                    continue;
                var twin = Make(component.GetType());
                (twin.Node, twin.Enabled) = (to, component.Enabled);
                to._components.Add(twin);
                _twins[component] = twin;
            }
            foreach (var child in from._children)
            {
                if (!child._destroyed)
                    CopyNode(child, to);
            }

            LayoutSystem.MarkDirty(to);
            return to;
        }

        private static Component Make(Type type)
        {
            try
            {
                return (Component)Activator.CreateInstance(type, nonPublic: true)!;
            }
            catch (MissingMethodException e)
            {
                throw new InvalidOperationException($"{type.Name} has no constructor without parameters and cannot be cloned", e);
            }
        }

        private static FieldInfo[] FieldsOf(Type type) =>
            Fields.GetOrAdd(
                type,
                static type =>
                {
                    var fields = new List<FieldInfo>();
                    for (var at = type; at != null && at != typeof(Component) && at != typeof(object); at = at.BaseType)
                        fields.AddRange(at.GetFields(Own));
                    return [.. fields];
                }
            );

        /// <param name="value">The field's value in the original.</param>
        /// <param name="made">The value that the constructor of the copy has set.</param>
        /// <param name="fixedHelper">Whether the field is read-only. An object in it belongs to the component itself.</param>
        private object? Copy(object? value, object? made, bool fixedHelper) =>
            value switch
            {
                null or string or Scope => value,
                Node or Component => _twins.GetValueOrDefault(value, value),
                Delegate call => call.Method.ReturnType == typeof(void) ? null : Rebound(call),
                SKPaint paint => paint.Clone(),
                SKObject => value,
                // Subscriptions, timers and other running things belong to the original.
                Tween or Routine or IDisposable => made,
                Array list => CopyArray(list),
                IDictionary { IsReadOnly: false } map => CopyMap(map, made as IDictionary),
                IList { IsReadOnly: false } list => CopyList(list, made as IList),
                _ when IsData(value.GetType()) => CopyData(value),
                _ => fixedHelper && made != null ? made : value,
            };

        private object? Copy(object? value) => Copy(value, null, false);

        /// <summary>Makes a function of a component in the subtree refer to the copy of that component.</summary>
        private Delegate Rebound(Delegate call) =>
            call.Target != null && _twins.TryGetValue(call.Target, out var twin) ? call.Method.CreateDelegate(call.GetType(), twin) : call;

        private Array CopyArray(Array list)
        {
            var copy = (Array)list.Clone();
            if (list.Rank > 1 || list.GetType().GetElementType()!.IsPrimitive)
                return copy;
            for (var i = 0; i < copy.Length; i++)
                copy.SetValue(Copy(list.GetValue(i)), i);
            return copy;
        }

        private IList CopyList(IList list, IList? made)
        {
            made ??= (IList)Activator.CreateInstance(list.GetType())!;
            made.Clear();
            foreach (var item in list)
                made.Add(Copy(item));
            return made;
        }

        private IDictionary CopyMap(IDictionary map, IDictionary? made)
        {
            made ??= (IDictionary)Activator.CreateInstance(map.GetType())!;
            made.Clear();
            foreach (DictionaryEntry item in map)
                made[Copy(item.Key)!] = Copy(item.Value);
            return made;
        }

        /// <summary>Structs and records. They are copied only when they refer to something in the subtree.</summary>
        private static bool IsData(Type type) => type.IsValueType ? !type.IsPrimitive && !type.IsEnum : type.GetMethod("<Clone>$") != null;

        private object CopyData(object value)
        {
            object? copy = null;
            foreach (var field in FieldsOf(value.GetType()))
            {
                var was = field.GetValue(value);
                var now = Copy(was);
                if (Equals(was, now))
                    continue;
                copy ??= value.GetType().IsValueType ? value : value.GetType().GetMethod("<Clone>$")!.Invoke(value, null)!;
                field.SetValue(copy, now);
            }
            return copy ?? value;
        }
    }
}
