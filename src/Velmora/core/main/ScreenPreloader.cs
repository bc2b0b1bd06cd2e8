namespace Velmora;

/// <summary>
/// Makes the screens that mostly come next, one at a time while the present one rests: opened for the first time they come as fast
/// as ever after.
/// </summary>
public sealed class ScreenPreloader : Component
{
    private const float Rest = 0.2f;

    private static readonly Type[] Next =
    [
        .. Marked<ScreenAttribute>.InApp.Where(screen => screen.Mark.Ahead).Select(screen => screen.Type),
    ];

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    protected override void OnStart() => Run(MakeAll());

    private IEnumerator<Wait> MakeAll()
    {
        while (_displayManager.CurrentPanel == null)
            yield return Wait.Frame;
        foreach (var screen in Next)
        {
            do yield return Wait.Seconds(Rest);
            while (App.Host.Pointers.Touches.Count > 0 || _displayManager.CurrentPanel is { } panel && Tweens.Any(panel.gameObject));
            _displayManager.FindPanel(screen);
        }
    }
}
