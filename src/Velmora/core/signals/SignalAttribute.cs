namespace Velmora;

/// <summary>Makes a class a signal that any part of the app can send and receive.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class SignalAttribute : Attribute;
