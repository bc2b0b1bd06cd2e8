using System.Numerics;

namespace Velmora;

/// <summary>The points of the race and the ski slope; their colour says what they are for.</summary>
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

    /// <summary>For templates of games where less must be hidden.</summary>
    public float PlateSize { get; set; } = 1;

    /// <summary>Height of the score and of what hangs below it.</summary>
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
