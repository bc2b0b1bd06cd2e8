using System.Numerics;

namespace Velmora;

/// <summary>
/// Animates a change of content within one page like a change of pages: a screenshot of the old content stays behind while the rebuilt
/// page slides in over it.
/// </summary>
public sealed class FakeTransitioner : Component
{
    private const float SlideTime = 0.25f;

    private Node _contentRect = null!;
    private TexturePicture _screenshotImage = null!;

    /// <param name="page">Contains only the content. The screenshot lies behind that.</param>
    public static FakeTransitioner On(Node page, Node content)
    {
        var transitioner = page.Add<FakeTransitioner>();
        transitioner._contentRect = content;
        transitioner._screenshotImage = page.Fill("Screenshot").Add<TexturePicture>();
        transitioner._screenshotImage.Node.Index = 0;
        transitioner._screenshotImage.Node.On = false;
        return transitioner;
    }

    /// <param name="panelInitAction">Rebuilds the page. Called while the page is out of sight.</param>
    public void DoTransition(Action panelInitAction)
    {
        // A second call replaces a running transition.
        Tweens.KillId(this);
        Forget();
        _contentRect.Box.Place = default;
        Frames
            .End(() =>
            {
                var scale = Renderer.PixelScale;
                var size = Node.Box.Size * scale;
                _screenshotImage.Image = Picture.Of(Node, (int)MathF.Ceiling(size.X), (int)MathF.Ceiling(size.Y));
                _screenshotImage.Node.On = true;
                _contentRect.Box.Place = new(_contentRect.Box.Width, 0);
                panelInitAction();
                _contentRect.PlaceTo(Vector2.Zero, SlideTime).Id(this).OnEnd(Forget);
            })
            .In(UntilHidden);
    }

    protected override void OnHide()
    {
        Tweens.KillId(this);
        _contentRect.Box.Place = default;
        Forget();
    }

    private void Forget()
    {
        _screenshotImage.Node.On = false;
        _screenshotImage.Image?.Dispose();
        _screenshotImage.Image = null;
    }
}
