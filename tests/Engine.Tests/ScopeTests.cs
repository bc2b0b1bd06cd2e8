/*
 * Checks how scopes build and connect objects: circular and optional dependencies, parent and
 * child scopes, components made from templates, factories with arguments and pooled widgets. It
 * also checks what ends when a scope, a subscription bag or a node ends. The nested classes are
 * sample bindings that record what happened to them. A test registers its templates, builds a
 * scope from binding callbacks, asks it for objects and reads those records.
 */
using System.Runtime.CompilerServices;

namespace Engine.Tests;

public sealed class ScopeTests : IDisposable
{
    private readonly AppHost _host = new();

    public void Dispose() => _host.Dispose();

    private sealed record Ping;

    private interface IGreeter
    {
        string Greet();
    }

    /// <summary>
    /// Forms a circle with Egg: the chicken receives the egg in a field and the egg receives the
    /// chicken through a method. With constructor parameters on both sides neither could be built
    /// first.
    /// </summary>
    private sealed class Chicken : IGreeter, IInitialize
    {
        [Inject]
        public Egg Egg = null!;

        /// <summary>
        /// Chosen by id as well as by type. Injection replaces the initial value although the field
        /// is private and readonly, and Greet makes the result visible.
        /// </summary>
        [Inject("coins")]
        private readonly string _currency = "";

        /// <summary>
        /// Stays null when no Version is bound, where a required member would fail.
        /// </summary>
        [Inject(Optional = true)]
        public Version? Missing = null;
        public bool EggKnewItsChicken;

        public string Greet() => _currency;

        /// <summary>
        /// Looks through the egg back at the chicken, so it records true if both sides were
        /// connected before Initialize ran.
        /// </summary>
        public void Initialize() => EggKnewItsChicken = Egg.Chicken != null!;
    }

    private sealed class Egg
    {
        public Chicken Chicken = null!;

        [Inject]
        private void Hatch(Chicken chicken) => Chicken = chicken;
    }

    private sealed class Counter : IDisposable
    {
        /// <summary>
        /// Goes up in the constructor and down in Dispose, so zero means that every instance built
        /// was also disposed.
        /// </summary>
        public static int Alive;
        public int Heard;

        /// <summary>
        /// No test binds these two parameters; the scope supplies them itself.
        /// </summary>
        public Counter(SignalBus bus, Subscriptions bag)
        {
            Alive++;
            // The handler captures this counter, so a bus that kept the handler would also keep
            // the counter in memory.
            bus.Subscribe<Ping>(() => Heard++);
            App.Timers.Every(0.1, () => Heard++).In(bag);
        }

        public void Dispose() => Alive--;
    }

    private sealed class Screen : Component
    {
        [Inject]
        public Other Other = null!;
        public bool FilledInCreate;

        /// <summary>
        /// OnCreate is the earliest hook a component has, so this shows whether injection came
        /// before it.
        /// </summary>
        protected override void OnCreate() => FilledInCreate = Other != null!;
    }

    private sealed class Other : Component
    {
        [Inject]
        public Screen Screen = null!;
    }

    [Fact]
    public void Circular_dependencies_are_injected_before_Initialize()
    {
        using var scope = new Scope(
            null,
            b =>
            {
                b.Single<Chicken>();
                b.Single<Egg>();
                b.Instance("gold", id: "coins");
            }
        );
        // Chicken was bound by its class, yet it is also found through the interface it
        // implements.
        var greeter = scope.Get<IGreeter>();
        Assert.Equal("gold", greeter.Greet());
        Assert.True(((Chicken)greeter).EggKnewItsChicken);
        Assert.Same(greeter, scope.Get<Egg>().Chicken);
        // Find answers a missing binding with null, while Get throws and names the missing id.
        Assert.Null(scope.Find<string>("lives"));
        Assert.Contains("lives", Assert.Throws<InvalidOperationException>(() => scope.Get<string>("lives")).Message);
    }

    [Fact]
    public void A_child_scope_sees_bindings_of_its_parent_but_not_the_reverse()
    {
        using var parent = new Scope(null, b => b.Single<Egg>(), b => b.Single<Chicken>(), b => b.Instance("gold", id: "coins"));
        using var child = new Scope(parent, b => b.Instance(new Version(1, 2)));
        Assert.Same(parent.Get<Egg>(), child.Get<Egg>());
        Assert.Null(parent.Find<Version>());
        // The child binds a Version, but the chicken belongs to the parent and is injected from
        // there, so its optional field stays empty.
        Assert.Null(child.Get<Chicken>().Missing);
        Assert.Same(child, child.Get<Scope>());
    }

