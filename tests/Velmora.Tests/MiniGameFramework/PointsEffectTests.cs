/*
 * Checks the flying point effects, the limits of a game's camera and the score display on a host
 * made from the development scene. The constructor builds the app, the scope and the host, from
 * which the tests take their PointsDisplayManager. Effects come from its pool, are set up by
 * chained calls, started with Animate and then followed by stepping the app. Positions are read
 * from the nodes, so the tests see what the animation really does in a frame.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class PointsEffectTests : IDisposable
{
    private readonly AppHost _app = new();
    private readonly Scope _scope = new(null, DevSceneInstaller.InstallBindings);
    private readonly Node _host;
    private readonly PointsDisplayManager _points;

    public PointsEffectTests()
    {
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        _host = _scope.Instantiate(DevSceneInstaller.HostTemplate, screen)!;
        _host.On = true;
        _points = _host.Get<PointsDisplayManager>()!;
    }

    /// <summary>
    /// The scope goes first, while the app that its objects were created in still exists.
    /// </summary>
    public void Dispose()
    {
        _scope.Dispose();
        _app.Dispose();
    }

    [Fact]
    public void A_reused_effect_has_its_default_values()
    {
        var elsewhere = new Node("Elsewhere", _host);
        var effect = _points.GetPooledObject()!;
        var (parent, way) = (effect.Node.Parent, effect.MoveDistance);
        effect.SetParent(elsewhere).SetAnimationDuration(0.5f).SetMoveDistance(new(9, 9)).SetPointsValue(40);
        Assert.Equal(0.5f, effect.Animate().Duration);
        // Steps a little longer than the 0.5 s of the animation, after which the effect must be
        // back in the pool.
        _app.StepFor(0.6);

        // The pool has to hand out the very same object, otherwise the default values below would
        // prove nothing about resetting. The new duration of 1.83 replaces the 0.5 set before.
        Assert.Same(effect, _points.GetPooledObject());
        Assert.Equal((parent, way, 1.83f), (effect.Node.Parent, effect.MoveDistance, effect.AnimationDuration));
        Assert.Null(_points.GetPooledObject("no such effect"));
    }

    [Fact]
    public void Points_in_a_race_keep_their_world_position_while_the_camera_moves()
    {
        var world = new Node("World", _host);
        var place = new Node("Place", world) { Position = new(200, 300) };
        var camera = new Node("Camera", world).Add<Camera>();
        var effect = Assert.IsType<CarRacingPointsVfx>(_points.GetPooledObject(CarRacingPointsVfx.TemplateKey));
        effect.SetIsBonus(true).SetWorldPosition(place.Position, camera).SetPointsValue(50).Animate();
        for (var frame = 0; frame < 5; frame++)
        {
            // The camera moves before each step, and the positions are compared right after it, so
            // an effect that lags one frame behind fails.
            camera.Node.Position += new Vector2(40, 25);
            _app.Step();
            Assert.Equal(place.WorldPosition, effect.Node.WorldPosition);
        }
    }

    /// <summary>
    /// The positions lie near the left edge, the upper right and the bottom, and the long number
    /// 1500 makes the capsule wide.
    /// </summary>
    [Theory]
    [InlineData(-400, 0)]
    [InlineData(400, 900)]
    [InlineData(0, -900)]
    public void Points_stay_inside_the_screen(float x, float y)
    {
        var camera = new Node("Camera", new Node("World", _host)).Add<Camera>();
        var race = (CarRacingPointsVfx)_points.GetPooledObject(CarRacingPointsVfx.TemplateKey)!;
        race.SetWorldPosition(new(x, y), camera).SetPointsValue(1500).Animate();
        var plain = _points.GetPooledObject()!;
        plain.SetPointsValue(1500).SetStartPositionWorldSpace(new(x, y)).Animate();
        for (var frame = 0; frame < 90; frame++)
        {
            _app.Step();
            foreach (var capsule in new[] { race, plain }.Select(effect => effect.Node.Find("Capsule")!))
            {
                // Half the scaled size is added to the distance from the middle, so the whole
                // capsule has to fit and not just its centre. This is checked in every frame,
                // because the effect moves and may change its scale.
                var (middle, half) = (capsule.WorldPosition, capsule.Box.Size * capsule.Scale / 2);
                Assert.True(MathF.Abs(middle.X) + half.X <= Look.Width / 2, $"{middle} in frame {frame}");
                Assert.True(MathF.Abs(middle.Y) + half.Y <= Look.Height / 2, $"{middle} in frame {frame}");
            }
        }
    }

    [Fact]
    public void Points_at_the_same_position_are_stacked()
    {
        var camera = new Node("Camera", new Node("World", _host)).Add<Camera>();
        var effects = new List<Node>();
        for (var i = 0; i < 3; i++)
        {
            var effect = (CarRacingPointsVfx)_points.GetPooledObject(CarRacingPointsVfx.TemplateKey)!;
            // The effects start only 10 units apart, each a little above the one before.
            effect.SetWorldPosition(new(100, -200 + 10 * i), camera).SetPointsValue(500).Animate();
            effects.Add(effect.Node.Find("Capsule")!);
        }
        _app.StepFor(0.9);
        var heights = effects.Select(capsule => capsule.WorldPosition.Y).ToList();
        // The oldest effect started lowest but must end up highest, with more than 86 units
        // between neighbours. Newer points therefore push older ones upwards.
        Assert.True(heights[0] - heights[1] > 86 && heights[1] - heights[2] > 86, string.Join(", ", heights));
    }

    [Fact]
    public void The_camera_of_a_game_is_limited_to_the_game_area()
    {
        // The inset takes 154 units from the top of the game area. The camera keeps the full width
        // and the lower 0.9 of the height.
        _host.Get<GameControllerView>()!.MinigameParent.Box.InsetMax = new(0, -154);
        var game = new Node("Game", _host);
        var camera = new Node("Camera", game).Add<Camera>();
        ((MiniGameControllerScaffold)game.Add(new MiniGameControllerScaffold { _camera = camera })).Setup(_host);
        Assert.Equal(new Area(0, 0, 1, 0.9f), camera.Viewport);
    }

    [Fact]
    public void A_score_display_can_be_used_again_after_its_flight()
    {
        var node = _host.Put("Score", 100, 200, 300, 80);
        var home = node.WorldPosition;
        var display = ScoreDisplay.On(node);
        // The second pass fails if the first one leaves a changed position, scale or visibility
        // behind.
        for (var showing = 0; showing < 2; showing++)
        {
            display.Show(12345.4f, new(0, 700));
            // At 1.9 s the display is close to its target and still visible. At 2.1 s it must be
            // hidden and back at home with its normal scale.
            _app.StepFor(1.9);
            Assert.Equal(("12,345", true), (node.FindChild<Label>()!.Text, node.On));
            Assert.InRange(node.WorldPosition.Y, 680, 700);
            _app.StepFor(0.2);
            Assert.Equal((home, Vector2.One, false), (node.WorldPosition, node.Scale, node.On));
        }
    }
}
