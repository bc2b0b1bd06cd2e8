namespace Velmora;

/// <summary>The record of a game in the test launcher, with one of its built-in configurations.</summary>
public sealed class DevMinigameDetails : MinigameDetails
{
    /// <param name="record">The record from the catalogue, or null if there is none.</param>
    public DevMinigameDetails(MinigameAssetLocation location, int config, MinigameDetails? record = null)
    {
        if (record is not null)
            ApplyDetails(record);
        (key, assetId, cellColor, state) = (location.key, location.key, record?.cellColor, MinigameState.Complete);
        if (location.gameConfigs?.GameConfigs is not { Length: > 0 } stored)
            return;
        if (config >= stored.Length)
        {
            Log.Error(
                $"Minigame Asset object does not have enough configs! Tried to use config number {config} but only found {stored.Length}"
            );
        }

        ApplyTheme(new() { config = config < stored.Length ? Json.Write(stored[config]) : "" });
    }
}