    [Fact]
    public void Finished_timers_are_removed_from_open_subscriptions()
    {
        using var bag = new Subscriptions();
        var rung = 0;
        App.Timers.Every(0.1, () => rung++).In(bag);
        for (var i = 0; i < 1000; i++)
        {
            // These timers ring once and are over within a frame or so. If the bag kept them, it
            // would hold about a thousand entries at the end.
            App.Timers.After(0.01, () => { }).In(bag);
            _host.Step();
        }
        Assert.InRange(bag.Count, 1, 20);
        rung = 0;
        _host.StepFor(0.5);
        // Half a second holds five rings of 0.1 seconds; one more or less allows for where the
        // frames fall.
        Assert.InRange(rung, 4, 6);
        bag.Dispose();
        _host.StepFor(0.5);
        // The same range after another half second: a timer that survived the bag would have
        // brought the count to about ten.
        Assert.InRange(rung, 4, 6);
    }

    [Fact]
    public void Screens_can_inject_each_other_before_OnCreate()
    {
        Templates.Register(
            "Panels/Screen",
            () =>
            {
                var node = new Node();
                // The component sits below the template's root, so the scope has to search the
                // whole new tree for it.
                new Node("deep", node).Add<Screen>();
                return node;
            }
        );
        using var scope = new Scope(
            null,
            b =>
            {
                b.FromTemplate<Screen>("Panels/Screen");
                b.Component<Other>("Helper");
            }
        );
        var screen = scope.Get<Screen>();
        // Both components need each other, so OnCreate has to wait until both exist and are
        // connected.
        Assert.True(screen.FilledInCreate);
        Assert.True(screen.ActiveAndEnabled);
        Assert.Equal("Screen/deep", screen.Node.Path);
        Assert.Equal("Helper", scope.Get<Other>().Node.Path);
        Assert.Same(screen, scope.Get<Other>().Screen);
        // One root for each component, so following the circle made no second copy.
        Assert.Equal(2, _host.Scenes.Active.Roots.Count);
    }

    [Fact]
    public void A_binding_for_one_class_is_hidden_from_others()
    {
        Templates.Register(
            "Panels/Intro",
            () =>
            {
                var node = new Node();
                node.Add<Other>();
                return node;
            }
        );
        using var scope = new Scope(
            null,
            b =>
            {
                // Limits the binding to injection into Screen. A direct request to the scope does
                // not see it.
                b.FromTemplate<Other>("Panels/Intro", onlyFor: typeof(Screen));
                b.Component<Screen>();
            }
        );
        Assert.NotNull(scope.Get<Screen>().Other);
        Assert.Null(scope.Find<Other>());
    }

    [Fact]
    public void Reloading_leaves_no_objects_behind()
    {
        // Outlives the reloads and declares the signal. Subscriptions left behind here would keep
        // old scopes in memory.
        using var process = new Scope(null, b => b.Signal<Ping>());
        var old = new List<WeakReference>();
        for (var i = 0; i < 10; i++)
            old.Add(Reload(process));
        Assert.Equal(0, Counter.Alive);
        _host.Step(2);
        Assert.Empty(_host.Scenes.Active.Roots);
        process.Signals.Fire<Ping>();
        // Two collections with the finalizers in between, because objects with a finalizer are
        // freed in the pass after it has run.
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
        // One survivor is tolerated; a leak repeated by each of the ten reloads fails clearly.
        Assert.True(old.Count(gone => gone.IsAlive) <= 1, "old scopes are still held");
    }

    /// <summary>
    /// Must not be inlined: the locals have to vanish with this method's stack frame, or they could
    /// keep the objects alive while the caller collects garbage.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private WeakReference Reload(Scope process)
    {
        var app = new Scope(
            process,
            b =>
            {
                b.Single<Counter>(eager: true);
                b.Component<Other>();
                b.Component<Screen>();
            }
        );
        var main = new Scope(app);
        main.Get<Screen>();
        var counter = app.Get<Counter>();
        // Fired in the innermost scope, heard by a counter in the middle one, for a signal
        // declared in the outermost one.
        main.Signals.Fire<Ping>();
        _host.StepFor(0.1);
        // Two is one signal plus one tick of the 0.1 second timer.
        Assert.Equal((1, 2), (Counter.Alive, counter.Heard));
        app.Dispose();
        _host.StepFor(0.2);
        // In 0.2 seconds a living timer would have added about two more.
        Assert.Equal(2, counter.Heard);
        return new(counter);
    }

