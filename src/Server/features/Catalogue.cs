using System.Text.Json;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// All games, and what players do with them besides playing: likes, favourites, bought assets. The shipped games are in the record
/// "minigamesInventory", those of players in <see cref="LabGames"/>.
/// </summary>
[Service]
[DatabaseStep(
    "player game",
    $"""
        CREATE TABLE player_game (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL,
            -- The best solo score, and the lowest score of any round.
            best INTEGER NOT NULL DEFAULT 0, lowest INTEGER,
            tutorial_seen INTEGER NOT NULL DEFAULT 0,
            -- Times in Unix milliseconds, 0 for never.
            played INTEGER NOT NULL DEFAULT 0, liked INTEGER NOT NULL DEFAULT 0, favorite INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (player, game)
        ) WITHOUT ROWID;
        CREATE INDEX player_game_favorite ON player_game (player, favorite) WHERE favorite > 0;

        -- At most 2000 games for each player. A further one deletes the made game that the player last played longest ago.
        CREATE TRIGGER player_game_many AFTER INSERT ON player_game
        WHEN (SELECT count(*) FROM player_game WHERE player = new.player) > 2000 BEGIN
            DELETE FROM score WHERE player = new.player AND board IN (
                SELECT board FROM score WHERE player = new.player AND board GLOB ({Oldest}) || '.*'
            );
            DELETE FROM round_count WHERE player = new.player AND subject GLOB '*game.' || ({Oldest});
            DELETE FROM player_game WHERE player = new.player AND game = ({Oldest});
        END;

        -- The likes of all players, kept by the triggers.
        CREATE TABLE game_likes (game TEXT PRIMARY KEY, likes INTEGER NOT NULL) WITHOUT ROWID;
        CREATE TRIGGER game_met AFTER INSERT ON player_game WHEN new.liked > 0 BEGIN
            INSERT INTO game_likes VALUES (new.game, 1) ON CONFLICT DO UPDATE SET likes = likes + 1;
        END;
        CREATE TRIGGER game_liked AFTER UPDATE OF liked ON player_game WHEN (new.liked > 0) <> (old.liked > 0) BEGIN
            INSERT INTO game_likes VALUES (new.game, iif(new.liked > 0, 1, -1)) ON CONFLICT DO UPDATE SET likes = likes + excluded.likes;
        END;
        CREATE TRIGGER game_left AFTER DELETE ON player_game WHEN old.liked > 0 BEGIN
            UPDATE game_likes SET likes = likes - 1 WHERE game = old.game;
        END;

        CREATE TABLE game_asset (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL, asset TEXT NOT NULL,
            PRIMARY KEY (player, game, asset)
        ) WITHOUT ROWID;

        -- Modifications of a game that both players of a duel start from.
        CREATE TABLE instant_config (id TEXT PRIMARY KEY, game TEXT NOT NULL, config TEXT NOT NULL) WITHOUT ROWID;
        """
)]
internal sealed class Catalogue : ICalls, IAccountSection, IProfileSection
{
    /// <summary>SQL for the made game that the player last played longest ago. Made games have hexadecimal keys, stock games have names.</summary>
    private const string Oldest =
        "SELECT game FROM player_game WHERE player = new.player AND game <> new.game AND game NOT GLOB '*[^0-9a-f]*' ORDER BY favorite > 0, liked > 0, played, game LIMIT 1";

    private const int MaxFavorites = 9;
    private const int MaxRecent = 9;
    private const int MaxKeys = 10;
    private const int LargestPage = 100;

    /// <summary>Usual score of a game whose record names none.</summary>
    private const int UnmeasuredScore = 5000;

    private const int MaxMadeByPlayers = 1000;

    private readonly Wallet _wallet;
    private readonly Database _database;
    private readonly Dictionary<string, JsonObject> _games;
    private readonly Dictionary<string, byte[]> _answers;
    private readonly Dictionary<string, JsonObject> _assets;

    public Catalogue(Records records, Wallet wallet, Database database)
    {
        (_wallet, _database) = (wallet, database);
        _games = records.Read("minigamesInventory")["miniGameList"]!.AsArray().OfType<JsonObject>().ToDictionary(game => game.Text("key")!);
        _answers = _games.ToDictionary(game => game.Key, game => JsonSerializer.SerializeToUtf8Bytes(game.Value, Http.Json));
        Keys = JsonSerializer.Serialize(_games.Keys);
        _assets = records.Read("gameAssetStoreList").AsArray().OfType<JsonObject>().ToDictionary(asset => asset.Text("key")!);
    }

    /// <summary>Keys of all shipped games, as a JSON list for SQL.</summary>
    public string Keys { get; }

