using System.Reflection;
using Engine;

namespace Velmora.Gallery;

/// <summary>Shows a screen in the real main scene, for a player who is not there and a server that never answers.</summary>
internal static class ScreenStage
{
    /// <summary>What the player answers, by member.</summary>
    public static readonly Dictionary<string, object> Visitor = new()
    {
        ["name"] = "Mei",
        ["velmoraID"] = "b0700000000000000000beef",
        ["photoUrl"] = "avatars/mei",
        ["portrait"] = "avatars/mei",
        ["shortenedName"] = "Mei",
        ["isLocalPlayer"] = true,
        ["xp"] = 1100,
        ["iq"] = 12,
        ["country"] = "DE",
        ["AdHideRewardedTimeMinutes"] = 1,
    };

    /// <summary>The stage opened last, and its signals.</summary>
    public static Scope Scope { get; private set; } = null!;
    public static SignalBus Signals => Scope.Signals;

    public static DisplayManager Open(Action<Bindings>? others = null)
    {
        var folders = new AppFolders(Path.Combine(Path.GetTempPath(), "velmora-gallery"));
        var process = new Scope(null, CorvantaFrameworkInstaller.InstallBindings, bindings =>
            VelmoraApp.BindPlatform(bindings, folders, new MemorySecrets())
        );
        var app = new Scope(process, AppInstaller.InstallBindings, bindings =>
        {
            bindings.Instance(StandIn.For<IService>([]));
            bindings.Instance(StandIn.For<ILocalUser>(Visitor));
            bindings.Instance(StandIn.For<IConnectionManager>(new() { ["emailAddress"] = "" }));
            bindings.Instance<IIQXPManager>(new Levels());
            others?.Invoke(bindings);
        });
        Scope = MainScene.Open(app);
        return Scope.Get<DisplayManager>();
    }

    public static void Show(Type screen)
    {
        var screens = Open();
        switch (screens.FindPanel(screen))
        {
            case IAppPanel panel: screens.SetRootPanel(panel, animate: false); break;
            case Popup popup:
                if (screens.FindPanel(typeof(PvpGameSelectorPanel)) is IAppPanel games) screens.SetRootPanel(games, animate: false);
                popup.Open();
                break;
        }
    }

    /// <summary>Answers every call with nothing, or with what it was given under the member's name: a value, or a function of the arguments.</summary>
    public class StandIn : DispatchProxy
    {
        private Dictionary<string, object> _values = null!;

        public static T For<T>(Dictionary<string, object> values) where T : class
        {
            object proxy = Create<T, StandIn>();
            ((StandIn)proxy)._values = values;
            return (T)proxy;
        }

        protected override object? Invoke(MethodInfo? method, object?[]? arguments)
        {
            if (_values.TryGetValue(method!.Name.Replace("get_", ""), out var value))
                return value is Func<object?[], object?> answer ? answer(arguments!) : value;
            var type = method.ReturnType;
            if (type == typeof(Task)) return Task.CompletedTask;
            // An answer that never comes.
            if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Task<>))
                return ((dynamic)Activator.CreateInstance(typeof(TaskCompletionSource<>).MakeGenericType(type.GenericTypeArguments))!).Task;
            return type != typeof(void) && type != typeof(string) && (type.IsValueType || type.GetConstructor([]) != null)
                ? Activator.CreateInstance(type)
                : null;
        }
    }

    /// <summary>The built-in level table.</summary>
    private sealed class Levels : IIQXPManager
    {
        public IQXP[] IQXPs { get; } =
            Json.Read<VersionedIQXPMap>(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "content/records/iqxpTable.json")))!.IQXPs;
        public bool isLoaded => true;
        public string version => "0";
        // Nobody starts up on this stage.
        public bool initComplete => false;
        public event Action? onIqXpLoaded { add => value?.Invoke(); remove { } }
        public void Init() { }
        public IQXP IQXPForIQ(int index) => IQXPs[Math.Clamp(index, 0, IQXPs.Length - 1)];
        public int XPDeltaForIq(int level) => IQXPForIQ(level - 1).xp;
        public int XPTotalForIq(int level) => IQXPForIQ(level - 1).totalXP;
        public int CalculateIQForXP(int xp) => IQXPs.Last(row => row.totalXP <= xp).iq;
        public void NotifyOnInitComplete(Action<bool>? callback) { }
        public void Reset() { }
    }
}
