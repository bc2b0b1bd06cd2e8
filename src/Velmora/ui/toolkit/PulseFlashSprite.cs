namespace Velmora;

/// <summary>Fades a picture out, and back in with a shake, without end.</summary>
public sealed class PulseFlashSprite : Component
{
    private const float FadeTime = 1,
        ShakeTime = 0.8f;

    private (Rgba Color, System.Numerics.Vector2 Place)? _rest;

    /// <summary>The graphic that flashes; null for the one on the same node.</summary>
    public Graphic? _sprite { get; set; }

    protected override void OnShow() => StartPulseFlash();

    protected override void OnHide() => Stop();

    public void StartPulseFlash()
    {
        if ((_sprite ??= Node.Get<Graphic>()) is not { } sprite)
            return;
        Stop();
        var color = sprite.Color;
        _rest = (color, sprite.Node.Position);
        new Sequence(this)
            .Append(sprite.ColorTo(color.WithAlpha(0), FadeTime))
            .Append(sprite.ColorTo(color, FadeTime))
            .Join(sprite.Node.PunchPlace(new(10, 0), ShakeTime))
            .Loops(-1);
    }

    // Restores the original colour and position.
    private void Stop()
    {
        Tweens.Kill(this);
        if (_rest is var (color, place))
            (_sprite!.Color, _sprite.Node.Position) = (color, place);
        _rest = null;
    }
}
