using SDL;
using static SDL.SDL3;

namespace Engine;

// Position and size of the window, and how they are saved.
public sealed unsafe partial class GameWindow
{
    // Seconds. Some systems resize the window first and report afterwards that it was maximized.
    private const double SameChange = 0.5;

    private WindowPlace _place;
    private WindowPlace? _placeBefore;
    private double _moved;

    private WindowPlace Now()
    {
        int x,
            y,
            width,
            height;
        SDL_GetWindowPosition(_window, &x, &y);
        SDL_GetWindowSize(_window, &width, &height);
        return new(x, y, width, height, false);
    }

    private const SDL_WindowFlags NotItsOwnSize =
        SDL_WindowFlags.SDL_WINDOW_MAXIMIZED | SDL_WindowFlags.SDL_WINDOW_MINIMIZED | SDL_WindowFlags.SDL_WINDOW_FULLSCREEN;

    private void KeepPlace()
    {
        if ((SDL_GetWindowFlags(_window) & NotItsOwnSize) != 0)
            return;
        var now = _watch.Elapsed.TotalSeconds;
        if (now - _moved > SameChange)
            _placeBefore = _place;
        (_place, _moved) = (Now(), now);
    }

    private void ForgetLastMove()
    {
        if (_placeBefore != null && _watch.Elapsed.TotalSeconds - _moved < SameChange)
            _place = _placeBefore;
    }

    private static bool PlacesItself => SDL_GetCurrentVideoDriver() is "wayland";

    /// <summary>
    /// Window units for one of our units, by the scaling setting of the display. Window units are pixels or points, depending
    /// on the system.
    /// </summary>
    private static float UnitOf(SDL_DisplayID display)
    {
        var content = SDL_GetDisplayContentScale(display);
        var mode = SDL_GetDesktopDisplayMode(display);
        return MathF.Max(1, content / MathF.Max(1, mode == null ? 1 : mode->pixel_density));
    }

    private static List<(int, int, int, int)> Screens()
    {
        var screens = new List<(int, int, int, int)>();
        using var displays = SDL_GetDisplays();
        for (var i = 0; displays != null && i < displays.Count; i++)
        {
            SDL_Rect area;
            if (SDL_GetDisplayUsableBounds(displays[i], &area))
                screens.Add((area.x, area.y, area.w, area.h));
        }
        return screens;
    }
}
