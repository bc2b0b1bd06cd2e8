namespace Velmora;

/// <summary>A sheep that can do more than stand.</summary>
public sealed class LivingSheep : Component
{
    public const string Stand = "stand",
        Blink = "blink",
        LookAround = "look",
        Eat = "eat",
        Jump = "jump",
        Sleep = "sleep",
        Startled = "startled";

    /// <summary>What it does when nobody calls it.</summary>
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
