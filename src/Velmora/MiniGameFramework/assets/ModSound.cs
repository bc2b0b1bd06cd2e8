using System.ComponentModel;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>A sound chosen in the Game Lab. Two of them are different things even when they name the same file.</summary>
public sealed class ModSound
{
    /// <summary>Key of a stock sound, or the name of the player's file.</summary>
    [DefaultValue("")]
    public string fileName = "";

    public bool isCustom;

    /// <summary>The sound is there and can be played.</summary>
    [JsonIgnore]
    public bool Loaded;

    public ModSound() { }

    public ModSound(string fileName, bool isCustom = false) => (this.fileName, this.isCustom) = (fileName, isCustom);
}
