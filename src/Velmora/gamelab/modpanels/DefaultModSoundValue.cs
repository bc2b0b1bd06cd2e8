namespace Velmora;

/// <summary>The default sound of a member. The member is stored only if it has another one.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class DefaultModSoundValue(string defaultFileName) : Attribute, IWriteRule
{
    public string DefaultFileName => defaultFileName;

    bool IWriteRule.ShouldWrite(object? value) => (value as ModSound)?.fileName != defaultFileName;
}
