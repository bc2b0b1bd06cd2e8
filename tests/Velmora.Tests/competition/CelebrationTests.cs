/*
 * Plays through the popups that wait for a returning player and checks their order. Bind prepares
 * a level-up, a tournament prize and an open login reward, and the test adds a finished league
 * week before it opens the home page. A loop then acts as the player: once per second it records
 * the current popup and closes it or taps its button, which lets the next one appear. The managers
 * and the league data must be set up before the page opens.
 */
namespace Velmora.Tests;

/// <summary>The popups for a player who returns after a long time.</summary>
public sealed class CelebrationTests : StageTests
{
    private bool _prizeWaits = true,
        _dayIsOpen = true;

    protected override void Bind(Bindings bindings)
    {
        VelmoraPrefs.Store.Set("LastLevelUp", 8);
        Player.Ready().iq.Returns(9);
        // The lambda is evaluated on every read, so the level-up counts as new until LastLevelUp
        // is stored as 9. A fixed true would not end.
        Player.newIQ.Returns(_ => VelmoraPrefs.Store.GetInt("LastLevelUp") < 9);
        var levels = Substitute.For<IIQXPManager>().Ready();
        levels.IQXPs.Returns([
            new()
            {
                iq = 9,
                reward = new() { coins = 15 },
            },
        ]);
        // The argument 0 is ignored by ReturnsForAnyArgs: whatever level is asked for, the record
        // of level 9 comes back.
        levels
            .IQXPForIQ(0)
            .ReturnsForAnyArgs(
                new IQXP
                {
                    iq = 9,
                    reward = new() { coins = 15 },
                }
            );
        bindings.Instance(levels);
        // These records must fit the data sent below. The login reward names the decoration "hat",
        // and the league data puts the player in division 1, so both need an entry here.
        bindings.Instance<IConfigLoader>(
            new StandInRecords()
                .With(() => VersionedMiniGameList.Shipped)
                .With(() => new List<AchievementManager.AchievementConfig>())
                .With(() =>
                    Json.Read<List<DecorationsManager.Decoration>>(
                        """[ { "key": "hat", "category": 2, "location": [1], "prefabName": "hat-party" } ]"""
                    )!
                )
                .With(() => Json.Read<Leagues.LeagueDivision[]>("""[ { "id": 0, "name": "Paper" }, { "id": 1, "name": "Tin" } ]""")!)
        );
        Server.Answer = _ => "{}";
        // The room in "List" refers to its tournament through descriptor "cup", which must equal
        // the id sent in "Configs". Other actions get an empty reply.
        Server.On<LogEventRequest_TournamentRequest>(request =>
            request.Action switch
            {
                "Configs" => Reply.With(
                    new
                    {
                        tournaments = new[]
                        {
                            new
                            {
                                id = "cup",
                                name = "Cup",
                                ranking = "score",
                                duration = 1,
                                games = new[] { new { gameKey = "reflex" } },
                            },
                        },
                    }
                ),
                "List" when _prizeWaits => Reply.With(
                    new
                    {
                        rooms = new[]
                        {
                            new
                            {
                                roomId = "room",
                                descriptor = "cup",
                                status = 3,
                                entryCount = 1,
                                rank = 1,
                                reward = new { reward = new { coins = 40 } },
                            },
                        },
                    }
                ),
                _ => Reply.With(new { }),
            }
        );
        Server.On<LogEventRequest_LoginRewardRequest>(request =>
        {
            // The state changes before the reply is built, so the answer to the claim itself
            // already shows day_1 as claimed.
            if (request.Action == "Claim")
                _dayIsOpen = false;
            return Reply.With(
                new
                {
                    Weekly = new[]
                    {
                        new
                        {
                            id = "day_1",
                            state = _dayIsOpen ? "available" : "claimed",
                            reward = new { coins = 10, decoration = "hat" },
                        },
                    },
                }
            );
        });
    }

    [Fact]
    public void Celebrations_are_shown_one_after_another_on_the_first_page()
    {
        Main.Get<IAds>().Start("player");
        // The values are discarded; asking for the managers is enough to have them created before
        // the page opens.
        _ = (Main.Get<TournamentManager>(), Main.Get<LoginRewardManager>());
        // The history entry is not viewed and the reward of the same week 2024-50 is not claimed,
        // which leads to the first two popups.
        Main.Get<Leagues>()
            .SetLocalUserLeagueData(
                RLObject.FromJson(
                    """
                    { "week": "2024-51", "division": 1, "history": [ { "week": "2024-50", "leaderboardId": "b", "divisionChange": 1, "viewed": 0 } ],
                      "rewards": [ { "week": "2024-50", "claimed": 0, "tier": { "minRank": 1, "coinReward": 40 } } ] }
                    """
                )
            );
        Host.StepFor(2);
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);

        var seen = new List<Type>();
        // The loop ends once the level-up popup is recorded, or after 60 simulated seconds, so a
        // popup that hangs fails the comparison below instead of blocking the run.
        for (var second = 0; second < 60 && seen.LastOrDefault() != typeof(LevelUpPopup); second++)
        {
            Host.StepFor(1);
            if (Screens.CurrentPopup is not { } popup)
                continue;
            // A popup that stays open for several seconds is recorded once. One that returns after
            // another popup is added again and fails the final comparison.
            if (popup.GetType() != seen.LastOrDefault())
                seen.Add(popup.GetType());
            // Popups must not wait behind each other: leaving the page would close them unseen.
            Assert.Equal(popup is LevelUpPopup, Screens.FindPanel<LevelUpPopup>().ActiveAndEnabled);
            // This popup is closed directly, without looking for a button.
            if (popup is TournamentCollectRewardsPopup)
            {
                popup.Close();
            }
            else if (
                popup.Node.FindChildren<RaisedButton>().Find(slab => slab.Node.OnInTree && slab.Text is "Claim" or "Collect" or "Later") is
                { } button
            )
            {
                // A popup without such a button in the tree is left alone for this second and
                // tried again in the next.
                Host.Tap(button.Node);
            }
        }
        // The whole sequence is compared, so a missing, extra or swapped popup fails.
        Assert.Equal(
            [
                typeof(LeaguesCompletePopup),
                typeof(LeaguesResultRewardPopup),
                typeof(TournamentCollectRewardsPopup),
                typeof(DailyRewardsPopup),
                typeof(GenericConfirmationPopup),
                typeof(LevelUpPopup),
            ],
            seen
        );
    }
}