    public void AddTo(Functions functions)
    {
        functions.Add("MinigameRequest", "Details", Details);
        functions.Add("MinigameRequest", "GetInstantGameConfig", InstantConfig);
        functions.Add("MinigameRequest", "GetLeaderboard", Leaderboard);
        functions.Add("MinigameRequest", "GetDynamicDetails", Counters);
        functions.Add("MinigameRequest", "PurchaseGameAsset", Purchase);
        functions.Add("MinigameRequest", "Like", Like);
        functions.Add("UpdateFavoriteMinigames", call => Mark(call, "favorite", call.Action, Game(call, "minigame")));
        functions.Add("ReplayMinigame", Replay);
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        config["favoriteGamesLimit"] = MaxFavorites;
        config["recentGamesLimit"] = MaxRecent;
        // The player's own list is complete and includes drafts.
        data["profile"]!["favoriteGames"] = Marked(call, "favorite", -1).ToJson();
        // A tutorial counts for all levels of a stock game.
        data["tutorialInfo"] = call
            .Database.All(
                $"SELECT DISTINCT {LabGames.StockOf("game")} FROM player_game WHERE player = ?1 AND tutorial_seen > 0",
                r => Shipped(r.GetString(0))?.Text("assetId") ?? r.GetString(0),
                call.Player
            )
            .Distinct()
            .ToJson();
        data["likedGames"] = Marked(call, "liked", -1).ToJson();
        data["recentInvites"] = new JsonArray([.. Marked(call, "played", MaxRecent).Select(game => new JsonObject { ["gameKey"] = game })]);
    }

    /// <summary>Favourites in profiles, without drafts.</summary>
    public void AddTo(ProfileList profiles) =>
        profiles.Add(
            """
            SELECT p.value, (
                SELECT json_group_array(game ORDER BY favorite DESC)
                FROM (SELECT game, favorite FROM player_game WHERE player = p.value AND favorite > 0 ORDER BY favorite DESC LIMIT ?2)
                WHERE game IN (SELECT value FROM json_each(?3)) OR EXISTS (SELECT 1 FROM lab_game WHERE key = game AND published IS NOT NULL)
            ) FROM json_each(?1) p
            """,
            (profile, r) => profile["favoriteGames"] = JsonLater.Of(r.GetFieldValue<byte[]>(1)),
            MaxFavorites,
            Keys
        );

    /// <summary>Whether there is such a game, shipped or made by a player.</summary>
    public bool Exists(string key) => _games.ContainsKey(key) || LabGames.TemplateOf(_database, key) != null;

    /// <summary>Whether the player may name the game in calls. Drafts are for their maker and opponents in duels.</summary>
    public bool Has(Call call, string? key) =>
        key != null && (_games.ContainsKey(key) || LabGames.IsReadableBy(_database, key, call.Player));

    /// <summary>The record of any game; null when there is no such game.</summary>
    public JsonObject? Find(string key) => Shipped(key) ?? LabGames.Find(_database, key);

    /// <summary>The record of a game that comes with the program.</summary>
    public JsonObject? Shipped(string key) => _games.GetValueOrDefault(key);

    /// <summary>The record of a shipped game, or of the stock game that plays a player's game.</summary>
    private JsonObject? Stock(string key) => Shipped(key) ?? Shipped(LabGames.TemplateOf(_database, key) ?? "");

    public string Category(string key) => Stock(key)?.Text("category") ?? "other";

    /// <summary>Score of a careful round.</summary>
    public long UsualScore(string key) => Stock(key)?.Number("usualScore") ?? UnmeasuredScore;

    /// <summary>Highest possible score of a game. Levels made by players have no limit.</summary>
    public int HighestScore(string key) => (int)(Shipped(key)?.Number("highestScore") ?? int.MaxValue);

    /// <summary>Whether the player may pick the game for a duel: any released one, or one of the player's own.</summary>
    public bool IsOpenTo(string player, string key) => _games.ContainsKey(key) || LabGames.IsOpenTo(_database, player, key);

    /// <summary>The released stock games that carry all the tags, in catalogue order.</summary>
    public IEnumerable<JsonObject> Tagged(params string[] tags) =>
        Released.Where(game =>
            game.Text("creatorId") == null && tags.All(tag => game.Texts("systemTags").Contains(tag, StringComparer.OrdinalIgnoreCase))
        );

    /// <summary>Games made by players, the newest first, then those of the robots. Makers whom the reader has blocked are left out.</summary>
    /// <param name="template">Key of the stock game that plays them; "" for any.</param>
    public IEnumerable<string> MadeByPlayers(Call reader, string template, bool remixable)
    {
        var blocked = Blocks.Of(reader).ToHashSet();
        var byRobots = Released
            .Where(game => game.Text("creatorId") != null && (template.Length == 0 || game.Text("assetId") == template))
            .Select(game => new MadeGame(game.Text("key")!, game.Text("creatorId")!))
            .Where(game => !blocked.Contains(game.Creator));
        return MadeGame.Mix(LabGames.InDiscovery(reader, template, remixable, MaxMadeByPlayers).Concat(byRobots));
    }

    public bool IsTagged(string key, string tag) => Stock(key)?.Texts("systemTags").Contains(tag, StringComparer.OrdinalIgnoreCase) == true;

    private IEnumerable<JsonObject> Released => _games.Values.Where(game => game.Text("status") == "released");

