/*
 * Draws one fixed rank of a leaderboard and can be filled again and again. On builds the row once
 * with its rank number, and then Show or ShowFree sets everything that varies. Show writes the
 * known name and points at once and updates face and name after the profile has loaded. _player
 * records whom the row stands for, so that a late answer cannot overwrite newer content.
 */
using System.Globalization;

namespace Velmora;

/// <summary>A rank on a leaderboard with face, name and points, or an empty rank.</summary>
public sealed class TopScoreRow : Component
{
    private static readonly Rgba[] Medals = [Look.Gold, Look.Silver, Look.Bronze, Look.Row];
    private static readonly BoxStyle Free = Styles.Row with { Fill = Look.Row.WithAlpha(0.4f) };

    private Box _ground = null!;
    private Avatar _face = null!;
    private Label _name = null!,
        _points = null!;
    private IPlayer? _player;

    /// <summary>
    /// The index counts from 0 and must be below 4, the length of Medals. Index 0 gives the number
    /// 1 on gold, and index 3 gives the number 4 in the light text colour.
    /// </summary>
    public static TopScoreRow On(Node node, int index)
    {
        var row = node.Add<TopScoreRow>();
        var width = node.Box.Size.X;
        row._ground = node.AddBox(Styles.Row);
        var rank = node.Put("Rank", 16, 21, 38, 38);
        rank.AddBox(new BoxStyle { Fill = Medals[index], Corner = 12 });
        rank.Fill("Number")
            .Write((index + 1).ToString(CultureInfo.InvariantCulture), TextStyle.SmallButton, Align.Middle)
            .Tone(index < 3 ? Look.Ink : Look.Cream);
        row._face = Avatar.On(node.Put("Face", 70, 12, 56, 56), "avatars/default-player");
        row._name = node.Text("", TextStyle.Name, 142, 0, 300, 80).OneLine();
        row._points = node.Text("", TextStyle.Number, width - 220, 0, 200, 80, Align.End);
        return row;
    }

    public async void Show(MinigameLeaderboardData entry, IPlayer? player, bool own)
    {
        // Set before the null check, so that an entry without a player also cancels an older load.
        _player = player;
        _ground.Style = own ? Styles.OwnRow : Styles.Row;
        _face.Node.On = true;
        // Undoes what ShowFree changed, since the same row may have been free before.
        _name.Color = Look.Cream;
        _name.Text = own ? "You" : entry.UserName ?? "";
        _points.Text = VelmoraPrefs.FormatScoreForDisplay(entry.score ?? 0);
        if (player == null)
            return;
        _face.Show(player);
        if (own)
            return;
        // The board has only ids and names, so load the rest.
        await player.RefreshPlayer(false);
        // During the await the row may have been given to another player, set free or destroyed.
        if (_player != player || !this.Exists())
            return;
        _face.Show(player);
        _name.Text = player.shortenedName;
    }

    public void ShowFree()
    {
        // Makes a load that is still running in Show give up, or it would write a name into the
        // free row.
        _player = null;
        _ground.Style = Free;
        _face.Node.On = false;
        _name.Color = Look.Mist;
        _name.Text = "Still free";
        _points.Text = "";
    }
}
