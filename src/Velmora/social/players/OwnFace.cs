/*
 * Keeps the local user's avatar, level and decorations current. On builds the node with a
 * PlayerDisplayWidget and takes the Avatar from it; OnShow then subscribes to profile and level
 * signals until hidden and calls Refresh. Each refresh sets face and level, but the decorations
 * are rebuilt only if the ornament keys differ from _worn.
 */
namespace Velmora;

/// <summary>The signed-in player's face with decorations and level, in the corner of the roof.</summary>
public sealed class OwnFace : Component
{
    private const float Left = 22,
        Top = 12,
        Side = 68,
        DressedScale = 0.74f,
        RoomForHats = 12;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private PlayerDisplayWidget _player = null!;
    /// <summary>
    /// Ornament keys of the last rebuild. It starts as null, which differs from the empty string
    /// for no ornaments, so the first Refresh builds even then.
    /// </summary>
    private string? _worn;

    /// <summary>The face, for taps and hints.</summary>
    public Avatar Face { get; private set; } = null!;

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player.isLocalPlayer)
                    Refresh();
            })
            .In(UntilHidden);
        _signalBus.Subscribe<LocalUserLevelUpSignal>(Refresh).In(UntilHidden);
        Refresh();
    }

    private void Refresh()
    {
        Face.Show(_localUser);
        Face.Level = _localUser.iq;
        // Rebuild the decorations only when they have changed.
        var worn = string.Join(' ', _localUser.wardrobe?.ornaments ?? []);
        if (worn == _worn)
            return;
        _worn = worn;
        // The setter ignores an unchanged player, and here it is the same object each time, so
        // UpdateUI has to be called as well.
        _player.RepresentedPlayer = _localUser;
        _player.UpdateUI();
        var dressed = worn.Length > 0;
        Node.At(Left, Top + (dressed ? RoomForHats : 0), Side, Side).Scale = new(dressed ? DressedScale : 1);
    }

    public static OwnFace On(Node roof)
    {
        var place = roof.Put("Me", Left, Top, Side, Side);
        var own = place.Add<OwnFace>();
        own._player = PlayerDisplayWidget.On(place.Put("Face", 0, 0, Side, Side));
        own.Face = own._player.Node.Get<Avatar>()!;
        return own;
    }
}
