namespace Velmora;

/// <summary>Makes a class a signal that everything in the app can send and hear.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class SignalAttribute : Attribute;
