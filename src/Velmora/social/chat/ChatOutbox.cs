namespace Velmora;

/// <summary>
/// Messages on their way to the server: one after the other until each is answered, also when the line breaks or the game is
/// closed meanwhile, or somebody else plays here. The server knows each by an id of its own, so that none is stored twice.
/// </summary>
[Service]
public sealed class ChatOutbox : IDisposable
{
    private const int LongestPause = 8;

    public sealed class Letter
    {
        public string id = Guid.NewGuid().ToString("N"),
            sender = "",
            recipientId = "",
            text = "",
            type = "";
        public long date;
    }

    private readonly IService _service;
    private readonly ILocalUser _localUser;
    private bool _delivering,
        _ended;

    public ChatOutbox(IService service, ILocalUser localUser)
    {
        (_service, _localUser) = (service, localUser);
        // Once there was one box for all players.
        const string Shared = "unsentChat";
        foreach (var letter in Read(Shared))
            Save(letter.sender, [.. Of(letter.sender), letter]);
        VelmoraPrefs.Store.Delete(Shared);
    }

    /// <summary>An answer has come, or the first try found no line (null).</summary>
    public event Action<Letter, LogEventResponse?>? Tried;

    /// <summary>What the signed-in player still has to send to that partner, the newest first.</summary>
    public IEnumerable<Letter> To(string recipientId) =>
        Of(_localUser.velmoraID).Where(letter => letter.recipientId == recipientId).Reverse();

    public Letter Send(string recipientId, string text, string type, long date)
    {
        var letter = new Letter
        {
            sender = _localUser.velmoraID,
            recipientId = recipientId,
            text = text,
            type = type,
            date = date,
        };
        Save(letter.sender, [.. Of(letter.sender), letter]);
        Deliver();
        return letter;
    }

    /// <summary>Goes on with what is left.</summary>
    public async void Deliver()
    {
        if (_delivering)
            return;
        _delivering = true;
        var pause = 1;
        while (!_ended && Of(_localUser.velmoraID).FirstOrDefault() is { } next)
        {
            // Somebody else may just be signing in, or nobody be signed in: under another name it must not arrive.
            var reply = _service.userId == next.sender ? await Ask(next) : null;
            if (_ended)
                return;
            if (reply != null)
                Save(next.sender, Of(next.sender).Where(letter => letter.id != next.id));
            if (reply != null || pause == 1)
                Tried?.Invoke(next, reply);
            if (reply != null)
            {
                pause = 1;
                continue;
            }
            await Task.Delay(TimeSpan.FromSeconds(pause), App.Timers);
            pause = Math.Min(pause * 2, LongestPause);
        }
        _delivering = false;
    }

    public void Dispose() => _ended = true;

    private Task<LogEventResponse?> Ask(Letter letter) =>
        _service.Ask(
            new LogEventRequest_ChatRequest()
                .Set_action(nameof(ChatManager.ChatRequestAction.Send))
                .Set_text(letter.text)
                .Set_recipientId(letter.recipientId)
                .Set_lastTimestamp(0)
                .Set_messageId(letter.id)
        );

    private static string KeyOf(string player) => $"{RetryQueue.Prefix}chat_{player}";

    /// <summary>What a player still has to send, the oldest first.</summary>
    private static List<Letter> Of(string player) => Read(KeyOf(player));

    private static List<Letter> Read(string key) => Json.ReadWhatFits<List<Letter>>(VelmoraPrefs.Store.GetString(key, "[]")) ?? [];

    private static void Save(string player, IEnumerable<Letter> letters) =>
        VelmoraPrefs.Store.Set(KeyOf(player), Json.Write(letters.ToArray()));
}