    /// <summary>
    /// The id comes from the caller of Create and the egg from the scope.
    /// </summary>
    private sealed class Player(string id, Egg egg)
    {
        public string Id => id;
        public Egg Egg => egg;

        public sealed class Factory : Factory<string, Player>;
    }

    private sealed class Row : AbstractInjectableWidget
    {
        public int Resets;

        [Inject]
        public SignalBus Signals = null!;

        public override void Reset() => Resets++;

        public sealed class Factory : WidgetFactory<Row>;
    }

    [Fact]
    public void Factories_combine_arguments_with_bindings()
    {
        using var scope = new Scope(
            null,
            b =>
            {
                b.Factory<Player.Factory>();
                b.Instance(new Egg());
            }
        );
        var player = scope.Get<Player.Factory>().Create("p1");
        Assert.Equal("p1", player.Id);
        Assert.Same(scope.Get<Egg>(), player.Egg);
    }

    [Fact]
    public void Widgets_return_to_their_pool_and_are_reused()
    {
        Templates.Register(
            "Widgets/Row",
            () =>
            {
                var node = new Node();
                node.Add<Row>();
                return node;
            }
        );
        // Being switched off, this parent keeps the idle rows below it inactive.
        var idle = new Node("idle") { On = false };
        var list = new Node("list");
        using var scope = new Scope(null, b => b.Factory<Row.Factory>("Widgets/Row", ahead: 2, idleParent: idle));
        var rows = scope.Get<Row.Factory>();
        Assert.Equal((2, 2), (rows.NumInactive, idle.Children.Count));

        var row = rows.Create(list);
        Assert.True(row.ActiveAndEnabled && row.Node.Parent == list && row.Signals != null!);
        var ended = 0;
        // Ends when the row goes back to its pool, so a subscription made for one use does not
        // reach into the next.
        row.UntilRebound.Add(R3.Disposable.Create(() => ended++));
        row.Node.Name = "renamed";
        row.Node.Scale = new(2, 2);
        // An empty row is hidden until its answer arrives.
        row.Node.On = false;
        var answer = new Latest(row).Begin();
        row.Dispose();
        // The second call must not put the row into the pool twice. Two idle rows, and three
        // different ones handed out later, confirm that.
        row.Dispose();
        Assert.True(answer.Stale);
        Assert.Equal((2, 1), (row.Resets, ended));
        Assert.Equal((2, "idle/Row"), (rows.NumInactive, row.Node.Path));

        // Two rows come from the pool and the third has to be built. The changed name, scale and
        // visibility must not carry over.
        var again = new[] { rows.Create(list), rows.Create(list), rows.Create(list) };
        Assert.Equal(3, again.Distinct().Count());
        Assert.Equal(1, again[0].Node.Scale.X);
        Assert.Equal(3, rows.NumActive);

        // Widgets on a destroyed screen must leave the pool's list of active ones.
        list.DestroyNow();
        Assert.Equal(0, rows.NumActive);
    }

    [Fact]
    public void A_missing_template_gives_null_or_a_plain_screen()
    {
        using var scope = new Scope(
            null,
            b =>
            {
                b.FromTemplate<Other>("Panels/Nowhere");
                // Needed because Other requires a Screen, even though its own template is missing.
                b.Component<Screen>();
            }
        );
        Assert.Null(scope.Instantiate("Panels/Nowhere"));
        // The binding falls back to a plain node, unlike Instantiate, which gives null.
        Assert.True(scope.Get<Other>().ActiveAndEnabled);
    }

    [Fact]
    public void A_late_answer_is_stale_after_a_newer_load_or_a_hide()
    {
        var component = new Node().Add<Bare>();
        var latest = new Latest(component);
        var first = latest.Begin();
        var second = latest.Begin();
        // The newer Begin makes the first answer stale although nothing was hidden.
        Assert.Equal((true, false), (first.Stale, second.Stale));
        component.Node.On = false;
        // Hiding is enough; no frame has to pass.
        Assert.True(second.Stale);
        component.Node.On = true;
        var third = latest.Begin();
        Assert.False(third.Stale);
        component.Node.Destroy();
        _host.Step();
        Assert.True(third.Stale);
    }

    private sealed class Bare : Component;
}
