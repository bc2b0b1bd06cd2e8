using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// The lists on the discovery screens. A list holds the games tagged with its key, so that a new game appears everywhere
/// it belongs by its own record; discovery.json only names the rows, tabs and genres.
/// </summary>
[Service]
internal sealed class Discovery(Catalogue catalogue) : ICalls
{
    private const int FirstPage = 10;
    private const int LargestPage = 100;

    /// <summary>More than any genre's path has. Every game is looked at for each tag, and everybody waits meanwhile.</summary>
    private const int MostTags = 10;

    /// <summary>How the game shows a list: as a row of pictures with words.</summary>
    private const int Banner = 1;

    private const string MadeByPlayers = "MadeByPlayers",
        ForYou = "ForYou",
        Featured = "featured";

    /// <summary>The featured games that do not stand on the card above the lists.</summary>
    private const string ThisWeek = "thisWeek";

    private static readonly string[] FilledByTheGame = ["Favorites", "Recent", "MyCreations", "Stock"];

    private readonly string _configuration = new StreamReader(
        typeof(Discovery).Assembly.GetManifestResourceStream("discovery.json")!
    ).ReadToEnd();

    public void AddTo(Functions functions) =>
        functions.Add("ListMinigameRequest", call => call.Request.Text("type") == "All" ? Everything(call) : Page(call));

    /// <summary>Rows, tabs and genres appear with their first game.</summary>
    private JsonObject Everything(Call call)
    {
        var data = JsonNode.Parse(_configuration)!.AsObject();
        // Each list is asked for several times, and everybody waits meanwhile.
        var known = new Dictionary<string, string[]>();
        string[] Of(string key) => known.TryGetValue(key, out var games) ? games : known[key] = [.. Games(call, key, "")];
        // A row of nearly every game there is only repeats the row of all games. Banners look different and say more.
        bool IsNearlyAll(string key) => key != MadeByPlayers && Of(key).Length * 2 > Of(ForYou).Length;

        foreach (var (name, key) in new[] { ("enabledLists", "key"), ("enabledCategories", "key"), ("enabledGenres", "tag") })
        {
            data[name]!
                .AsArray()
                .RemoveAll(entry => !FilledByTheGame.Contains((string)entry![key]!) && Of((string)entry[key]!).Length == 0);
        }

        data["enabledLists"]!
            .AsArray()
            .RemoveAll(list =>
                !FilledByTheGame.Contains((string)list!["key"]!) && (int)list["displayType"]! != Banner && IsNearlyAll((string)list["key"]!)
            );

        var lists = data["enabledLists"]!.AsArray().Select(list => (string)list!["key"]!).Except(FilledByTheGame);
        data["SurfacingLists"] = new JsonArray([
            .. lists.Append("FTUE").Append(Featured).Distinct().Select(key => Page(call, key, Of(key), FirstPage, 0)),
        ]);
        return Reply.Data(data);
    }

    private JsonObject Page(Call call)
    {
        var key = call.Request.Need("type");
        return Reply.Data(
            new()
            {
                ["SurfacingLists"] = new JsonArray(
                    Page(
                        call,
                        key,
                        [.. Games(call, key, call.Request.Text("subtype") ?? "")],
                        (int)Math.Clamp(call.Request.Number("entries") ?? FirstPage, 1, LargestPage),
                        int.TryParse(call.Request.Text("pagingToken"), out var token) ? Math.Max(token, 0) : 0
                    )
                ),
            }
        );
    }

    private static JsonObject Page(Call call, string key, string[] games, int entries, int offset)
    {
        var page = new JsonObject { ["key"] = key };
        if (key is Featured or ThisWeek && games.Length > 0)
        {
            // Every day another game comes first.
            var today = (int)(call.Now.ToUnixTimeSeconds() / 86400 % games.Length);
            var best = games[today];
            games = [.. games[today..], .. games[..today]];
            // The card goes on to the next at each visit: the row begins at their end.
            if (key == ThisWeek)
                games = [.. games[1..].Reverse()];
            page["minigameMetadata"] = new JsonArray([
                .. games.Select(game => new JsonObject
                {
                    ["key"] = game,
                    ["metadataJson"] = $$"""{"tagText":"{{(game == best ? "Game of the day" : "This week")}}","tagColor":"FFF6E4"}""",
                }),
            ]);
        }
        page["minigameKeys"] = games.Skip(offset).Take(entries).ToJson();
        page["more"] = games.Length > offset + entries;
        page["pagingToken"] = $"{offset + entries}";
        return page;
    }

    private IEnumerable<string> Games(Call call, string key, string subtype) =>
        key switch
        {
            MadeByPlayers => catalogue.MadeByPlayers(call, "", remixable: false),
            "Remix" => catalogue.MadeByPlayers(call, subtype, remixable: true),
            ForYou => Tagged(),
            ThisWeek => Tagged(Featured),
            // After a genre's key comes its path: its tag, a slash and the tag of a filter.
            _ when key.StartsWith("g_", StringComparison.Ordinal) => Tagged(
                $"{key[2..]}/{subtype}".Split('/', MostTags, StringSplitOptions.RemoveEmptyEntries)
            ),
            "Genre" => Tagged(subtype.Split('/', MostTags)),
            _ => Tagged(key),
        };

    private IEnumerable<string> Tagged(params string[] tags) => catalogue.Tagged(tags).Select(game => game.Text("key")!);
}
