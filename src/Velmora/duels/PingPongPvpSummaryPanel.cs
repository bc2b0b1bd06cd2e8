namespace Velmora;

/// <summary>One duel: both players, the week's games, its rewards, and what comes next.</summary>
[Screen("PVP")]
public sealed class PingPongPvpSummaryPanel : AppPanel
{
    public PingPongRelationship? CurrentPingPongRelationship { get; private set; }

    /// <param name="gameRound">The turn just played, if there was one.</param>
    public void SetRelationship(PingPongRelationship relationship, GameRound? gameRound = null) =>
        CurrentPingPongRelationship = relationship;
}
