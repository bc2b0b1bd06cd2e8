namespace Velmora;

/// <summary>Shows sprites one after another in the picture on the same node.</summary>
public sealed class FlipbookAnimation : Component
{
    private SpritePicture? _image;
    private float _elapsedTime;

    public int Fps { get; set; } = 12;

    /// <summary>True starts again after the last sprite; false keeps showing it.</summary>
    public bool Loop { get; set; } = true;
    public IReadOnlyList<Sprite> Frames { get; set; } = [];

    protected override void OnShow()
    {
        _image ??= Node.Get<SpritePicture>();
        _elapsedTime = 0;
        Show();
    }

    protected override void OnFrame()
    {
        _elapsedTime += App.Clock.Delta;
        Show();
    }

    private void Show()
    {
        if (_image == null || Frames.Count == 0)
            return;
        // A small addition, because the rounded sum of frame times may be just below the next sprite's time.
        var frame = (int)(_elapsedTime * Fps + 1e-3f);
        _image.Sprite = Frames[Loop ? frame % Frames.Count : Math.Min(frame, Frames.Count - 1)];
    }
}
