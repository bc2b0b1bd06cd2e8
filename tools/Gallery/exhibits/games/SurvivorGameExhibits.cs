/*
 * Builds two survivor pages on which a SurvivorPlayer plays. The lost page has one life and stops
 * its player after 12 seconds, so the game goes on without anyone steering.
 */
using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

/// <summary>The arcade survivor, played by an automatic player.</summary>
internal static class SurvivorGameExhibits
{
    [Exhibit("games/arcadesurvivor-played", After = 24)]
    private static void SurvivorPlayed(Node page) => PlaySurvivor(page);

    [Exhibit("games/arcadesurvivor-lost", After = 45)]
    private static void SurvivorLost(Node page) => PlaySurvivor(page, lives: 1, until: 12);

    private static void PlaySurvivor(Node page, int lives = 3, double until = double.PositiveInfinity)
    {
        // The end is counted from the clock at the time the page is built. The default of infinity
        // means that the player does not stop.
        var (config, end) = (new MG_ArcadeSurvivor.ArcadeSurvivorConfig { _lifeCount = lives }, App.Clock.Time + until);
        PlayItself<MG_ArcadeSurvivor>(
            page,
            "arcadesurvivor",
            Json.Write(config),
            game =>
            {
                var player = new SurvivorPlayer(App.Host, game);
                return () =>
                {
                    if (App.Clock.Time < end)
                        player.Play();
                };
            }
        );
    }
}
