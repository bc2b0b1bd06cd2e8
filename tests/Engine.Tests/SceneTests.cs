/*
 * Checks the life cycle of nodes and components, routines and awaits that run on the host's
 * simulated time, and the geometry of rectangles and cameras. Tests build small node trees, step
 * the host and read the result from the nodes or from the log that Recorder keeps. That log is
 * static, so a test that reads it clears it first. Parallel runs are switched off for the whole
 * assembly, because tests share such static state.
 */
using System.Numerics;
using Engine;

[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Engine.Tests;

public sealed class SceneTests : IDisposable
{
    private readonly AppHost _host = new();

    public void Dispose() => _host.Dispose();

    private sealed class Recorder : Component
    {
        public static readonly List<string> Seen = [];
        /// <summary>
        /// Set after the component is added. That is early enough on an inactive node, whose
        /// OnCreate has not run yet.
        /// </summary>
        public bool HideInCreate;

        protected override void OnCreate()
        {
            Seen.Add(Node.Name + " create");
            if (HideInCreate)
                Node.On = false;
        }

        protected override void OnShow() => Seen.Add(Node.Name + " show");

        protected override void OnStart() => Seen.Add(Node.Name + " start");

        protected override void OnHide() => Seen.Add(Node.Name + " hide");

        protected override void OnDestroy() => Seen.Add(Node.Name + " destroy");

        protected override void OnFrame()
        {
            if (Node.Name == "thrower")
                throw new InvalidOperationException("on purpose");
        }
    }

    /// <summary>
    /// Adds a canvas below its own node while that node is being destroyed, so the test also covers
    /// nodes that appear during the teardown itself.
    /// </summary>
    private sealed class LastWords : Component
    {
        protected override void OnDestroy() => new Node("late", Node).Add<CanvasLayer>();
    }

    /// <summary>
    /// Each row has a label, used as the assertion message, and an action that receives the
    /// destroyed page and its part. The last row builds a complete canvas elsewhere first and then
    /// moves it under the page.
    /// </summary>
    public static TheoryData<string, Action<Node, Node>> ComesTooLate =>
        new()
        {
            { "on the page", (page, _) => page.Add<CanvasLayer>() },
            { "in it", (page, _) => new Node("late", page).Add<CanvasLayer>() },
            { "in a part of it", (_, part) => new Node("late", part).Add<CanvasLayer>() },
            {
                "moved there",
                (page, _) =>
                    new Node("late") { Tag = "moved" }
                        .Add<CanvasLayer>()
                        .Node.SetParent(page, Keep.Local)
            },
        };

    [Theory]
    [MemberData(nameof(ComesTooLate))]
    public void Nodes_added_to_a_destroyed_page_are_never_shown(string where, Action<Node, Node> come)
    {
        var page = new Node("page");
        var part = new Node("part", page);
        part.Add<LastWords>();
        // The control: the list pattern below demands exactly one entry, so an empty render order
        // would fail as well.
        new Node("living").Add<CanvasLayer>();
        page.Destroy();
        // The teardown, including LastWords, has run after this frame, so the action works on
        // nodes that are already gone.
        _host.Step();
        come(page, part);
        Assert.True(Renderer.Order() is [{ Node.Name: "living" }], where);
    }

    [Fact]
    public void Activation_creates_the_whole_tree_before_it_shows_any_of_it()
    {
        Recorder.Seen.Clear();
        // Built while switched off, so that adding components and children creates nothing until
        // the whole tree is activated.
        var root = new Node("root") { On = false };
        root.Add<Recorder>();
        new Node("child", root).Add<Recorder>();
        Assert.Empty(Recorder.Seen);
        root.On = true;
        _host.Step();
        root.Destroy();
        // The node counts as gone right after Destroy, before the next frame.
        Assert.False(root.Exists());
        _host.Step();
        // Each phase passes through the whole tree, parent first, before the next one begins. In
        // OnShow a component can therefore count on the OnCreate of its children.
        Assert.Equal(
            [
                "root create",
                "child create",
                "root show",
                "child show",
                "root start",
                "child start",
                "root hide",
                "child hide",
                "root destroy",
                "child destroy",
            ],
            Recorder.Seen
        );
    }

    [Fact]
    public void A_node_that_deactivates_itself_in_OnCreate_does_not_create_its_children()
    {
        Recorder.Seen.Clear();
        var root = new Node("root") { On = false };
        root.Add<Recorder>().HideInCreate = true;
        new Node("child", root).Add<Recorder>();
        root.On = true;
        // No frame is stepped, so creation happens inside the assignment to On. The root is off
        // again when its OnCreate returns, so neither its own "show" nor the child's "create"
        // follows.
        Assert.Equal(["root create"], Recorder.Seen);
    }

    [Fact]
    public void Routines_start_at_once_and_continue_in_the_first_frame_after_their_wait()
    {
        var owner = new Node("owner").Add<Recorder>();
        var frames = new List<long>();
        IEnumerator<Wait> Steps()
        {
            frames.Add(_host.Clock.Frame);
            yield return Wait.Seconds(0.1);
            frames.Add(_host.Clock.Frame);
            // A wait of zero still ends in the next frame, not in the current one: 6 is followed
            // by 7.
            yield return Wait.Seconds(0);
            frames.Add(_host.Clock.Frame);
            yield return Wait.Seconds(5);
            // Ten frames are far less than five seconds, so -1 in the list would mean that the
            // wait was cut short.
            frames.Add(-1);
        }
        var routine = owner.Run(Steps());
        _host.Step(10);
        // Run executes the first part itself, in frame 0. Frame 6 is the first in which 0.1
        // seconds have passed.
        Assert.Equal([0L, 6, 7], frames);
        owner.Node.On = false;
        // Switching the node off ends the routine in the middle of its long wait.
        Assert.False(routine.Running);
    }

    [Fact]
    public async Task Awaits_resume_on_the_main_thread_with_the_frames()
    {
        var done = false;
        async Task Work()
        {
            // The delay uses the host's time provider, so it passes with stepped frames and not
            // with real time: 0.4 seconds are too few, 0.6 are enough.
            await Task.Delay(TimeSpan.FromSeconds(0.5), _host.Timers);
            Assert.True(_host.MainThread.IsCurrent);
            // Reached after the thread check has passed, so resuming on another thread would leave
            // it false.
            done = true;
        }
        var work = Work();
        _host.StepFor(0.4);
        Assert.False(done);
        _host.StepFor(0.2);
        Assert.True(done);
        await work;
    }

    [Fact]
    public void Rectangles_follow_their_parents()
    {
        var parent = new Node("parent");
        parent.Box.Size = new(200, 100);
        var child = new Node("child", parent);
        child.Box.Stretch(10);
        // A margin of 10 on each side leaves 200 - 20 by 100 - 20.
        Assert.Equal(new Vector2(180, 80), child.Box.Size);
        // Anchors are fractions of the parent, so -1 to 0 is the area one parent height below it.
        // The parent's lower edge is at -50, that area spans -150 to -50, and its middle is -100.
        // The margins stay.
        child.Box.AnchorMin = new(0, -1);
        child.Box.AnchorMax = new(1, 0);
        Assert.Equal(new Vector2(0, -100), child.WorldPosition);
        parent.Box.Size = new(400, 100);
        Assert.Equal(new Vector2(380, 80), child.Box.Size);
        parent.Scale = new(2);
        parent.Angle = 90;
        // The child's (0, -100) doubles to (0, -200), and a quarter turn takes it to (200, 0). The
        // tolerance absorbs the rounding of the rotation.
        Assert.True(Vector2.Distance(new(200, 0), child.WorldPosition) < 0.01f);
        Assert.True(Vector2.Distance(new(0, 100), child.ToLocal(Vector2.Zero)) < 0.01f);
    }

    [Fact]
    public void A_camera_centres_the_view_on_its_position()
    {
        var screen = new Node("screen");
        screen.Box.Size = new(Renderer.Width, Renderer.Height);
        var world = new Node("world", screen);
        var (car, tree) = (new Node("car", world), new Node("tree", world) { Position = new(300, 40) });
        var camera = new Node("camera", world).Add<Camera>();
        _host.Step();
        // A camera at the origin with the full viewport leaves the world where it is.
        Assert.Equal(new(300, 40), tree.WorldPosition);

        // The view is half as large, in the upper half of the screen, and follows the car.
        camera.Viewport = new(0, 0.5f, 1, 0.5f);
        car.Position = camera.Node.Position = new(100, 40);
        _host.Step();
        // The upper half of a 1540 high screen has its middle at 1540 / 4 = 385 above the centre.
        Assert.Equal(new(0, 385), car.WorldPosition);
        // The tree is 200 to the right of the camera, and the half-size view shrinks that to 100.
        Assert.Equal(new(100, 385), tree.WorldPosition);
        Assert.Equal(tree.WorldPosition, camera.ToScreen(tree.Position));
        Assert.Equal(tree.Position, camera.FromScreen(tree.WorldPosition));
        Assert.True(camera.Seen.Contains(tree.Position));

        // When the screen slides, its world moves with it.
        screen.Position = new(-750, 0);
        // No frame is stepped here, so the conversion has to use the screen's new position at
        // once.
        Assert.Equal(tree.WorldPosition, camera.ToScreen(tree.Position));
    }
}
