namespace Velmora;

/// <summary>The squid itself: it spreads, pushes and glides on with each stroke, and sees stars after a bump.</summary>
public sealed class SquidArt : Component
{
    public const string Stock = "Squid_001";

    private const float StrokeTime = 0.5f, DazedTime = 0.8f;

    private static readonly string[] Stroking = ["squid/hero-2", "squid/hero-3", "squid/hero-4", "squid/hero-1"];

    private SpritePicture _picture = null!;
    private double _since = double.NegativeInfinity;
    private bool _dazed;

    public void Stroke() => (_since, _dazed) = (App.Clock.Time, false);

    public void Bump() => (_since, _dazed) = (App.Clock.Time, true);

    protected override void OnFrame()
    {
        var time = App.Clock.Time - _since;
        var key = _dazed && time < DazedTime
            ? "squid/hero-bumped"
            : Stroking[(int)Math.Min(time / StrokeTime * Stroking.Length, Stroking.Length - 1)];
        if (_picture.Key != key) _picture.Key = key;
    }

    [Template(Stock)]
    private static Node Build()
    {
        var node = PictureAsset.New("squid/hero-1");
        node.Add<SquidArt>()._picture = node.Get<PictureAsset>()!.Picture;
        return node;
    }
}
