using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>Shows a screen in the real main scene, before a stand-in for the player and the server.</summary>
public static class ScreenStage
{
    /// <summary>The player of the stage opened last: somebody who knows the fair.</summary>
    public static ILocalUser Player { get; private set; } = null!;

    /// <summary>The server of the stage opened last. It leaves everybody waiting until it is told otherwise.</summary>
    public static StandInServer Server { get; private set; } = null!;

    /// <summary>The stage opened last, and its signals.</summary>
    public static Scope Scope { get; private set; } = null!;
    public static SignalBus Signals => Scope.Signals;

    /// <summary>How somebody with this picture is called.</summary>
    internal static string NameOf(string face) => char.ToUpperInvariant(face[0]) + face[1..];

    /// <param name="prepare">Before the scene opens: how <see cref="Player"/> stands, what <see cref="Server"/> answers.</param>
    public static DisplayManager Open(Action<Bindings>? prepare = null)
    {
        Player = NewPlayer();
        Server = new() { Answer = Neighbours };
        // Nobody offers this player to keep the account safe.
        var account = Substitute.For<IConnectionManager>();
        account.emailAddress.Returns("mei@example.com");
        var folders = new AppFolders(Path.Combine(Path.GetTempPath(), "velmora-gallery"));
        var process = new Scope(
            null,
            CorvantaFrameworkInstaller.InstallBindings,
            bindings => VelmoraApp.BindPlatform(bindings, folders, new MemorySecrets()),
            bindings => bindings.Instance(new WebClient(new StandInPictureHost()))
        );
        var app = new Scope(
            process,
            AppInstaller.InstallBindings,
            bindings =>
            {
                bindings.Instance<IService>(Server);
                bindings.Instance(Player);
                bindings.Instance(account);
                bindings.Instance(XpLevels);
                prepare?.Invoke(bindings);
            }
        );
        Scope = MainScene.Open(app);
        Server.Signals = Signals;
        return Scope.Get<DisplayManager>();
    }

    public static readonly IIQXPManager XpLevels = new Levels();

    private static ILocalUser NewPlayer()
    {
        var player = StandIns.Player();
        (player.iq, player.photoUrl) = (12, "avatars/mei");
        if (OddNames.Name is { } odd)
        {
            player.name = odd;
            player.shortenedName.Returns(OddNames.Shortened(odd));
        }
        player.xp.Returns(1100);
        player.AdHideRewardedTimeMinutes.Returns(1);
        return player;
    }

    /// <summary>
    /// Whoever has a picture among the avatars can be met by its name: "amara", "kofi". Nothing else is answered, and an exhibit with
    /// people of its own sets its own answer.
    /// </summary>
    private static Reply Neighbours(RLData request)
    {
        var ids = request.GetString("playerIDs")?.Split(',') ?? [];
        var known = ids.Where(id => App.Content.Has("avatars/" + id)).ToList();
        return known.Count == 0
            ? Reply.Never
            : Reply.With(
                new
                {
                    profiles = known.Select(id => new
                    {
                        id,
                        displayName = NameOf(id),
                        photoUrl = "avatars/" + id,
                    }),
                }
            );
    }

    public static void Show(Type screen)
    {
        // Popups stand over the fair with all its games.
        var screens = screen.IsAssignableTo(typeof(Popup)) ? DiscoveryExhibits.Stage(12) : Open();
        switch (screens.FindPanel(screen))
        {
            case IAppPanel panel:
                screens.SetRootPanel(panel, animate: false);
                break;
            case Popup popup:
                screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
                popup.Open();
                break;
        }
    }

    /// <summary>The built-in level table.</summary>
    private sealed class Levels : IIQXPManager
    {
        public IQXP[] IQXPs { get; } =
            Json.Read<VersionedIQXPMap>(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "content/records/iqxpTable.json")))!.IQXPs;
        public bool isLoaded => true;
        public string version => "0";
        public bool initComplete => true;
        public event Action? onIqXpLoaded
        {
            add => value?.Invoke();
            remove { }
        }

        public void Init() { }

        public IQXP IQXPForIQ(int index) => IQXPs[Math.Clamp(index, 0, IQXPs.Length - 1)];

        public int XPDeltaForIq(int level) => IQXPForIQ(level - 1).xp;

        public int XPTotalForIq(int level) => IQXPForIQ(level - 1).totalXP;

        public int CalculateIQForXP(int xp) => IQXPs.Last(row => row.totalXP <= xp).iq;

        public void NotifyOnInitComplete(Action<bool>? callback) => callback?.Invoke(true);

        public void Reset() { }
    }
}
