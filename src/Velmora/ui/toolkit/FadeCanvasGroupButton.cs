namespace Velmora;

/// <summary>Fades a node in or out at each click of the button on the same node.</summary>
public sealed class FadeCanvasGroupButton : Component
{
    public OpacityGroup? _target { get; set; }
    public float _fadeDuration { get; set; } = 0.25f;
    public bool _fadeIn { get; set; } = true;

    protected override void OnStart()
    {
        if (Node.Get<Button>() is { } button)
            button.Clicked += Fade;
    }

    private void Fade()
    {
        if (_target is not { } target || !target.Exists())
            return;
        Tweens.Kill(target);
        if (_fadeIn)
        {
            target.Alpha = 0;
            target.Node.On = true;
            target.FadeTo(1, _fadeDuration);
        }
        else
        {
            target.FadeTo(0, _fadeDuration).OnEnd(() => target.Node.On = false);
        }
    }
}
