/*
 * Passes SDL events on to the host's pointers and keyboard, or applies them to the window itself.
 * Take receives one event and picks the first case that fits, so special keys stand before the
 * general key case. Positions go through ToScreen, which turns SDL's window coordinates into
 * screen units with y pointing up, and PlaceInputMethod calculates the same way backwards.
 * TakeText switches text input on and off, and SDL sends typed text only while it is on.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine;

// Input from mouse, fingers and keys.
public sealed unsafe partial class GameWindow
{
    private void TakeText(ITextTarget? target)
    {
        // The target is only tested for null. The caret comes from the keyboard's focus, so the
        // focus must be set before this call, or the input area is not placed.
        if (target == null)
        {
            SDL_StopTextInput(_window);
            return;
        }
        SDL_StartTextInput(_window);
        PlaceInputMethod();
    }

    /// <summary>
    /// _density turns window coordinates into pixels, then the offset and the scale are taken out.
    /// With a density of 2, _left 100 and a scale of 4, x = 250 gives (500 - 100) / 4 = 100. SDL
    /// counts y from the top, so it is subtracted from the height.
    /// </summary>
    private Vector2 ToScreen(float x, float y) => new((x * _density - _left) / _scale, Renderer.Height - (y * _density - _top) / _scale);

    private void Take(in SDL_Event e)
    {
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT:
            // The condition belongs to this label only, so a quit event always closes. A window in
            // the background closes without asking MayClose. If MayClose refuses, no case fits and
            // the event is dropped.
            case SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED when _background || MayClose():
                Close();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED or SDL_EventType.SDL_EVENT_WINDOW_HIDDEN:
                _background = true;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED
            or SDL_EventType.SDL_EVENT_WINDOW_SHOWN
            or SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED:
                _background = false;
                _lost = true;
                if (e.Type == SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED)
                    ForgetLastMove();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MOVED or SDL_EventType.SDL_EVENT_WINDOW_RESIZED:
                KeepPlace();
                break;
            case SDL_EventType.SDL_EVENT_USER:
                // Counts as a press by the user and brings the window to the front. A minimized
                // window is restored first, and the event that SDL sends for this clears
                // _background in the case above.
                _host.LastPress = _host.Clock.UtcNow;
                if ((SDL_GetWindowFlags(_window) & SDL_WindowFlags.SDL_WINDOW_MINIMIZED) != 0)
                    SDL_RestoreWindow(_window);
                SDL_RaiseWindow(_window);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_EXPOSED:
                _lost = true;
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                _host.Pointers.MoveTo(0, ToScreen(e.motion.x, e.motion.y));
                break;
            // Button gives null for side buttons, so the pattern fails and the event has no
            // effect.
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when Button(e.button.Button) is { } button:
                _host.Pointers.PressAt(0, ToScreen(e.button.x, e.button.y), button);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when Button(e.button.Button) is { } button:
                _host.Pointers.ReleaseAt(0, ToScreen(e.button.x, e.button.y), button);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                // With Shift, the wheel scrolls sideways.
                var sideways = e.wheel.x == 0 && (SDL_GetModState() & SDL_Keymod.SDL_KMOD_SHIFT) != 0;
                // A wheel that already moves sideways keeps its own direction. With Shift, turning
                // towards the user (y = -1) gives x = 1, which is to the right.
                _host.Pointers.WheelAt(
                    ToScreen(e.wheel.mouse_x, e.wheel.mouse_y),
                    sideways ? new(-e.wheel.y, 0) : new(e.wheel.x, e.wheel.y)
                );
                break;
            case SDL_EventType.SDL_EVENT_FINGER_DOWN:
                _host.Pointers.PressAt(Finger(e), Touch(e));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                _host.Pointers.MoveTo(Finger(e), Touch(e));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_UP or SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                _host.Pointers.ReleaseAt(Finger(e), Touch(e));
                break;
            // Must come before the general case, or Alt+Enter would also reach the keyboard as
            // Enter. Repeats are swallowed here, because a held key would otherwise keep switching
            // the mode back and forth.
            case SDL_EventType.SDL_EVENT_KEY_DOWN when IsFullScreenKey(e.key):
                if (!e.key.repeat)
                    SDL_SetWindowFullscreen(_window, (SDL_GetWindowFlags(_window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) == 0);
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN when e.key.key is SDL_Keycode.SDLK_PAGEUP or SDL_Keycode.SDLK_PAGEDOWN:
                // Page keys act as a wheel turned by PageNotches at the mouse, so they go to
                // whatever is under it and not to the keyboard. Up is positive, as with the wheel.
                float x,
                    y;
                SDL_GetMouseState(&x, &y);
                _host.Pointers.WheelAt(ToScreen(x, y), new(0, e.key.key == SDL_Keycode.SDLK_PAGEUP ? PageNotches : -PageNotches));
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN:
                // Ctrl and the GUI key (Command on a Mac) count as the same modifier. Keys that
                // KeyOf does not list arrive as Key.None.
                _host.Keyboard.KeyDown(
                    KeyOf(e.key.key),
                    (e.key.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0,
                    (e.key.mod & (SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_GUI)) != 0
                );
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP:
                _host.Keyboard.KeyUp(KeyOf(e.key.key));
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                // SDL owns the text and keeps it only for a short time, so it is copied into a
                // string here.
                _host.Keyboard.Type(Marshal.PtrToStringUTF8((nint)e.text.text) ?? "");
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                // The caret may have moved since TakeText placed the area, so it is placed again
                // during a composition.
                PlaceInputMethod();
                _host.Keyboard.Compose(Marshal.PtrToStringUTF8((nint)e.edit.text) ?? "");
                break;
        }
    }

    /// <summary>
    /// F11 works with any modifiers, but Return only together with Alt.
    /// </summary>
    private static bool IsFullScreenKey(in SDL_KeyboardEvent e) =>
        e.key == SDL_Keycode.SDLK_F11 || e.key == SDL_Keycode.SDLK_RETURN && (e.mod & SDL_Keymod.SDL_KMOD_ALT) != 0;

    // The input method shows its suggestions at the caret.
    private void PlaceInputMethod()
    {
        if (_host.Keyboard.Focus is not { } field)
            return;
        var caret = field.CaretArea;
        var corner = PointerSystem.ToScreen(new(caret.X, caret.Top));
        // Reverses ToScreen: with a density of 2, _left 100 and a scale of 4, x = 100 gives (400 +
        // 100) / 2 = 250. The height needs no offset, only the two factors.
        var place = new SDL_Rect
        {
            x = (int)((corner.X * _scale + _left) / _density),
            y = (int)(((Renderer.Height - corner.Y) * _scale + _top) / _density),
            w = 2,
            h = (int)(caret.Height * _scale / _density),
        };
        SDL_SetTextInputArea(_window, &place, 0);
    }

    /// <summary>
    /// SDL gives finger positions as fractions of the window from 0 to 1. They are scaled to window
    /// coordinates first, because ToScreen multiplies by _density again.
    /// </summary>
    private Vector2 Touch(in SDL_Event e) => ToScreen(e.tfinger.x * _width / _density, e.tfinger.y * _height / _density);

    // The mouse is pointer 0. Fingers have higher numbers.
    private static int Finger(in SDL_Event e) => 1 + (int)((ulong)e.tfinger.fingerID % 1000);

    // Side buttons of the mouse are ignored.
    private static PointerButton? Button(SDLButton button) =>
        button switch
        {
            SDLButton.SDL_BUTTON_LEFT => PointerButton.Left,
            SDLButton.SDL_BUTTON_RIGHT => PointerButton.Right,
            SDLButton.SDL_BUTTON_MIDDLE => PointerButton.Middle,
            _ => null,
        };

    /// <summary>
    /// Typed characters arrive as text events, so a key is needed here only if code reacts to the
    /// key itself. Both Enter keys give the same value.
    /// </summary>
    private static Key KeyOf(SDL_Keycode key) =>
        key switch
        {
            SDL_Keycode.SDLK_LEFT => Key.Left,
            SDL_Keycode.SDLK_RIGHT => Key.Right,
            SDL_Keycode.SDLK_UP => Key.Up,
            SDL_Keycode.SDLK_DOWN => Key.Down,
            SDL_Keycode.SDLK_HOME => Key.Home,
            SDL_Keycode.SDLK_END => Key.End,
            SDL_Keycode.SDLK_BACKSPACE => Key.Backspace,
            SDL_Keycode.SDLK_DELETE => Key.Delete,
            SDL_Keycode.SDLK_RETURN or SDL_Keycode.SDLK_KP_ENTER => Key.Enter,
            SDL_Keycode.SDLK_ESCAPE => Key.Escape,
            SDL_Keycode.SDLK_TAB => Key.Tab,
            SDL_Keycode.SDLK_SPACE => Key.Space,
            SDL_Keycode.SDLK_F1 => Key.F1,
            SDL_Keycode.SDLK_A => Key.A,
            SDL_Keycode.SDLK_C => Key.C,
            SDL_Keycode.SDLK_D => Key.D,
            SDL_Keycode.SDLK_V => Key.V,
            SDL_Keycode.SDLK_W => Key.W,
            SDL_Keycode.SDLK_X => Key.X,
            SDL_Keycode.SDLK_Y => Key.Y,
            SDL_Keycode.SDLK_Z => Key.Z,
            _ => Key.None,
        };
}
