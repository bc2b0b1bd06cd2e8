namespace Velmora;

/// <summary>Repeats the picture on the same node over its rectangle, always in the same size.</summary>
public sealed class RawImageTiler : Component
{
    /// <summary>Pixels of the picture per unit of the rectangle.</summary>
    public float Ppu { get; set; } = 10;

    /// <summary>Changes the size a little so that whole tiles fill the height.</summary>
    public bool ForceFitHeight { get; set; }

    /// <summary>The pattern starts in the middle instead of the lower left corner.</summary>
    public bool CenterX { get; set; }
    public bool CenterY { get; set; }

    protected override void OnShow() => UpdateRawImage();

    protected override void OnResize() => UpdateRawImage();

    public void UpdateRawImage()
    {
        if (Node.Get<TexturePicture>() is not { Image: { } image } picture)
            return;
        var (size, density) = (Node.Box.CurrentSize, Ppu);
        var height = size.Y * density / image.Height;
        if (ForceFitHeight && size.Y > 0)
        {
            height = MathF.Max(1, MathF.Round(height));
            density = height * image.Height / size.Y;
        }
        var width = size.X * density / image.Width;
        picture.Repeat = true;
        picture.Window = new(CenterX ? -width / 2 : 0, CenterY ? -height / 2 : 0, width, height);
    }
}
