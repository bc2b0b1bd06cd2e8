using System.Collections;
using System.Numerics;
using System.Reflection;
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace Engine;

/// <summary>For attributes of members. Decides whether a value is written.</summary>
public interface IWriteRule
{
    bool ShouldWrite(object? value);
}

/// <summary>Lists the members of a class in a fixed order, which reflection alone does not guarantee.</summary>
public class MemberResolver : DefaultContractResolver
{
    protected override List<MemberInfo> GetSerializableMembers(Type type) =>
        base.GetSerializableMembers(type)
            .OrderBy(member => member is PropertyInfo)
            .ThenByDescending(member => Depth(member.DeclaringType!))
            .ThenBy(member => member.MetadataToken)
            .ToList();

    protected override JsonProperty CreateProperty(MemberInfo member, MemberSerialization memberSerialization)
    {
        var property = base.CreateProperty(member, memberSerialization);
        // A member without a setter can only be filled in place, even when other members are replaced.
        if (!property.Writable)
            property.ObjectCreationHandling ??= ObjectCreationHandling.Reuse;
        if (member.GetCustomAttributes().OfType<IWriteRule>().FirstOrDefault() is { } rule)
            property.ShouldSerialize = owner => rule.ShouldWrite(property.ValueProvider!.GetValue(owner));
        return property;
    }

    // The default provider compiles code for each field on its first use, so the first reply of a new kind would delay a frame.
    protected override IValueProvider CreateMemberValueProvider(MemberInfo member) =>
        member is FieldInfo ? new ReflectionValueProvider(member) : base.CreateMemberValueProvider(member);

    private static int Depth(Type type)
    {
        if (type.IsInterface)
            return type.GetInterfaces().Length;
        var depth = 0;
        for (var above = type.BaseType; above != null; above = above.BaseType)
            depth++;
        return depth;
    }
}

/// <summary>
/// For an object that implements one of the interfaces, only the members of that interface are written and read, at every
/// depth.
/// </summary>
public sealed class InterfaceContractResolver(params Type[] interfaceTypes) : MemberResolver
{
    protected override IList<JsonProperty> CreateProperties(Type type, MemberSerialization memberSerialization) =>
        base.CreateProperties(Array.Find(interfaceTypes, shown => shown.IsAssignableFrom(type)) ?? type, memberSerialization);
}

/// <summary>
/// Skips nulls for members that are declared as not null. Skips infinite numbers and NaN too, because they would spread through
/// every calculation.
/// </summary>
/// <param name="only">
/// Interfaces. An object that implements one of them gets only the members of that interface, with the attributes of its own
/// class.
/// </param>
internal sealed class NullGuardingResolver(params Type[] only) : MemberResolver
{
    private readonly NullabilityInfoContext _declarations = new();

    protected override IList<JsonProperty> CreateProperties(Type type, MemberSerialization memberSerialization)
    {
        var all = base.CreateProperties(type, memberSerialization);
        if (Array.Find(only, shown => shown.IsAssignableFrom(type)) is not { } offered)
            return all;
        var names = base.CreateProperties(offered, memberSerialization).Select(member => member.UnderlyingName).ToHashSet();
        return all.Where(member => names.Contains(member.UnderlyingName)).ToList();
    }

    protected override JsonProperty CreateProperty(MemberInfo member, MemberSerialization memberSerialization)
    {
        var property = base.CreateProperty(member, memberSerialization);
        if (member is FieldInfo or PropertyInfo { CanWrite: true } && !TakesNull(member))
            property.NullValueHandling = NullValueHandling.Ignore;
        return property;
    }

    /// <summary>
    /// Removes nulls from lists. An empty text where an object is expected is read as null, and no code expects null in a list.
    /// </summary>
    protected override JsonArrayContract CreateArrayContract(Type type)
    {
        var contract = base.CreateArrayContract(type);
        contract.OnDeserializedCallbacks.Add(
            static (read, _) =>
            {
                if (read is not IList { IsFixedSize: false } list || !list.Contains(null))
                    return;
                var items = list.Cast<object?>().Where(item => item != null).ToList();
                list.Clear();
                foreach (var item in items)
                    list.Add(item);
            }
        );
        return contract;
    }

    protected override IValueProvider CreateMemberValueProvider(MemberInfo member)
    {
        var values = base.CreateMemberValueProvider(member);
        var type = member is FieldInfo field ? field.FieldType : ((PropertyInfo)member).PropertyType;
        return type == typeof(float) || type == typeof(double) || type == typeof(Vector2) ? new FiniteValues(values) : values;
    }

    private sealed class FiniteValues(IValueProvider values) : IValueProvider
    {
        public object? GetValue(object target) => values.GetValue(target);

        public void SetValue(object target, object? value)
        {
            var isFinite = value switch
            {
                float number => float.IsFinite(number),
                double number => double.IsFinite(number),
                Vector2 place => float.IsFinite(place.X) && float.IsFinite(place.Y),
                _ => true,
            };
            if (isFinite)
                values.SetValue(target, value);
        }
    }

    private bool TakesNull(MemberInfo member)
    {
        lock (_declarations)
        {
            var declared = member is FieldInfo field ? _declarations.Create(field) : _declarations.Create((PropertyInfo)member);
            return declared.WriteState != NullabilityState.NotNull;
        }
    }
}
