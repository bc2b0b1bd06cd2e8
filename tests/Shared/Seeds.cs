/*
 * Gives each caller its own VelmoraRandom, already seeded with the text.
 */
namespace Velmora.Tests;

public static class Seeds
{
    public static VelmoraRandom Random(string seed)
    {
        var random = new VelmoraRandom();
        random.SetSeed(seed);
        return random;
    }
}
