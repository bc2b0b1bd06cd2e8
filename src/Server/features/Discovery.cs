using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// The lists of games on the discovery screens. A list holds the games that are tagged with its key. discovery.json names the rows, tabs and genres.
/// </summary>
[Service]
internal sealed class Discovery(Catalogue catalogue) : ICalls
{
    private const int FirstPage = 10,
        LargestPage = 100,
        MaxTags = 10;

    /// <summary>Display type of a row of large pictures with words.</summary>
    private const int Banner = 1;

    private const string MadeByPlayers = "MadeByPlayers",
        ForYou = "ForYou",
        Featured = "featured";

    /// <summary>The featured games without the one on the card above the lists.</summary>
    private const string ThisWeek = "thisWeek";

    private static readonly string[] FilledByTheGame = ["Favorites", "Recent", "MyCreations", "Stock"];

    private readonly string _configuration = new StreamReader(
        typeof(Discovery).Assembly.GetManifestResourceStream("discovery.json")!
    ).ReadToEnd();

    public void AddTo(Functions functions) =>
        functions.Add("ListMinigameRequest", call => call.Request.Text("type") == "All" ? Everything(call) : Page(call));

    /// <summary>All rows, tabs and genres that have games, with the first page of each row.</summary>
    private JsonObject Everything(Call call)
    {
        var data = JsonNode.Parse(_configuration)!.AsObject();
        // Each list is needed several times.
        var known = new Dictionary<string, string[]>();
        string[] Of(string key) => known.TryGetValue(key, out var games) ? games : known[key] = [.. Games(call, key, "")];
        // A row with more than half of all games would repeat the row of all games.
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
            // The first game changes daily.
            var today = (int)(call.Now.ToUnixTimeSeconds() / 86400 % games.Length);
            var best = games[today];
            games = [.. games[today..], .. games[..today]];
            // The card shows the next game at each visit, so the row begins with the last one.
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
                $"{key[2..]}/{subtype}".Split('/', MaxTags, StringSplitOptions.RemoveEmptyEntries)
            ),
            "Genre" => Tagged(subtype.Split('/', MaxTags)),
            _ => Tagged(key),
        };

    private IEnumerable<string> Tagged(params string[] tags) => catalogue.Tagged(tags).Select(game => game.Text("key")!);
}
