using System.Numerics;

namespace Velmora;

/// <summary>Points in the racing and skiing games. The colour shows whether they are a bonus.</summary>
public sealed class CarRacingPointsVfx : WorldPointsVfx
{
    public const string TemplateKey = "Injected/Effects/RacingPoints";

    private static readonly Rgba _defaultColor = Look.Cream,
        _bonusColor = Look.Gold;
    private static readonly BoxStyle Plate = new()
    {
        Fill = Look.Well,
        Corner = 26,
        Border = 5,
        Shadow = Styles.ButtonShadow,
    };

    protected override float AnimationDistance => 100;
    protected override float Size => PlateSize;
    protected override float FreeHead => Head;

    /// <summary>Scale of the plate. Use a smaller one in games where it must not cover much.</summary>
    public float PlateSize { get; set; } = 1;

    /// <summary>Height of the score and the controls below it.</summary>
    public float Head { get; set; } = 180;

    [Template(TemplateKey)]
    internal static Node Build() => Build<CarRacingPointsVfx>(chips: false);

    public CarRacingPointsVfx SetIsBonus(bool isBonus)
    {
        SetColor(isBonus ? _bonusColor : _defaultColor);
        return this;
    }

    public CarRacingPointsVfx SetWorldPosition(Vector2 worldPosition, Camera gameCamera)
    {
        SetPlace(worldPosition, gameCamera);
        return this;
    }

    public override DefaultPointsVfx SetColor(Rgba color)
    {
        base.SetColor(color);
        CanvasGroup.Node.Get<Box>()!.Style = Plate with { BorderColor = color };
        return this;
    }

    protected override void Dress(BoxStyle style) { }
}
