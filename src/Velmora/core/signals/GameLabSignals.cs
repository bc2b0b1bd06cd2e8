/*
 * Signals about the place where a creation starts and about added, removed and updated player
 * assets. The asset signals take their asset in the constructor and can't be changed afterwards.
 */
namespace Velmora;

[Signal]
public sealed class GameLabCreateSourceSignal
{
    public GameLabCreateStartLocation trackSource;
}

[Signal]
public sealed class PlayerAssetAddedSignal(PlayerAsset playerAsset)
{
    public PlayerAsset AddedAsset { get; } = playerAsset;
}

[Signal]
public sealed class PlayerAssetRemovedSignal(PlayerAsset playerAsset)
{
    public PlayerAsset RemovedAsset { get; } = playerAsset;
}

[Signal]
public sealed class PlayerAssetUpdatedSignal(PlayerAsset playerAsset)
{
    public PlayerAsset UpdatedAsset { get; } = playerAsset;
}
