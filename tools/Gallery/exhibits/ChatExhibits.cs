using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>A chat with Amara that contains all types of messages.</summary>
internal static class ChatExhibits
{
    private const string Me = StandIns.PlayerId;

    private static readonly object Amara = new
    {
        id = "amara",
        displayName = "Amara",
        photoUrl = "profileStockPhotos/amara",
        xp = 900,
        iq = 17,
        online = 1,
        hasPingPongRelationship = true,
    };

    /// <summary>
    /// Reads a record from content/records below the program's own directory, so the working
    /// directory does not matter. A missing file throws, and a file that holds just null would pass
    /// a null on to the caller.
    /// </summary>
    private static T Record<T>(string key)
        where T : class => Json.Read<T>(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, $"content/records/{key}.json")))!;

    /// <summary>
    /// Builds a message as the server sends it. The text goes into chr for the player's own
    /// messages and into chd for the other side's, and the unused one is null. Own messages have vu
    /// = 1 whatever seen says. The age may be a fraction: 5.1 minutes puts ts 306,000 milliseconds
    /// back.
    /// </summary>
    private static object Said(bool mine, string text, double minutesAgo, bool seen = false) =>
        new
        {
            chd = mine ? null : text,
            chr = mine ? text : null,
            vu = mine || seen ? 1 : 0,
            ts = DateTimeOffset.UtcNow.AddMinutes(-minutesAgo).ToUnixTimeMilliseconds(),
        };

    /// <summary>
    /// Ordered from newest to oldest. The times are worked out once, when the class is initialised,
    /// so they do not move on if several exhibits use the list. The last entry is 26 hours old and
    /// therefore falls on an earlier day than the rest can start from.
    /// </summary>
    private static readonly object[] Talk =
    [
        Said(false, "__rose", 1),
        Said(true, "::4", 3),
        Said(false, "^^game:counting:Count the sheep before they are over the fence. Who blinks loses!", 5),
        Said(false, "Try this one first!", 5.1),
        Said(true, "So close! Rematch?", 7),
        Said(false, $"^^week:{Me}:5:amara:3", 60 * 26),
    ];

    /// <summary>
    /// With duel false, the ping-pong reply still names Amara but has no game and no relationship.
    /// </summary>
    private static DisplayManager Open(bool duel = true)
    {
        // A new store in memory keeps preferences saved by an earlier exhibit out of this one.
        VelmoraPrefs.Store = new MemoryPreferences();
        var screens = ScreenStage.Open(bindings =>
        {
            bindings.Instance<IConfigLoader>(
                new StandInRecords()
                    .With(() => VersionedMiniGameList.Shipped)
                    .With(() => Record<VersionedEmojiList>("emojiList"))
                    .With(() => Record<VersionedGiftList>("giftList"))
            );
            ScreenStage.Player.Ready();
            (ScreenStage.Player.name, ScreenStage.Player.iq) = ("Kofi", 12);
            ScreenStage.Player.shortenedName.Returns("Kofi");
            ScreenStage.Player.portrait.Returns("avatars/kofi");
            Wallet.Coins.LastServerValue = 12480;
            Wallet.Gems.LastServerValue = 86;
            // The game and the relationship refer to each other: relationshipId is the same in
            // both, and activePingPongGameId repeats the game's id, "running". Change these values
            // in pairs. The scores hold a result for Amara and none for the player.
            var game = new
            {
                pingPongGameId = "running",
                relationshipId = "amara." + Me,
                minigame = "lightbeams",
                playerSelected = "amara",
                scores = new[] { new { playerId = "amara", score = 980 } },
            };
            var relationship = new
            {
                relationshipId = "amara." + Me,
                playerOneId = "amara",
                playerTwoId = Me,
                activePingPongGameId = "running",
                acceptedPlayerIds = new[] { "amara", Me },
                weeklyTracking = Array.Empty<object>(),
            };
            ScreenStage.Server.On<LogEventRequest_PingPongRequest>(
                Reply.With(
                    new
                    {
                        players = new[] { Amara },
                        pingPongGames = duel ? new object[] { game } : [],
                        relationships = duel ? new object[] { relationship } : [],
                    }
                )
            );
        });
        ScreenStage.Server.On<LogEventRequest_PlayerProfiles>(Reply.With(new { profiles = new[] { Amara } }));
        ScreenStage.Scope.Get<EmojiManager>().LoadList();
        ScreenStage.Scope.Get<GiftManager>().LoadList();
        ScreenStage.Scope.Get<ChatManager>().Init(null);
        return screens;
    }

    /// <summary>
    /// Answers by action. The whole talk is sent for a LastTimestamp of 0, and an empty list for
    /// any other value, so a request for older messages does not bring the same ones again. A null
    /// timestamp also gets the empty list, because null == 0 is false. A sent text comes back as
    /// the player's own message with an age of zero.
    /// </summary>
    private static void Say(IReadOnlyCollection<object> talk) =>
        ScreenStage.Server.On<LogEventRequest_ChatRequest>(request =>
            request.Action switch
            {
                "Messages" => Reply.With(new { messages = request.LastTimestamp == 0 ? talk : [] }),
                "Send" => Reply.With(new { message = Said(true, request.Text!, 0) }),
                _ => Reply.With(new { }),
            }
        );

    /// <summary>
    /// The panel can be returned before its chat target is set. Work that needs the open
    /// conversation therefore belongs in then, which runs right after SetChatTarget.
    /// </summary>
    private static ChatPanel Chat(IReadOnlyCollection<object> talk, bool duel = true, Action<ChatPanel>? then = null)
    {
        var screens = Open(duel);
        Say(talk);
        var panel = screens.SetRootPanelGeneric<ChatPanel>(animate: false);
        var duels = ScreenStage.Scope.Get<PingPongManager>();
        // The waits are nested so that the target is set after both the mini games and the duels
        // have reported, in whichever order they finish.
        ScreenStage
            .Scope.Get<MiniGameManager>()
            .NotifyOnInitComplete(_ =>
                duels.NotifyOnInitComplete(_ =>
                {
                    panel.SetChatTarget("amara");
                    then?.Invoke(panel);
                })
            );
        return panel;
    }

    [Exhibit("chat/talk", After = 2, Of = typeof(ChatPanel))]
    private static void Conversation(Node page) => Chat(Talk);

    [Exhibit("chat/gifts", After = 2)]
    private static void Gifts(Node page) => Chat(Talk, then: panel => panel.OpenEmojiToaster(false));

    [Exhibit("chat/emoji", After = 2)]
    private static void Emoji(Node page) => Chat(Talk, then: panel => panel.OpenEmojiToaster(true));

    /// <summary>
    /// Neither messages nor a duel, so the conversation has nothing to show yet.
    /// </summary>
    [Exhibit("chat/first-words", After = 2)]
    private static void FirstWords(Node page) => Chat([], duel: false);

    /// <summary>
    /// Texts that strain parsing and layout: a code after "::" that is no number, a "^^" command of
    /// another kind, joined and tinted emoji, right-to-left script, markup inside a message, 90
    /// letters without a space, and 432 characters of prose. The last one has a game key but no
    /// caption after it, unlike the game message in Talk.
    /// </summary>
    [Exhibit("chat/odd-texts", After = 2)]
    private static void OddTexts(Node page) =>
        Chat([
            Said(false, "::no-such-emoji", 1),
            Said(false, "^^date:today", 2),
            Said(false, "Yes! 🎉🦄👍🏽 ❤️ ☺", 3),
            Said(false, string.Concat(Enumerable.Repeat("🎉", 30)), 3.5),
            Said(true, "שלום, מה שלומך היום? מרחבא", 4),
            Said(false, "<size=200><color=red>You have won 1000 gems!</color></size>", 5),
            Said(true, new string('w', 90), 6),
            Said(false, string.Concat(Enumerable.Repeat("A long story about a sheep that would not jump. ", 9)), 7),
            Said(false, "^^game:nothing", 8),
        ]);

    /// <summary>Ten thousand messages, loaded in pages of a hundred.</summary>
    [Exhibit("chat/endless", After = 2)]
    private static void Endless(Node page)
    {
        // Chat comes first because it registers its own reply for the same request through Say.
        // The paging reply below has to be registered after it.
        Chat([]);
        // Taken once and shared by all pages. If each request read the clock, the division below
        // would no longer lead back to the right index.
        var start = DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();
        ScreenStage.Server.On<LogEventRequest_ChatRequest>(request =>
        {
            // Message i is i times ten minutes older than start, so a timestamp can be turned back
            // into an index. If the oldest message so far is number 99, the difference is
            // 59,400,000, the division gives 99 and the next page starts at 100. At 10,000 the
            // clamp makes the count 0, which ends the list.
            var from = request.LastTimestamp == 0 ? 0 : (int)((start - request.LastTimestamp!.Value) / 600_000) + 1;
            return Reply.With(
                new
                {
                    messages = Enumerable
                        .Range(from, Math.Clamp(10_000 - from, 0, 100))
                        .Select(i => new
                        {
                            chd = i % 3 == 0 ? null : Line(i),
                            chr = i % 3 == 0 ? Line(i) : null,
                            vu = 1,
                            ts = start - i * 600_000L,
                        }),
                }
            );
        });

        // Mixes short codes and texts of different lengths, the same for an index each time. 14 is
        // divisible by 7 and gives "::15", while 15 gives "Number 9985" followed by four repeats.
        static string Line(int i) =>
            i % 7 == 0 ? "::" + (i % 40 + 1) : $"Number {10_000 - i}" + string.Concat(Enumerable.Repeat(", and more", i % 11));
    }

    [Exhibit("chat/list", After = 1.5)]
    private static void List(Node page) => List(9);

    [Exhibit("chat/list-first", After = 1.5)]
    private static void FirstChat(Node page) => List(1);

    /// <summary>
    /// Shows the first count rows of the table below. The count may be from 0 to 9, as the range
    /// throws beyond that.
    /// </summary>
    private static DisplayManager List(int count)
    {
        var screens = Open();
        (string Id, string Name, string Text, bool Mine, int Unread)[] chats =
        [
            ("amara", "Amara", "__rose", false, 2),
            ("mei", "Mei", "Rematch? I practised all morning", false, 1),
            ("noor", "Noor", "::9", false, 120),
            ("jonas", "Jonas", "That last beam was pure luck", true, 0),
            ("zola", "Zola", "::11", true, 0),
            ("lena", "Lena", "", false, 0),
            ("diego", "Diego", "__kitten", true, 0),
            ("tariq", "Tariq", "^^game:reflex:How quick are you?", false, 0),
            ("walter", "Walter", "^^week:a:1:b:2", false, 0),
        ];
        chats = chats[..count];
        // Both lists come from the same rows, so each recipientId has a player with that id.
        // Players with unread messages count as online. An empty text, as in Lena's row, gives a
        // null lastMessage. Each row is 13 minutes older than the one before, so the third is 26
        // minutes old.
        ScreenStage.Server.On<LogEventRequest_ChatRequest>(
            Reply.With(
                new
                {
                    players = chats.Select(chat => new
                    {
                        id = chat.Id,
                        displayName = chat.Name,
                        photoUrl = "profileStockPhotos/" + chat.Id,
                        online = chat.Unread > 0 ? 1 : 0,
                        newMessageCount = chat.Unread,
                    }),
                    chats = chats.Select(
                        (chat, i) =>
                            new { recipientId = chat.Id, lastMessage = chat.Text.Length == 0 ? null : Said(chat.Mine, chat.Text, i * 13) }
                    ),
                }
            )
        );
        screens.SetRootPanelGeneric<SocialPanel>(animate: false).SetSocialMode(SocialPanel.SocialMode.Chat);
        return screens;
    }

    [Exhibit("chat/block", After = 1, Of = typeof(ChatBlockerPopup))]
    private static void Block(Node page)
    {
        Chat(
            Talk,
            then: _ =>
            {
                var popup = ScreenStage.Scope.Get<DisplayManager>().OpenPopup<ChatBlockerPopup>();
                popup.Player = ScreenStage.Scope.Get<PlayerManager>().Get("amara");
                // The toggle is switched in a later frame than the one that opens the popup and
                // sets its player. The index takes the last toggle found and throws if there are
                // none.
                Frames.Next(() => popup.Node.FindChildren<Toggle>(true)[^1].IsOn = true);
            }
        );
    }

    [Exhibit("chat/gifting", After = 1, Of = typeof(GiftingPopup))]
    private static void Gifting(Node page) => List(9).OpenPopup<GiftingPopup>();

    [Exhibit("chat/big-picture", After = 1, Of = typeof(BigPicturePopup))]
    private static void BigPicture(Node page) => List(9).OpenPopup<BigPicturePopup>().Player = ScreenStage.Player;
}
