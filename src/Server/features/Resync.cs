namespace Velmora.Server;

/// <summary>A client that lost its connection may have missed pushes. It makes this call, and each feature pushes its state again.</summary>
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
                    // When one feature fails, the others still push.
                    if (call.Alone(() => kind.TellAgain(call)) is { } failure)
                        faults.Log(failure, "The resync of " + kind.GetType().Name, call.Player);
                }
                return Reply.Done;
            }
        );
}
