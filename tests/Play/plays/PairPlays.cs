using SkiaSharp;

namespace Velmora.Play;

/// <summary>Two players on one server, each with their own window.</summary>
internal static class PairPlays
{
    // Horizontal positions of the two scores of a game.
    private const float Left = 190,
        Right = 400;

    [Play]
    private static void Two_people_duel_each_other(Table table)
    {
        foreach (var name in new[] { "Mei", "Ben" })
            table.Host().Invite(name);
        // Ben is then the only match. A player whom the home screen has suggested is listed again only when no others are left.
        table.Change("DELETE FROM robot");
        var (mei, ben) = (table.GameOf("Mei"), table.GameOf("Ben"));
        ben.See("Your duels", 60);

        // Mei chooses the game.
        GamePlays.OpenGames(mei);
        mei.Tap("Bottom");
        mei.Tap("Duel");
        mei.SeeStill("Best matches");
        // Tap Ben's position: his short name is often not recognised.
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
            () => Same(Score(mei, Left), Score(ben, Right)) && Same(Score(mei, Right), Score(ben, Left)) ? "" : null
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

    // Equal scores differ by up to 0.09, because the pages draw them at different fractions of a pixel. Most others differ by more than 0.12.
    private static bool Same(SKBitmap? one, SKBitmap? other) => one != null && other != null && Player.Distance(one, other) < 0.12;

    // The digits of one score. Null while there are none. They are compared as pictures, because text recognition misreads some of them.
    private static SKBitmap? Score(Player player, float x)
    {
        using var half = LogicPlays.Part(player, x, 1242, 160, 61);
        var pixels = half.Pixels;
        // The winner's star beside the digits has less blue.
        var ink = Enumerable
            .Range(0, pixels.Length)
            .Where(i => pixels[i].Blue > 205)
            .Select(i => new SKPointI(i % half.Width, i / half.Width))
            .ToList();
        if (ink.Count == 0)
            return null;
        using var digits = new SKBitmap();
        half.ExtractSubset(digits, new SKRectI(ink.Min(at => at.X), ink[0].Y, ink.Max(at => at.X) + 1, ink[^1].Y + 1));
        return digits.Copy();
    }
}
