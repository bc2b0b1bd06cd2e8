namespace Velmora;

/// <summary>
/// Messages on their way to the server: one after the other until each is answered, also when the line breaks or the game is
/// closed meanwhile. The server knows each by an id of its own, so that none is stored twice.
/// </summary>
[Service]
public sealed class ChatOutbox(IService service, ILocalUser localUser) : IDisposable
{
    private const string Key = "unsentChat";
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

    private readonly List<Letter> _letters = Json.ReadWhatFits<List<Letter>>(VelmoraPrefs.Store.GetString(Key, "[]")) ?? [];
    private bool _delivering,
        _ended;

    /// <summary>An answer has come, or the first try found no line (null).</summary>
    public event Action<Letter, LogEventResponse?>? Tried;

    /// <summary>What the signed-in player still has to send to that partner, the newest first.</summary>
    public IEnumerable<Letter> To(string recipientId) =>
        _letters.Where(letter => letter.sender == localUser.velmoraID && letter.recipientId == recipientId).Reverse();

    public Letter Send(string recipientId, string text, string type, long date)
    {
        var letter = new Letter
        {
            sender = localUser.velmoraID,
            recipientId = recipientId,
            text = text,
            type = type,
            date = date,
        };
        _letters.Add(letter);
        Save();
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
        while (!_ended && _letters.Find(letter => letter.sender == localUser.velmoraID) is { } next)
        {
            var reply = await service.Ask(
                new LogEventRequest_ChatRequest()
                    .Set_action(nameof(ChatManager.ChatRequestAction.Send))
                    .Set_text(next.text)
                    .Set_recipientId(next.recipientId)
                    .Set_lastTimestamp(0)
                    .Set_messageId(next.id)
            );
            if (_ended)
                return;
            if (reply != null)
            {
                _letters.Remove(next);
                Save();
            }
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

    private void Save() => VelmoraPrefs.Store.Set(Key, Json.Write(_letters));
}
