/*
 * Shows the squid by swapping one picture between five poses. Stroke and Bump only note the time
 * and kind of the last event, so the later call wins. OnFrame derives the pose from these and the
 * clock.
 */
namespace Velmora;

/// <summary>The squid: it moves with each stroke, is dazed after a bump, and lets its arms drift in between.</summary>
public sealed class SquidArt : Component
{
    public const string Stock = "Squid_001";

    private const float PoseTime = 0.125f,
        DriftTime = 0.42f,
        DazedTime = 0.8f;

    /// <summary>Two poses of a stroke, two between which the arms drift, and the dazed one.</summary>
    private static readonly string[] Poses = ["2", "3", "4", "1", "bumped"];

    private SpritePicture _picture = null!;
    private string[] _poses = [];
    /// <summary>
    /// Makes the elapsed time infinite, so the squid drifts until the first stroke or bump.
    /// </summary>
    private double _since = double.NegativeInfinity;
    private bool _dazed;

    public void Stroke() => (_since, _dazed) = (App.Clock.Time, false);

    public void Bump() => (_since, _dazed) = (App.Clock.Time, true);

    protected override void OnFrame()
    {
        var time = App.Clock.Time - _since;
        var drift = 2 + (int)(App.Clock.Time / DriftTime % 2);
        // These are indexes into _poses. A stroke shows 0 and then 1 for 0.125 seconds each: after
        // 0.2 seconds, 0.2 / 0.125 = 1.6 is cut to 1. From 0.25 seconds on it drifts.
        var pose = _dazed
            ? time < DazedTime
                ? 4
                : drift
            : time < 2 * PoseTime
                ? (int)(time / PoseTime)
                : drift;
        var key = _poses[pose];
        if (_picture.Key != key)
            _picture.Key = key;
    }

    [Template(Stock)]
    private static Node BuildPink() => Build("hero");

    [Template("Squid_Mint")]
    private static Node BuildMint() => Build("mint");

    [Template("Squid_Honey")]
    private static Node BuildHoney() => Build("honey");

    [Template("Squid_Violet")]
    private static Node BuildViolet() => Build("violet");

    private static Node Build(string look)
    {
        var node = PictureAsset.New($"squid/{look}-1");
        var squid = node.Add<SquidArt>();
        (squid._picture, squid._poses) = (node.Get<PictureAsset>()!.Picture, [.. Poses.Select(pose => $"squid/{look}-{pose}")]);
        return node;
    }
}
