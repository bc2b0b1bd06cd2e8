namespace Velmora;

/// <summary>Creates likely next screens while the current one is idle, one at a time. They then open quickly the first time too.</summary>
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
