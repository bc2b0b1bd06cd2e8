namespace Velmora;

/// <summary>Shows points one after another if many are earned at once. Each appears beside the hero's current position.</summary>
public sealed class PointsInTurn
{
    private const float Apart = 0.15f;

    private readonly Queue<(int Points, bool IsBonus)> _waiting = [];
    private double _next;

    public void Add(int points, bool isBonus) => _waiting.Enqueue((points, isBonus));

    public void Clear() => _waiting.Clear();

    /// <summary>The next points to place and play. Null if none are due.</summary>
    public CarRacingPointsVfx? Next(PointsDisplayManager? effects)
    {
        if (_waiting.Count == 0 || App.Clock.Time < _next)
            return null;
        var (points, isBonus) = _waiting.Dequeue();
        _next = App.Clock.Time + Apart;
        if (effects?.GetPooledObject(CarRacingPointsVfx.TemplateKey) is not CarRacingPointsVfx bubble)
            return null;
        bubble.SetIsBonus(isBonus).SetPointsValue(points);
        return bubble;
    }
}
