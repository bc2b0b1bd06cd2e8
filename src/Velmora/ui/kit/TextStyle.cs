/*
 * Defines the shared text styles, from which At derives other sizes. The condensed face has line
 * height 1 throughout, the other faces between 1.15 and 1.36.
 */
using Engine;

namespace Velmora;

/// <summary>A font with its size and line height. Titles and buttons have the condensed font, explanations the normal one.</summary>
public readonly record struct TextStyle(Face Face, float Size, float LineHeight)
{
    public static readonly TextStyle Board = new(Face.CondensedExtraBold, 156, 1),
        Hero = new(Face.CondensedExtraBold, 76, 1);
    public static readonly TextStyle Title = new(Face.CondensedExtraBold, 60, 1),
        SmallTitle = new(Face.CondensedExtraBold, 42, 1);
    public static readonly TextStyle Head = new(Face.CondensedExtraBold, 40, 1),
        Number = new(Face.CondensedExtraBold, 32, 1);
    public static readonly TextStyle BigNumber = new(Face.CondensedExtraBold, 52, 1);
    public static readonly TextStyle BigButton = new(Face.ExtraBold, 36, 1.2f),
        Button = new(Face.ExtraBold, 28, 1.2f),
        SmallButton = new(Face.ExtraBold, 22, 1.2f);
    /// <summary>
    /// Body and Strong differ only in their face, so switching between them keeps size and line
    /// height.
    /// </summary>
    public static readonly TextStyle Name = new(Face.ExtraBold, 25, 1.15f),
        Body = new(Face.Medium, 24, 1.36f),
        Strong = new(Face.Bold, 24, 1.36f);
    public static readonly TextStyle Label = new(Face.SemiBold, 21, 1.25f),
        Small = new(Face.SemiBold, 20, 1.2f);

    /// <summary>
    /// Returns a copy, so the shared style stays unchanged. Body.At(30) keeps its face and the
    /// 1.36.
    /// </summary>
    public TextStyle At(float size) => this with { Size = size };
}