    private static List<string> Marked(Call call, string mark, int max) =>
        call.Database.All(
            $"SELECT game FROM player_game WHERE player = ?1 AND {mark} > 0 ORDER BY {mark} DESC LIMIT ?2",
            r => r.GetString(0),
            call.Player,
            max
        );

    private JsonObject Details(Call call) =>
        Reply.Data(
            new()
            {
                ["miniGameList"] = new JsonArray([
                    .. call
                        .Params.Texts("minigameKeys")
                        .Distinct()
                        .Take(MaxKeys)
                        .Select(key =>
                            _answers.TryGetValue(key, out var answer)
                                ? JsonLater.Of(answer)
                                : LabGames.Answer(call.Database, key, call.Player, forList: call.Params.Flag("forList"))
                        )
                        .OfType<JsonNode>(),
                ]),
            }
        );

    private static JsonObject InstantConfig(Call call) =>
        Reply.Data(new() { ["instantGameConfigs"] = InstantConfigs(call.Database, call.Params.Need("instantConfigId")) });

    /// <summary>The changed options with this ID, in a list, as the client expects them.</summary>
    public static JsonArray InstantConfigs(Database database, string id) =>
        [
            .. database.All(
                "SELECT id, game, config FROM instant_config WHERE id = ?1",
                r => new JsonObject
                {
                    ["id"] = r.GetString(0),
                    ["minigame"] = r.GetString(1),
                    ["configJson"] = r.GetString(2),
                    ["favorite"] = false,
                },
                id
            ),
        ];

    private JsonObject Leaderboard(Call call)
    {
        var board = Scores.WeekBoard(Game(call, "gameId"), call.Now, call.Params.Flag("previousWeek") ? 1 : 0);
        var entries = call.Entries(LargestPage);
        var offset = int.TryParse(call.Params.Text("pagingToken"), out var token) ? Math.Max(token, 0) : 0;
        var page = Boards.Page(call.Database, board, entries + 1, offset);
        var leaderboard = new JsonObject { ["records"] = new JsonArray([.. page.Take(entries)]) };
        if (page.Count > entries)
            leaderboard["pagingToken"] = $"{page[entries - 1]["rank"]}";
        return Reply.Data(new() { ["leaderboard"] = leaderboard });
    }

    private JsonObject Counters(Call call)
    {
        var game = Game(call, "gameId");
        return Reply.Data(
            new()
            {
                ["miniGameList"] = LabGames.IfGone(call, game),
                ["details"] = new JsonObject
                {
                    ["playCount"] = call.Database.Number("SELECT plays + robots FROM game_plays WHERE game = ?1", game),
                    ["likeCount"] = call.Database.Number("SELECT likes FROM game_likes WHERE game = ?1", game),
                    ["commentCount"] = Comments.Count(call.Database, game),
                    ["unlockedAssets"] = call
                        .Database.All(
                            "SELECT asset FROM game_asset WHERE player = ?1 AND game = ?2",
                            r => r.GetString(0),
                            call.Player,
                            game
                        )
                        .ToJson(),
                },
            }
        );
    }

    private JsonObject Purchase(Call call)
    {
        var game = Game(call, "gameId");
        if (!_assets.TryGetValue(call.Params.Need("assetKey"), out var asset))
            throw new Refusal("This is not for sale.");
        var key = asset.Text("key");
        if (call.Database.Execute("INSERT OR IGNORE INTO game_asset VALUES (?1, ?2, ?3)", call.Player, game, key) > 0)
        {
            // Records give the currency's name or its number.
            var currency = asset["unlockType"]?.ToString().ToLowerInvariant() switch
            {
                "coins" or "1" => Currency.Coins,
                "gems" or "2" => Currency.Gems,
                _ => throw new Refusal("This is not for sale."),
            };
            _wallet.Change(call, currency, -(int)asset.Number("unlockValue")!, $"Game Lab asset {key}");
        }
        return Reply.Done;
    }

    private JsonObject Like(Call call)
    {
        var (change, game) = (call.Params.Text("type"), Game(call, "gameId"));
        return Mark(call, "liked", change, game);
    }

    private static JsonObject Mark(Call call, string mark, string? change, string game)
    {
        if (change is not ("Add" or "Remove"))
            throw new Refusal("The server does not know this call.");
        // The time orders the list; a game marked already keeps its place.
        call.Database.Execute(
            $"INSERT INTO player_game (player, game, {mark}) VALUES (?1, ?2, ?3) "
                + $"ON CONFLICT DO UPDATE SET {mark} = excluded.{mark} WHERE ({mark} = 0) <> (excluded.{mark} = 0)",
            call.Player,
            game,
            change == "Add" ? call.Now.ToUnixTimeMilliseconds() : 0
        );
        return Reply.Done;
    }

    private JsonObject Replay(Call call)
    {
        if (Wallet.IsNew(call, call.Request.Text("purchaseId")))
            _wallet.Change(call, Currency.ReplayToken, -1, "Replay");
        return Reply.Done;
    }

    /// <summary>The key of the game that the call names.</summary>
    public string Game(Call call, string key)
    {
        var game = call.Params.Need(key);
        return Has(call, game) ? game : throw new Refusal("The server does not know this game.");
    }
}
