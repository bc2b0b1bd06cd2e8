/*
 * Shows points on a dark plate that rises and fades over a spot in the game world. Two movements
 * add up: OnLate keeps the root node on the projected world position, while Animate moves only the
 * plate inside it. SetWorldPosition must supply the camera, because without one the root stays
 * where it is.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Points that stay above their place in the game's world while the camera moves.</summary>
public sealed class CarRacingPointsVfx : DefaultPointsVfx
{
    public const string TemplateKey = "Injected/Effects/RacingPoints";

    private const float _animationDistance = 100;
    private static readonly Rgba _defaultColor = Look.Cream, _bonusColor = Look.Gold;
    private static readonly BoxStyle Plate = new() { Fill = Look.Well, Corner = 26, Border = 5, Shadow = Styles.SlabShadow };

    private Vector2 _worldPosition;
    private Camera? _gameCamera;

    [Template(TemplateKey)]
    private static Node Build() => Build<CarRacingPointsVfx>(chips: false);

    public CarRacingPointsVfx SetIsBonus(bool isBonus)
    {
        SetColor(isBonus ? _bonusColor : _defaultColor);
        return this;
    }

    public CarRacingPointsVfx SetWorldPosition(Vector2 worldPosition, Camera gameCamera)
    {
        (_worldPosition, _gameCamera) = (worldPosition, gameCamera);
        return this;
    }

    public override DefaultPointsVfx SetColor(Rgba color)
    {
        base.SetColor(color);
        // Starts from Plate on each call, so only the border differs between colours.
        CanvasGroup.Node.Get<Box>()!.Style = Plate with { BorderColor = color };
        return this;
    }

    // Its colour says what the points are for.
    protected override void Dress(BoxStyle style) { }

    public override Sequence Animate()
    {
        // With a duration of 2, the plate grows until 0.5, rises until 1, rests until 1.5 and
        // fades until 2.
        var quarter = AnimationDuration / 4;
        var plate = CanvasGroup.Node;
        // The effect is pooled, so undo the position and scale that the last run left on the
        // plate.
        plate.Position = Vector2.One;
        plate.Scale = Vector2.Zero;
        CanvasGroup.Alpha = 1;
        var sequence = new Sequence(Node);
        sequence.Insert(0, CanvasGroup.Fade(1, quarter));
        sequence.Insert(0, plate.ScaleTo(1, quarter));
        sequence.Insert(0, plate.MoveYTo(_animationDistance, 2 * quarter));
        sequence.Pause(quarter);
        sequence.Append(CanvasGroup.Fade(0, quarter));
        sequence.OnEnd(VfxComplete);
        return sequence;
    }

    protected override void OnLate()
    {
        if (_gameCamera is { } camera) Node.WorldPosition = camera.ToScreen(_worldPosition);
    }
}
