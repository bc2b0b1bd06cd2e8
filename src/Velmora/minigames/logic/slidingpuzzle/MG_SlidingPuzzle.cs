namespace Velmora;

/// <summary>The numbers from 1 on, in their order.</summary>
public sealed class MG_SlidingPuzzle : MG_SlidingPuzzle<MG_SlidingPuzzle.NumberSliderConfig>
{
    public interface IModData : IBackgroundModData;

    public sealed class NumberSliderConfig : SlidingPuzzleConfig, IModData;

    public override string MgKey => "slidingpuzzle";

    protected override void MG_initGame()
    {
        base.MG_initGame();
        foreach (var tile in Tiles)
            tile.Colorize(tile.index % 2 == 0 ? SlabKind.Primary : SlabKind.Light);
    }
}
