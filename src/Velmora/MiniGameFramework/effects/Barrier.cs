namespace Velmora;

/// <summary>A striped barrier of the fair: whoever was put on the board before it watches from behind.</summary>
public static class Barrier
{
    public const float Width = 230;

    public static void AddBarrier(this Node board, float x, float y)
    {
        var barrier = board.Put("Barrier", x, y, Width, 86);
        barrier.Dress(Styles.Paper).Hits = false;
        Awning.Over(barrier, AwningSize.Tile, Look.Coral);
    }
}
