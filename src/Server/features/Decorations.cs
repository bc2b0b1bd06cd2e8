/*
 * Reads the decorations from a record once, then checks against that list whatever players buy,
 * wear or unlock. Buying, earning and watching enough videos all end as a row in the table
 * decoration, whose "paid" tells a purchase from a gift. Saving a look checks the wanted keys
 * against those rows, the free items and what is worn already, then replaces the player's wardrobe
 * row, which profiles read. For videos, the player first sets a target; each video paid out after
 * that raises its count until the price is reached. Stored keys may outlive their item in the
 * record, so lookups have to cope with unknown ones.
 */
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// The decorations of profile pictures: which of them each player owns, buys, unlocks with videos and wears. Kinds and prices are in the record
/// "decorations".
/// </summary>
[Service]
[DatabaseStep(
    "decoration",
    """
        -- Decorations that players own, and what they paid; 0 for an earned one.
        CREATE TABLE decoration (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, key TEXT NOT NULL, paid INTEGER NOT NULL, PRIMARY KEY (player, key)
        ) WITHOUT ROWID;

        -- What players wear. The ornaments are a JSON list.
        CREATE TABLE wardrobe (
            player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, background TEXT NOT NULL, ornaments TEXT NOT NULL
        ) WITHOUT ROWID;

        -- Videos watched for a decoration. The next one counts for the target.
        CREATE TABLE decoration_video (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, key TEXT NOT NULL,
            watched INTEGER NOT NULL DEFAULT 0, target INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (player, key)
        ) WITHOUT ROWID;
        """
)]
internal sealed class Decorations(Records records, Wallet wallet, Lazy<Goals> goals)
    : ICalls,
        IAccountSection,
        IProfileSection,
        IVideoReward
{
    /// <summary>How players get a decoration, by the number in the record "decorations". Other numbers mean a reward of another feature.</summary>
    private enum Unlock
    {
        /// <summary>
        /// The record's number is cast straight to this enum, so the order is part of the data
        /// format: 0 is Free, 3 is Video. A number such as 7 stays an unnamed value that matches no
        /// case, so it can be neither bought, worn for free nor unlocked by videos.
        /// </summary>
        Free,
        Coins,
        Gems,
        Video,
    }

    /// <summary>The category of backgrounds in the record "decorations".</summary>
    private const int Background = 1;

    /// <param name="Place">Where it sits on the picture. One decoration fits in each place.</param>
    /// <param name="Price">Coins, gems or videos.</param>
    private sealed record Item(string Key, bool IsBackground, int Place, Unlock Unlock, int Price);

    /// <summary>
    /// Built once, so a changed record counts only for a new instance. A key that occurs twice or
    /// an item without an unlock type makes the construction fail. Only the first location counts,
    /// and an item without one gets place 0; without an unlock value the price is 0.
    /// </summary>
    private readonly Dictionary<string, Item> _items = records
        .Read("decorations")
        .AsArray()
        .OfType<JsonObject>()
        .Select(item => new Item(
            item.Text("key")!,
            item.Number("category") == Background,
            (int)((item["location"] as JsonArray)?.Select(place => (long?)place).FirstOrDefault() ?? 0),
            (Unlock)item.Number("unlockType")!,
            (int)(item.Number("unlockValue") ?? 0)
        ))
        .ToDictionary(item => item.Key);

    public void AddTo(Functions functions)
    {
        functions.Add("PurchaseDecoration", Buy);
        functions.Add("SaveProfileDecorations", Save);
        // A lambda, because a method with an optional parameter does not fit a delegate that takes
        // only the call.
        functions.Add("VideoUnlockRequest", "ListProgressItems", call => Progress(call));
        functions.Add("VideoUnlockRequest", "SetUnlockTarget", SetTarget);
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config) => data["decorations"] = Owned(call).ToJson();

    public void AddTo(ProfileList profiles) =>
        profiles.Add(
            "SELECT value, background, coalesce(ornaments, '[]') FROM json_each(?1) LEFT JOIN wardrobe ON player = value",
            (profile, r) =>
            {
                var wardrobe = new JsonObject { ["ornaments"] = JsonLater.Of(r.GetFieldValue<byte[]>(2)) };
                // The left join also yields players who have never saved a look: they get an empty
                // list of ornaments and no "bg" at all.
                if (r.Text(1) is { } background)
                    wardrobe["bg"] = background;
                profile["wardrobe"] = wardrobe;
            }
        );

    /// <summary>Gives the player a decoration that was earned.</summary>
    public static void Give(Call call, string key) =>
        call.Database.Execute("INSERT OR IGNORE INTO decoration VALUES (?1, ?2, 0)", call.Player, key);

    /// <summary>Pays the player the price of a decoration in place of the decoration itself, which the player owns already.</summary>
    public void PayInstead(Call call, string key)
    {
        // An update may have removed the decoration.
        if (_items.GetValueOrDefault(key) is { Unlock: Unlock.Coins or Unlock.Gems } item)
        {
            // The amount is the price in the record now, not what the player once paid. Free and
            // video decorations have no price in a currency, so nothing is paid for them.
            wallet.Change(
                call,
                item.Unlock == Unlock.Coins ? Currency.Coins : Currency.Gems,
                item.Price,
                $"Instead of {key}",
                settled: true
            );
        }
    }

    /// <summary>
    /// Holds only keys with a row: free decorations are missing unless they were given, and keys
    /// that have left the record are still included.
    /// </summary>
    public static List<string> Owned(Call call) =>
        call.Database.All("SELECT key FROM decoration WHERE player = ?1", r => r.GetString(0), call.Player);

    private JsonObject Buy(Call call)
    {
        var item = Find(call.Request.Need("decorationKey"));
        var currency = item.Unlock switch
        {
            Unlock.Coins => Currency.Coins,
            Unlock.Gems => Currency.Gems,
            _ => throw new Refusal("This is not for sale."),
        };
        // The insert decides whether to charge: it changes a row only if the player did not have
        // the decoration. A second call for one bought at 500 inserts nothing, finds 500 in "paid"
        // and gets the normal reply without another charge. A 0 there means it was earned, and the
        // call is refused.
        if (call.Database.Execute("INSERT OR IGNORE INTO decoration VALUES (?1, ?2, ?3)", call.Player, item.Key, item.Price) > 0)
        {
            wallet.Change(call, currency, -item.Price, $"Decoration {item.Key}");
            goals.Value.Count(call, "Decorations_Buy");
        }
        // The call for a bought decoration is a retry: its reply was lost.
        else if (call.Database.Number("SELECT paid FROM decoration WHERE player = ?1 AND key = ?2", call.Player, item.Key) == 0)
        {
            throw new Refusal("This is yours already.");
        }
        return Reply.Data(new() { ["decorations"] = Owned(call).ToJson() });
    }

    private JsonObject Save(Call call)
    {
        var background = call.Request.Text("background") ?? "";
        var ornaments = call.Request.Texts("ornaments").ToList();
        var worn =
            call.Database.First(
                "SELECT background, ornaments FROM wardrobe WHERE player = ?1",
                r => JsonNode.Parse(r.GetString(1))!.AsArray().Select(key => (string)key!).Append(r.GetString(0)).ToList(),
                call.Player
            ) ?? [""];
        // Worn decorations may stay after an update has removed them.
        var free = _items.Values.Where(item => item.Unlock == Unlock.Free).Select(item => item.Key);
        // Backgrounds and ornaments are mixed in this set, so it proves only that a key may be
        // used. Whether it is used as the right kind is checked below.
        var allowed = Owned(call).Concat(worn).Concat(free).ToHashSet();
        if (!ornaments.All(allowed.Contains) || (background.Length > 0 && !allowed.Contains(background)))
            throw new Refusal("You do not own this decoration.");
        var known = ornaments.Where(_items.ContainsKey).Select(key => _items[key]).ToList();
        // Two known ornaments at place 3 give one distinct place for two items and are refused.
        // Keys that have left the record have no place to compare, so repeated ones are caught by
        // the second count.
        var onePerPlace = known.DistinctBy(item => item.Place).Count() == known.Count && ornaments.Distinct().Count() == ornaments.Count;
        if (!onePerPlace || known.Any(item => item.IsBackground) || _items.GetValueOrDefault(background) is { IsBackground: false })
            throw new Refusal("These decorations do not fit together. Choose one for each place.");
        call.Database.Execute(
            "INSERT OR REPLACE INTO wardrobe VALUES (?1, ?2, ?3)",
            call.Player,
            background,
            ornaments.ToJson().ToJsonString()
        );
        // Compared as sets: saving the same ornaments in another order, or the same look again,
        // does not count for the goal.
        if (!worn.ToHashSet().SetEquals(ornaments.Append(background)))
            goals.Value.Count(call, "Daily_Decoration_Change");
        return Reply.Done;
    }

    private Item Find(string key) => _items.GetValueOrDefault(key) ?? throw new Refusal("The server does not know this decoration.");

    // ---- decorations that are unlocked by videos: the player chooses one, and each video counts for it

    string IVideoReward.Placement => "videoItemUnlock";

    /// <summary>
    /// Only the refusal matters here; the item found is looked up again when the video is paid.
    /// </summary>
    void IVideoReward.Check(Call call) => Target(call);

    void IVideoReward.Pay(Call call)
    {
        var item = Target(call);
        call.Database.Execute("UPDATE decoration_video SET watched = watched + 1 WHERE player = ?1 AND key = ?2", call.Player, item.Key);
        // Runs after the count is raised, so with a price of 3 the third video inserts the row.
        // The 0 marks it as earned.
        call.Database.Execute(
            "INSERT OR IGNORE INTO decoration SELECT player, key, 0 FROM decoration_video WHERE player = ?1 AND key = ?2 AND watched >= ?3",
            call.Player,
            item.Key,
            item.Price
        );
        call.Push("VideoUnlockProgressUpdate", ProgressItems(call, item.Key));
    }

    /// <summary>The decoration that the player's next video counts for.</summary>
    private Item Target(Call call)
    {
        var key = call.Database.First(
            "SELECT key FROM decoration_video WHERE player = ?1 AND target = 1",
            r => r.GetString(0),
            call.Player
        );
        // Refuses if no target was set, if the target has left the record, or if the player owns
        // it by now. The target flag stays set after the unlock, so the ownership check is what
        // stops further videos from counting.
        return key != null && _items.TryGetValue(key, out var item) && !Owned(call).Contains(key)
            ? item
            : throw new Refusal("There is nothing to unlock.");
    }

    private JsonObject SetTarget(Call call)
    {
        var item = Find(call.Params.Need("itemKey"));
        if (call.Params.Text("itemType") != "decoration" || item.Unlock != Unlock.Video)
            throw new Refusal("Videos do not unlock this.");
        // Clearing comes first so that a player has at most one target, which the lookup of the
        // target relies on. Videos already counted are kept: whoever switches away at 2 and comes
        // back goes on from 2.
        call.Database.Execute("UPDATE decoration_video SET target = 0 WHERE player = ?1", call.Player);
        call.Database.Execute(
            "INSERT INTO decoration_video (player, key, target) VALUES (?1, ?2, 1) ON CONFLICT DO UPDATE SET target = 1",
            call.Player,
            item.Key
        );
        // Rows without a watched video are left out, so a decoration chosen for the first time
        // gives an empty list.
        return Progress(call, item.Key);
    }

    /// <param name="only">The key of one decoration; null for all.</param>
    private JsonObject Progress(Call call, string? only = null) => Reply.Data(ProgressItems(call, only));

    private JsonObject ProgressItems(Call call, string? only) =>
        new()
        {
            ["progressItems"] = new JsonArray([
                .. call
                    .Database.All(
                        "SELECT key, watched FROM decoration_video WHERE player = ?1 AND watched > 0 AND (?2 IS NULL OR key = ?2)",
                        r => (Key: r.GetString(0), Watched: r.GetInt32(1)),
                        call.Player,
                        only
                    )
                    .Where(video => _items.ContainsKey(video.Key))
                    .Select(video => new JsonObject
                    {
                        ["itemType"] = "decoration",
                        ["itemKey"] = video.Key,
                        ["requirement"] = _items[video.Key].Price,
                        ["progress"] = video.Watched,
                    }),
            ]),
        };
}
