/*
 * Gives a test a player with fixed identity values, settable unlocked minigames and no info for
 * any minigame key.
 */
namespace Velmora.Tests;

/// <summary>The signed-in player of a test.</summary>
internal sealed class FakeUser : RLConfigStub, ILocalUser
{
    public int iq => 7;
    public string velmoraID => "me";
    public string? unlockedMinigames { get; set; }
    public DetailedMinigameStats detailedMinigameStats { get; } = new();
    public PlayerMinigameInfo? GetPlayerMinigameInfo(string minigameKey) => null;
}
