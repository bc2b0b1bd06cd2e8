/*
 * Lets the player switch sounds, music and vibration, each stored in VelmoraPrefs. Build creates
 * the three toggles, OnCreate connects them to the preferences, and OnShow copies the stored
 * values back into the toggles, so that changes made elsewhere appear at the next opening.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Switches for sound, music and vibration.</summary>
[Screen("Popups")]
public sealed class SettingsPopup : Popup
{
    /// <summary>
    /// May be null; the switches then still store their preference, and only the volume refresh is
    /// skipped.
    /// </summary>
    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    private Toggle _vibrationsToggle = null!,
        _soundFxToggle = null!,
        _musicToggle = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        _vibrationsToggle.Changed += on => VelmoraPrefs.VibrateOnInvalidEquation = on;
        _soundFxToggle.Changed += on =>
        {
            // Stored first, since RefreshSoundVolume gets no argument that tells it the new state.
            VelmoraPrefs.EnableSoundFX = on;
            _soundManager?.RefreshSoundVolume();
        };
        _musicToggle.Changed += on =>
        {
            VelmoraPrefs.EnableMusic = on;
            _soundManager?.RefreshSoundVolume();
        };
    }

    protected override void OnShow()
    {
        _vibrationsToggle.SetSilently(VelmoraPrefs.VibrateOnInvalidEquation);
        _soundFxToggle.SetSilently(VelmoraPrefs.EnableSoundFX);
        _musicToggle.SetSilently(VelmoraPrefs.EnableMusic);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<SettingsPopup>(470, out var card);
        popup.AddClose(beside: true);
        card.Text("Settings", TextStyle.Title.At(52), 48, 40, 500, 64);
        popup._soundFxToggle = Row(card, "Sounds", MaterialIconKind.VolumeHigh, 132);
        popup._musicToggle = Row(card, "Music", MaterialIconKind.MusicNote, 232);
        popup._vibrationsToggle = Row(card, "Vibration", MaterialIconKind.Vibrate, 332);
        return popup.Node;
    }

    /// <summary>
    /// Places one row with its switch. Rows are 88 high and Build sets them 100 apart, which leaves
    /// a gap of 12.
    /// </summary>
    private static Toggle Row(Node card, string text, MaterialIconKind sign, float y)
    {
        var row = card.AddRow(text, 48, y, 554, 88);
        row.Sign(sign, Look.Cream, 24, 24, 40);
        row.Text(text, TextStyle.Name, 88, 0, 340, 88);
        return row.AddSwitch(446, 20).On(row);
    }
}
