/*
 * Paints bricks and provides the stock art of a plain brick. BrickFace draws a body in one tint at
 * whatever size its node has, and the frame of the summary uses it directly. BrickArt puts a
 * BrickFace on a template node and passes it the first colour of its config.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>Body of a brick in any size, with a lower edge and a highlight, painted as one picture.</summary>
public sealed class BrickFace : PaintedGraphic
{
    private const float Gap = 2,
        Corner = 11,
        Lip = 7;

    /// <summary>
    /// Multiplied with the tint, so the lower edge is a darker tone of the same colour.
    /// </summary>
    private static readonly Rgba Shade = "#BFB0B0";

    private Rgba _tint = Rgba.White;

    public BrickFace() => Hits = false;

    public Rgba Tint
    {
        get => _tint;
        set
        {
            if (_tint == value)
                return;
            _tint = value;
            Repaint();
        }
    }

    /// <summary>
    /// Equal for faces of the same tint. Apart from the tint, Paint depends only on constants and
    /// the size it is given.
    /// </summary>
    protected override object Look => (typeof(BrickFace), _tint);
    protected override bool PaintsApart => true;

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        // The dark shape comes first at full height. The tinted one covers it except for the
        // lowest 7 units, which remain as the edge. A brick of 100 x 50 gets shapes of 96 x 46 and
        // 96 x 39.
        using var paint = new SKPaint { IsAntialias = true, Color = (_tint * Shade).ToSkColor() };
        canvas.DrawRoundRect(Gap, Gap, width - 2 * Gap, height - 2 * Gap, Corner, Corner, paint);
        paint.Color = _tint.ToSkColor();
        canvas.DrawRoundRect(Gap, Gap, width - 2 * Gap, height - 2 * Gap - Lip, Corner, Corner, paint);
        paint.Color = SKColors.White.WithAlpha(128);
        canvas.DrawRoundRect(10, 7, width - 20, 4, 2, 2, paint);
    }
}

/// <summary>Stock look of a plain brick, in the player's colour.</summary>
public sealed class BrickArt : ConfigurableMinigameAsset<MultiTintableMinigameAsset.Config>, IMultiTintable
{
    public const string Key = "BB_Brick_Flat";

    private BrickFace _face = null!;

    public Rgba Tint => _face.Tint;
    public bool HasTintTargets => true;

    public List<Rgba> GetColors() => [.. config?.tintColors ?? []];

    public void SetColors(List<Rgba> colors)
    {
        config ??= new();
        config.tintColors = [.. colors];
        // Only the first colour is visible, but the config keeps them all. An empty list gives
        // white.
        _face.Tint = colors.Count > 0 ? colors[0] : Rgba.White;
    }

    public override Task ProcessConfig()
    {
        // Applies the stored colours to the face, and creates a config if there is none.
        SetColors(GetColors());
        return Task.CompletedTask;
    }

    [Template(Key)]
    private static Node Build()
    {
        var node = new Node(Key);
        node.Box.Size = new(100, 50);
        var art = node.Add<BrickArt>();
        art._face = node.Add<BrickFace>();
        art.DetectSpriteRenderers();
        return node;
    }
}
