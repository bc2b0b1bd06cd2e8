using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>Shows a screen in the real main scene, with a simulated player and server.</summary>
public static class ScreenStage
{
    /// <summary>The player of the scene that was opened last. Has played many rounds.</summary>
    public static ILocalUser Player { get; private set; } = null!;

    /// <summary>The server of the scene that was opened last. By default it never answers, so that screens keep loading.</summary>
    public static StandInServer Server { get; private set; } = null!;

    /// <summary>The scope of the scene that was opened last.</summary>
    public static Scope Scope { get; private set; } = null!;
    public static SignalBus Signals => Scope.Signals;

    /// <summary>The name of an invented player, made from the key of the portrait.</summary>
    internal static string NameOf(string face) => char.ToUpperInvariant(face[0]) + face[1..];

    /// <param name="prepare">
    /// Runs before the scene opens. Use it to change <see cref="Player"/> and to set the answers of <see cref="Server"/>.
    /// </param>
    public static DisplayManager Open(Action<Bindings>? prepare = null)
    {
        Player = NewPlayer();
        Server = new() { Answer = Neighbours };
        // The account has an email address, so the app does not offer to save it.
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
    /// Answers requests for profiles of players that are named after a portrait, such as "amara" or "kofi". Does not answer anything
    /// else. An exhibit with its own players replaces this answer.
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
        // Open popups over the list of games.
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

    /// <summary>The level table that comes with the app.</summary>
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
