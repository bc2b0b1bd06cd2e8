namespace Velmora;

/// <summary>A sheep with several poses.</summary>
public sealed class LivingSheep : Component
{
    public const string Stand = "stand",
        Blink = "blink",
        LookAround = "look",
        Eat = "eat",
        Jump = "jump",
        Sleep = "sleep",
        Startled = "startled";

    /// <summary>Poses that a sheep shows while it waits.</summary>
    public static readonly string[] Idle = [Blink, LookAround, Eat];

    public string Pose
    {
        set
        {
            if (Node.Get<SpritePicture>() is { } picture)
                picture.Key = "sheep/" + value;
        }
    }
}
