/*
 * Builds a barrier with an awning on the board and places one spectator per name along its top
 * edge.
 */
namespace Velmora;

/// <summary>A striped barrier with spectators behind it.</summary>
public static class Barrier
{
    private const float Top = 1408,
        Width = 230,
        Between = 98;

    public static Spectator[] AddStand(this Node board, float x, params string[] guests)
    {
        var barrier = board.Put("Barrier", x, Top, Width, 86);
        barrier.AddBox(Styles.Paper).Hits = false;
        Awning.Over(barrier, AwningSize.Tile, Look.Coral);
        // Centres the row on the barrier: two guests stand at x + 66 and x + 164.
        var first = x + (Width - (guests.Length - 1) * Between) / 2;
        return [.. guests.Select((guest, i) => Spectator.On(board, guest, first + i * Between, Top))];
    }
}
