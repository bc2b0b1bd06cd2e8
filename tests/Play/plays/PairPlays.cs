namespace Velmora.Play;

/// <summary>Two players on one server, each with their own window.</summary>
internal static class PairPlays
{
    // Horizontal positions of the two scores of a game.
    private const float Left = 236,
        Right = 399;

    [Play]
    private static void Two_people_duel_each_other(Table table)
    {
        foreach (var name in new[] { "Mei", "Ben" })
            table.Host().Invite(name);
        var (mei, ben) = (table.GameOf("Mei"), table.GameOf("Ben"));

        // Players who are online are listed first, so wait until Ben is.
        ben.See("Your duels", 60);

        // Mei chooses the game.
        GamePlays.OpenGames(mei);
        mei.Tap("Bottom");
        mei.Tap("Duel");
        mei.SeeStill("Best matches");
        // Ben is the first match. His short name is often not recognised between the pictures of the robots.
        mei.TapAt(137, 585);
        mei.Tap("Play");
        mei.See("Make it yours");
        GamePlays.PlayRound(mei);

        AcceptInvitation(ben, "Mei");
        GamePlays.Answer(ben);

        // Both players must see the same scores, each with their own score first.
        mei.Until(
            30,
            "both see the same result",
            () =>
                (Score(mei, Left), Score(mei, Right)) is ({ Length: >= 3 } hers, { Length: >= 3 } his)
                && Same(hers + his, Score(ben, Right) + Score(ben, Left))
                    ? ""
                    : null
        );
    }

    [Play]
    private static void Two_people_come_to_the_end_of_a_week(Table table)
    {
        var (first, second) = (table.Host().Invite("Mei"), table.Host().Invite("Ben"));
        first.Duel(second, "reflex");
        table.Change("UPDATE duel_game SET updated = updated - 25 * 3600000");
        var (mei, ben) = (table.GameOf("Mei"), table.GameOf("Ben"));

        // Ben has not played for more than a day, so Mei can send a reminder.
        mei.Tap("View", 60);
        // The screen accepts taps only after its last button has appeared.
        mei.SeeStill("Next Match");
        mei.TapAt(533, 564);
        mei.Glimpse("Nudged");

        // Ben surrenders. His button is beside the robot's invitation.
        ben.TapAt(560, ben.SeeStill("Accept", 60).Y);
        ben.See("This week");
        ben.Tap("Play");
        ben.Tap("Play");
        ben.See("Yes", 30);
        ben.TapAt(61, 60);
        ben.Tap("Give up");
        mei.See("They Surrendered");

        // Simulate the end of the week.
        table.Change(
            """
            UPDATE duel_week SET week = week - 7 * 86400000;
            UPDATE duel_game SET week = week - 7 * 86400000;
            """
        );
        ben.Tap("Start New Week");
        mei.Tap("Start New Week");

        // Every player of the duel gets a reward.
        mei.SeeStill("Next Match");
        mei.TapAt(61, 60);
        mei.Tap("Claim");
        mei.See("Double it");
        mei.Tap("Claim");
        mei.Miss("Double it");

        // Ben mutes the duel.
        ben.SeeStill("Choose Game");
        ben.TapAt(61, 60);
        HomePlays.SlideToMute(ben, "Mei");
        ben.Tap("Mute");
        ben.Miss("Mei");
    }

    /// <summary>Accepts the newest invitation, which is listed before the robot's.</summary>
    internal static void AcceptInvitation(Player player, string challenger)
    {
        player.Until(15, $"{challenger}'s invitation stands first", () => player.Read(210, 575, 140, 60).Contains(challenger) ? "" : null);
        player.TapAt(195, 756);
        player.See("Decline");
        player.Tap("Accept");
    }

    // Allow one digit to be misread.
    private static bool Same(string digits, string others) =>
        digits.Length == others.Length && digits.Zip(others).Count(pair => pair.First != pair.Second) <= 1;

    // Read the full page first. The star of the winner makes some digits look like letters there: then read the score separately.
    private static string Score(Player player, float x) =>
        new[] { false, true }
            .Select(alone => player.Read(x, 1242, 117, 61, alone).Split(' ')[0])
            .FirstOrDefault(word => word.Length >= 3 && word.All(char.IsAsciiDigit), "");
}
