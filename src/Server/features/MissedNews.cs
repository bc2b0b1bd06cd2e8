namespace Velmora.Server;

/// <summary>A game whose line is back asks for everything that is told only when it changes.</summary>
[Service]
internal sealed class MissedNews(Lazy<IEnumerable<INews>> news) : ICalls
{
    public void AddTo(Functions functions) =>
        functions.Add(
            "GetMissedNews",
            call =>
            {
                foreach (var kind in news.Value)
                    kind.TellAgain(call);
                return Reply.Done;
            }
        );
}
