using System.ComponentModel;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>A sound from the Game Lab. Two objects are never equal, even with the same file name.</summary>
public sealed class ModSound
{
    /// <summary>Key of a built-in sound, or the file name of the player's own.</summary>
    [DefaultValue("")]
    public string fileName = "";

    public bool isCustom;

    /// <summary>The sound is loaded and can be played.</summary>
    [JsonIgnore]
    public bool Loaded;

    public ModSound() { }

    public ModSound(string fileName, bool isCustom = false) => (this.fileName, this.isCustom) = (fileName, isCustom);
}
