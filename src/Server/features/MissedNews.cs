namespace Velmora.Server;

/// <summary>A game whose line is back asks for everything that is told only when it changes.</summary>
[Service]
internal sealed class MissedNews(Lazy<IEnumerable<INews>> news, Faults faults) : ICalls
{
    public void AddTo(Functions functions) =>
        functions.Add(
            "GetMissedNews",
            call =>
            {
                foreach (var kind in news.Value)
                {
                    // Nobody misses the rest for it.
                    if (call.Alone(() => kind.TellAgain(call)) is { } failure)
                        faults.Log(failure, "Telling again by " + kind.GetType().Name, call.Player);
                }
                return Reply.Done;
            }
        );
}
