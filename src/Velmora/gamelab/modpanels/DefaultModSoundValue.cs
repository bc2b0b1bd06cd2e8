namespace Velmora;

/// <summary>The sound that a member plays when nobody changed it; while it does, the member is not stored.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class DefaultModSoundValue(string defaultFileName) : Attribute, IWriteRule
{
    public string DefaultFileName => defaultFileName;

    bool IWriteRule.ShouldWrite(object? value) => (value as ModSound)?.fileName != defaultFileName;
}
