namespace Velmora;

/// <summary>The squid itself: it spreads, pushes and glides on with each stroke, and sees stars after a bump.</summary>
public sealed class SquidArt : Component
{
    public const string Stock = "Squid_001";

    private const float StrokeTime = 0.5f, DazedTime = 0.8f;

    private static readonly string[] Poses = ["2", "3", "4", "1", "bumped"];

    private SpritePicture _picture = null!;
    private string[] _poses = [];
    private double _since = double.NegativeInfinity;
    private bool _dazed;

    public void Stroke() => (_since, _dazed) = (App.Clock.Time, false);

    public void Bump() => (_since, _dazed) = (App.Clock.Time, true);

    protected override void OnFrame()
    {
        var time = App.Clock.Time - _since;
        var strokes = _poses.Length - 1;
        var key = _dazed && time < DazedTime ? _poses[^1] : _poses[(int)Math.Min(time / StrokeTime * strokes, strokes - 1)];
        if (_picture.Key != key) _picture.Key = key;
    }

    [Template(Stock)] private static Node BuildPink() => Build("hero");
    [Template("Squid_Mint")] private static Node BuildMint() => Build("mint");
    [Template("Squid_Honey")] private static Node BuildHoney() => Build("honey");
    [Template("Squid_Violet")] private static Node BuildViolet() => Build("violet");

    private static Node Build(string look)
    {
        var node = PictureAsset.New($"squid/{look}-1");
        var squid = node.Add<SquidArt>();
        (squid._picture, squid._poses) = (node.Get<PictureAsset>()!.Picture, [.. Poses.Select(pose => $"squid/{look}-{pose}")]);
        return node;
    }
}
