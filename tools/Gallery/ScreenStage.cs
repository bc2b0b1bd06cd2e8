using System.Reflection;
using Engine;

namespace Velmora.Gallery;

/// <summary>Shows a screen in the real main scene, for a player who is not there and a server that never answers.</summary>
internal static class ScreenStage
{
    private static readonly Dictionary<string, object> Visitor = new()
    {
        ["name"] = "Mei", ["velmoraID"] = "b0700000000000000000beef", ["photoUrl"] = "avatars/mei", ["portrait"] = "avatars/mei", ["shortenedName"] = "Mei", ["isLocalPlayer"] = true, ["xp"] = 640, ["iq"] = 12, ["country"] = "DE",
    };

    /// <summary>The signals of the stage opened last.</summary>
    public static SignalBus Signals { get; private set; } = null!;

    public static DisplayManager Open()
    {
        var folders = new AppFolders(Path.Combine(Path.GetTempPath(), "velmora-gallery"));
        var process = new Scope(null, CorvantaFrameworkInstaller.InstallBindings, bindings => VelmoraApp.BindPlatform(bindings, folders, new MemorySecrets()));
        var app = new Scope(process, AppInstaller.InstallBindings, bindings =>
        {
            bindings.Instance(StandIn.For<IService>([]));
            bindings.Instance(StandIn.For<ILocalUser>(Visitor));
            bindings.Instance(StandIn.For<IConnectionManager>([]));
            bindings.Instance(StandIn.For<IIQXPManager>([]));
        });
        var main = MainScene.Open(app);
        Signals = main.Signals;
        return main.Get<DisplayManager>();
    }

    public static void Show(Type screen)
    {
        var screens = Open();
        switch (screens.FindPanel(screen))
        {
            case IAppPanel panel: screens.SetRootPanel(panel, animate: false); break;
            case Popup popup: popup.Open(); break;
        }
    }

    /// <summary>Answers every call with nothing, or with what it was given under the member's name.</summary>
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
            if (_values.TryGetValue(method!.Name.Replace("get_", ""), out var value)) return value;
            var type = method.ReturnType;
            if (type == typeof(Task)) return Task.CompletedTask;
            // An answer that never comes.
            if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Task<>))
                return ((dynamic)Activator.CreateInstance(typeof(TaskCompletionSource<>).MakeGenericType(type.GenericTypeArguments))!).Task;
            return type != typeof(void) && type != typeof(string) && (type.IsValueType || type.GetConstructor([]) != null) ? Activator.CreateInstance(type) : null;
        }
    }
}
