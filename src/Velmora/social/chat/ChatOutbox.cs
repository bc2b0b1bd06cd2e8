namespace Velmora;

/// <summary>
/// Sends messages one by one and retries each until the server answers. Unsent messages are stored for each player, so they survive a
/// lost connection, a restart and another sign-in. Each has its own id, so the server stores none twice.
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
        // Older versions stored one outbox for all players.
        const string Shared = "unsentChat";
        foreach (var letter in Read(Shared))
            Save(letter.sender, [.. Of(letter.sender), letter]);
        VelmoraPrefs.Store.Delete(Shared);
    }

    /// <summary>Fires when the server has answered, and when the first attempt has failed (null).</summary>
    public event Action<Letter, LogEventResponse?>? Tried;

    /// <summary>Unsent messages of the signed-in player to that partner, newest first.</summary>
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

    /// <summary>Sends all stored messages.</summary>
    public async void Deliver()
    {
        if (_delivering)
            return;
        _delivering = true;
        var pause = 1;
        while (!_ended && Of(_localUser.velmoraID).FirstOrDefault() is { } next)
        {
            // Send only as the message's own sender: another player may be signing in.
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

    /// <summary>Unsent messages of a player, oldest first.</summary>
    private static List<Letter> Of(string player) => Read(KeyOf(player));

    private static List<Letter> Read(string key) => Json.ReadWhatFits<List<Letter>>(VelmoraPrefs.Store.GetString(key, "[]")) ?? [];

    private static void Save(string player, IEnumerable<Letter> letters) =>
        VelmoraPrefs.Store.Set(KeyOf(player), Json.Write(letters.ToArray()));
}
