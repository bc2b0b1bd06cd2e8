/*
 * Points to the camera button on the local player's profile when FTUE_Photo would be due; a
 * profile whose Player is null counts as the local one.
 */
namespace Velmora;

/// <summary>Shows on the player's own profile where to add a photo.</summary>
public sealed class FTUE_Photo2 : GuidedStep
{
    private RaisedButton _camera = null!;

    public FTUE_Photo2() => overlayType = OverlayTypes.FTUE_UploadPhoto2;

    public override bool shouldShow =>
        base.shouldShow && FTUE_Photo.IsDue(_localUser) && rootPanel is FullPlayerProfilePanel { Player: null or { isLocalPlayer: true } };

    protected override void OnCreate()
    {
        base.OnCreate();
        Other.Clicked += HidePanel;
    }

    protected override void PresentOverlay()
    {
        // Showing the step already uses up the request for this level, whichever way the player
        // then closes it.
        FTUE_Photo.PutOff(_localUser, point: true);
        base.PresentOverlay();
        Say("Show your face!", "A tap on the camera adds a photo.", other: "Later");
        PointAt(_camera, 62, -70);
    }

    public static void On(Node page, RaisedButton camera) => On<FTUE_Photo2>(page)._camera = camera;
}
