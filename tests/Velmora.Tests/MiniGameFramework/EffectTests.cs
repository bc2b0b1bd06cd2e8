/*
 * Checks visual helpers by their measurable results: mesh corners, box sizes, child counts and
 * callbacks. Each test puts a component on a node, steps the host for a chosen time and compares
 * numbers, so nothing is judged by rendered pixels.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class EffectTests : TestApp
{
    /// <summary>
    /// Each colour adds a row of two corners, and each gap between rows two triangles. Four colours
    /// give 8 corners and 3 * 2 = 6 triangles, while a single colour has no gap to fill.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(1, 2, 0)]
    [InlineData(2, 4, 2)]
    [InlineData(4, 8, 6)]
    public void A_gradient_mesh_has_two_corners_per_colour_and_two_triangles_between_colours(int keys, int corners, int triangles)
    {
        var node = new Node("Sky");
        node.Box.Size = new(10, 20);
        // The keys lie at 0, 0.5, 1 and 1.5. In a centred box 20 high, the second is at -10 + 0.5
        // * 20 = 0. The fourth would be at 20 but is held at the upper edge, 10.
        node.Add<GradientMesh>().Setup(new Gradient(Enumerable.Range(0, keys).Select(i => new ColourKey(Rgba.White, i / 2f))));
        var mesh = node.Get<Mesh>()!;
        Assert.Equal((corners, 3 * triangles), (mesh.Vertices.Count, mesh.Triangles.Count));
        if (keys < 2)
            return;
        Assert.Equal(new Vector2(-5, -10), mesh.Vertices[0]);
        Assert.Equal(new Vector2(5, keys == 2 ? 0 : 10), mesh.Vertices[^1]);
    }

    [Theory]
    [InlineData(true, false, 6, 12)]
    [InlineData(true, true, 12, 12)]
    [InlineData(false, false, 6, 12)]
    public void A_rectangle_covers_the_view_of_the_camera(bool relative, bool square, float width, float height)
    {
        var world = new Node("World");
        // A size of 5 is half the height, so the view is 10 high, and the viewport makes it half
        // as wide, 5. An overflow of 0.2 gives 6 by 12, and the square takes the longer side, 12
        // by 12.
        var camera = new Node("Camera", world).Add<Camera>();
        (camera.Size, camera.Viewport) = (5, new(0, 0, Renderer.Height * 0.5f / Renderer.Width, 1));
        camera.Node.Position = new(3, 4);
        var ground = new Node("Ground", world);
        var stretch = ground.Add<RectTransformCameraStretch>();
        (stretch.Overflow, stretch.EnvelopeAsSquare, stretch.AccountForRelativeScale) = (0.2f, square, relative);
        ground.Box.Size = new(1);
        // Without a camera the box must keep its size of 1.
        Host.Step();
        Assert.Equal(new Vector2(1), ground.Box.Size);
        stretch.SetTargetCamera(camera);
        Host.Step(2);
        Assert.True(Vector2.Distance(new(3, 4), ground.Position) < 0.001f);
        Assert.Equal(width, ground.Box.Width, 3);
        Assert.Equal(height, ground.Box.Height, 3);
    }

    [Fact]
    public void A_trail_flickers_and_reaches_its_target()
    {
        var node = new Node("Comet");
        var trail = node.Add<Trail>();
        node.Add<TrailFlicker>().Trail = trail;
        var flips = 0;
        // The previous state is updated after each frame, so the loop counts changes in both
        // directions. The accepted range allows for changes that fall close to a frame boundary.
        for (var (i, was) = (0, trail.Emitting); i < 60; i++, was = trail.Emitting)
        {
            Host.Step();
            if (trail.Emitting != was)
                flips++;
        }
        Assert.InRange(flips, 9, 11);

        var spawner = new Node("Spawner").Add<ParticleTrailSpawner>();
        var arrived = 0;
        spawner.CreateAndAnimateTrail(new(0, 0), new(100, 200), Rgba.White, 20, () => arrived++);
        // The trail is still under way at 0.3 and has arrived by 0.4. The callback runs once, and
        // the trail's node is removed from the spawner.
        Host.StepFor(0.3);
        Assert.Equal(0, arrived);
        Host.StepFor(0.1);
        Assert.Equal(1, arrived);
        Assert.Empty(spawner.Node.Children);
    }

    [Fact]
    public void A_burst_ends_after_its_delay_and_duration()
    {
        var source = new Node("Answer");
        var burst = source.Add<ParticlesBurst>();
        // Delay and duration add up to 0.5. The effect therefore still exists at 0.45 and is gone
        // at 0.55.
        burst.AnimateParticleFX(source, 0.2f, 0.3f, 300, true);
        Host.StepFor(0.45);
        Assert.Single(source.Children);
        Host.StepFor(0.1);
        Assert.Empty(source.Children);
    }

    [Fact]
    public void A_ground_is_loaded_again_only_if_its_sprite_changes()
    {
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var load = scope
            .Get<ConfigurableMinigameAssetManager>()
            .Create<CarRacingBackground>(new() { key = CarRacingBackground.Key }, null)
            .Submit();
        Assert.True(Host.StepWhileWaiting(() => load.IsCompleted));
        var picture = load.Result!.Node.Get<TiledPicture>()!;
        Assert.NotNull(picture.Sprite);
        Assert.Equal("{}", Json.Write(new MinigameAssetConfig()));
        // The cleared sprite serves as a marker: loading again would fill it. It stays null and
        // the task is complete at once, so an unchanged configuration does no work.
        picture.Sprite = null;
        Assert.True(load.Result.ProcessConfig().IsCompleted);
        Assert.Null(picture.Sprite);
    }

    [Fact]
    public void A_layout_element_gets_the_width_of_its_text()
    {
        var text = new Node("Name").Add<DynamicLayoutText>();
        text.Node.Add<Label>().Size = 20;
        text.text = "ab";
        var narrow = text.SizeControl!.PreferredWidth;
        text.text = "abababab";
        Assert.Equal("abababab", text.text);
        // Eight letters should be about four times as wide as two. The margin allows for spacing
        // that does not grow exactly with the text.
        Assert.InRange(text.SizeControl.PreferredWidth, 3.5f * narrow, 4.5f * narrow);
    }
}
