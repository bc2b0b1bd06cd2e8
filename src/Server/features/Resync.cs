namespace Velmora.Server;

/// <summary>After a lost connection the game asks for everything that the server pushes only on changes.</summary>
[Service]
internal sealed class Resync(Lazy<IEnumerable<INews>> news, Faults faults) : ICalls
{
    public void AddTo(Functions functions) =>
        functions.Add(
            "GetMissedNews",
            call =>
            {
                foreach (var kind in news.Value)
                {
                    // One failure does not hold up the rest.
                    if (call.Alone(() => kind.TellAgain(call)) is { } failure)
                        faults.Log(failure, "Telling again by " + kind.GetType().Name, call.Player);
                }
                return Reply.Done;
            }
        );
}
