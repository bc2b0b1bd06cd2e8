namespace Velmora;

/// <summary>On a field that names a type: an editor offers the subtypes of <paramref name="baseType"/>, or all types.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class TypeSelectorAttribute(Type? baseType = null) : Attribute
{
    public readonly Type baseType = baseType ?? typeof(object);
}
