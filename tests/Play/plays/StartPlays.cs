/*
 * Checks how the program starts and draws, and how it treats its window. Each play opens the game
 * or an exhibit, acts on it, and compares a colour, a text or a whole picture with what it
 * expects.
 */
using Engine;
using SkiaSharp;

namespace Velmora.Play;

internal static class StartPlays
{
    [Play]
    private static void The_game_opens_with_its_splash(Table table)
    {
        var player = table.Game();
        using var splash = new SKBitmap(540, 1109);
        using (var canvas = new SKCanvas(splash))
            Sprites.Get("splash")!.Paint(canvas, splash.Width, splash.Height, Rgba.White);
        player.SeePicture(splash);
        // End returns the exit code, so a program that drew the splash correctly but failed while
        // closing is still caught.
        if (player.End() != 0)
            throw new Disappointment("It ends with an error: " + player.Output);
    }

    [Play]
    private static void Taps_and_keys_reach_the_screen_in_any_window(Table table)
    {
        var player = table.Exhibit("kit/controls");
        player.Tap("Numbers");
        player.SeeColor(290, 162, Look.Mint);
        // The positions below stay in the same units after the resize, so they fit only if taps
        // and drawing both follow the new window size.
        player.Resize(900, 800);
        player.Tap("Memory");
        player.SeeColor(530, 162, Look.Mint);
        player.Tap("Your name");
        player.Type("Marzipan");
        player.See("Marzipan");
    }

    [Play]
    private static void The_processor_and_OpenGL_draw_the_same(Table table)
    {
        var player = table.Exhibit("kit/buttons", "opengl");
        player.See("Secondary");
        // Taken before the first program ends, because the second run is compared with it.
        using var expected = player.Picture();
        player.End();
        // The virtual screen has no graphics hardware.
        player = table.Exhibit("kit/buttons");
        player.SeePicture(expected);
        if (!player.Output.Contains("drawn by the processor"))
            throw new Disappointment("It does not say how it draws");
    }

    [Play]
    private static void A_window_that_was_hidden_goes_on(Table table)
    {
        var player = table.Exhibit("kit/controls");
        player.Tap("Numbers");
        player.Hide();
        player.Show();
        // The chosen tab must have survived the hiding; the next tap shows that input still
        // arrives.
        player.SeeColor(290, 162, Look.Mint);
        player.Tap("Memory");
        player.SeeColor(530, 162, Look.Mint);
    }
}
