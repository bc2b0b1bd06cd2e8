namespace Velmora;

/// <summary>The built-in configurations of a game, one for each difficulty.</summary>
public abstract class GameConfigAsset
{
    public abstract BaseGameConfig[] GameConfigs { get; }
}

public class GameConfigAsset<T>(params T[] configs) : GameConfigAsset
    where T : BaseGameConfig
{
    public override BaseGameConfig[] GameConfigs { get; } = configs;
}
