/*
 * Moves fingers over a page with a CameraPanZoom and checks where its camera ends up. The
 * constructor builds a page of the renderer's size with a tap area, a camera and the pan and zoom
 * component, and steps once before the first touch. Pointer changes are followed by a Host step so
 * that the component can react to them. Under gives the world point below a screen point, which
 * lets a test state that a point stays under its finger.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class CameraPanZoomTests : TestApp
{
    private readonly Camera _camera;
    private readonly CameraPanZoom _view;

    public CameraPanZoomTests()
    {
        var page = new Node("Page");
        page.Box.Size = new(Renderer.Width, Renderer.Height);
        page.Add<TapArea>();
        _camera = new Node("Camera", page.Fill("World")).Add<Camera>();
        _view = page.Add<CameraPanZoom>();
        _view.SetTargetCamera(_camera);
        Host.Step();
    }

    private Vector2 Under(Vector2 screen) => _camera.FromScreen(PointerSystem.ToWorld(screen));

    private void Near(Vector2 expected, Vector2 place) => Assert.True((expected - place).Length() < 0.5f, $"{place} is not {expected}");

    [Fact]
    public void Points_under_two_fingers_stay_under_them()
    {
        Vector2 left = new(200, 800),
            right = new(400, 800);
        var (underLeft, underRight) = (Under(left), Under(right));
        Host.Pointers.PressAt(1, left);
        Host.Pointers.PressAt(2, right);
        Host.Step();
        for (var i = 1; i <= 10; i++)
        {
            Host.Pointers.MoveTo(1, left + i * new Vector2(-5, 4));
            Host.Pointers.MoveTo(2, right + i * new Vector2(5, 4));
            Host.Step();
        }
        // The fingers spread from 200 to 300 units apart, a factor of 1.5, so the size shrinks
        // from 770 to about 513. Both also rise by 40, so zooming and moving are tested together.
        Assert.Equal(770 / 1.5f, _camera.Size, 0.5f);
        Near(underLeft, Under(new(150, 840)));
        Near(underRight, Under(new(450, 840)));

        // The remaining finger continues to move the view.
        Host.Pointers.ReleaseAt(1, new(150, 840));
        Host.Step();
        Host.Pointers.MoveTo(2, new(450, 900));
        Host.Step();
        Near(underRight, Under(new(450, 900)));
    }

    [Fact]
    public void The_camera_slows_down_after_a_drag()
    {
        var place = new Vector2(375, 700);
        Host.Pointers.PressAt(0, place);
        Host.Step();
        for (var i = 0; i < 60; i++)
        {
            Host.Pointers.MoveTo(0, place += new Vector2(0, 10));
            Host.Step();
        }
        Host.Pointers.ReleaseAt(0, place);
        Host.Step();
        var from = _camera.Node.Position.Y;
        Host.StepFor(1);
        var first = from - _camera.Node.Position.Y;
        Host.StepFor(1);
        // Divides the distance covered in the second after the first by that of the first. 0.135
        // is about e^-2, which means that the speed decays exponentially at a rate of 2 per
        // second.
        Assert.Equal(0.135f, (from - first - _camera.Node.Position.Y) / first, 0.01f);
        Host.StepFor(5);
        from = _camera.Node.Position.Y;
        Host.Step(10);
        // Exact equality is needed here: the camera has to stop completely and not creep on in
        // tiny steps.
        Assert.Equal(from, _camera.Node.Position.Y);
    }

    [Theory]
    [InlineData(0f)]
    [InlineData(-1f)]
    [InlineData(float.NaN)]
    [InlineData(float.PositiveInfinity)]
    public void An_invalid_scale_is_ignored(float scale)
    {
        _view.Zoom(scale, new(100, 100));
        // These are the starting values, so the call must change neither the size nor the
        // position.
        Assert.Equal((770, Vector2.Zero), (_camera.Size, _camera.Node.Position));
    }

    [Fact]
    public void At_the_limit_of_one_axis_the_camera_still_moves_along_the_other()
    {
        _view._maxDragDistanceX = 50;
        // The camera moves against the finger, here right and up. X has to stop at 50, while Y
        // follows the drag of 100.
        Host.Drag(new(0, 0), new(-200, -100));
        Assert.InRange(_camera.Node.Position.X, 20, 50);
        Assert.InRange(_camera.Node.Position.Y, 80, 140);
    }

    /// <summary>A fast movement must not carry the camera through the middle and out on the other side.</summary>
    [Fact]
    public void Outside_its_limits_the_camera_can_only_move_back()
    {
        _view._maxDragDistanceX = 50;
        _camera.Node.Position = new(80, 0);
        Host.Pointers.PressAt(0, new(100, 800));
        Host.Step();
        Host.Pointers.MoveTo(0, new(120, 800));
        Host.Step();
        // The camera starts 30 beyond its limit. A small movement brings it part of the way back
        // and must not snap it to 50.
        Assert.InRange(_camera.Node.Position.X, 55, 79);
        Host.Pointers.MoveTo(0, new(600, 800));
        Host.Step();
        // The jump of 480 may bring the camera inside its limits, but not past the opposite one at
        // -50.
        Assert.InRange(_camera.Node.Position.X, -50, 79);
    }
}
