/*
 * Builds two pages that show picture, animation, switch, count, text and grid widgets in use.
 * StockPictures turns a list of content keys into a grid of masked pictures. Small builds its
 * sections from top to bottom at fixed positions, with the tweener cards driven by the Moves
 * table. The layout is plain arithmetic on loop indexes, so a changed size or pitch has to keep
 * the cells between x 25 and 725.
 */
using System.Numerics;
using Engine;

namespace Velmora.Gallery;

internal static class WidgetExhibits
{
    /// <summary>
    /// Endpoints for the tweener cards. Glow leaves its vectors at default because Small gives
    /// every tweener the same float range, 0.35 to 1, for the fade.
    /// </summary>
    private static readonly (string Icon, SimpleTweener.TweenType Type, Vector3 From, Vector3 To, string Name)[] Moves =
    [
        ("icons/coin-1", SimpleTweener.TweenType.Scale, new(0.7f), new(1.15f), "Grow"),
        ("icons/star", SimpleTweener.TweenType.Rotation, new(0, 0, -18), new(0, 0, 18), "Swing"),
        ("icons/gem-1", SimpleTweener.TweenType.Rotation, default, new(0, 360, 0), "Spin"),
        ("icons/gift-box", SimpleTweener.TweenType.AnchoredPosition, new(0, -12, 0), new(0, 16, 0), "Hop"),
        ("icons/flame", SimpleTweener.TweenType.Fade, default, default, "Glow"),
    ];

    [Exhibit("widgets/stock-pictures", After = 0.5)]
    private static void StockPictures(Node page)
    {
        page.Ground();
        page.AddPageHead("Stock pictures", "For games that show a picture");
        // MG_DefaultTexture is added separately and takes the last cell. The list is needed for
        // the count and the index below.
        var keys = App.Content.Under("MG_Image").Append("MG_DefaultTexture").ToList();
        for (var i = 0; i < keys.Count; i++)
        {
            // Three columns: index 4 is column 1 of row 1, so x is 262 and y is 368. The pitch of
            // 237 by 232 leaves gaps of 11 and 12.
            var frame = page.Put(keys[i], 25 + i % 3 * 237, 136 + i / 3 * 232, 226, 220);
            frame.Add<Mask>().Corner = 32;
            var picture = frame.Fill("Picture").Add<SpritePicture>();
            (picture.Key, picture.Cover) = (keys[i], true);
        }
    }

    [Exhibit("widgets/small", After = 1.3)]
    private static void Small(Node page)
    {
        page.Ground();
        page.AddPageHead("Small widgets", "They move, count and switch");

        page.Text("Tweeners", TextStyle.Head, 25, 136, 500, 48);
        for (var i = 0; i < Moves.Length; i++)
        {
            var (icon, type, from, to, name) = Moves[i];
            var card = page.Put(name, 25 + i * 143, 200, 128, 176);
            card.AddBox(Styles.Card);
            card.Text(name, TextStyle.Label, 0, 132, 128, 32, Align.Middle).Tone(Look.Mist);
            var stand = card.Put("Stand", 20, 28, 88, 88);
            stand.Fill("Light", -16).Add<Lamp>().Strength = 0.16f;
            var mover = stand.Fill(name);
            mover.Add<SpritePicture>().Key = icon;
            // Every tweener gets both vector and float endpoints, so the loop needs no case for
            // each type.
            var tweener = mover.Add<SimpleTweener>();
            (tweener.Type, tweener.FromVec3, tweener.ToVec3, tweener.FromFloat, tweener.ToFloat) = (type, from, to, 0.35f, 1);
            (tweener.Duration, tweener.Loops, tweener.LoopType) = (0.8f, -1, Loop.BackAndForth);
        }

        page.Text("Switches that show something", TextStyle.Head, 25, 428, 700, 48);
        for (var i = 0; i < 2; i++)
        {
            var row = page.AddRow("Row", 25, 492 + i * 136, 700, 124);
            var on = row.Put("On", 16, 12, 500, 100);
            Avatar.On(on.Put("Face", 0, 0, 100, 100), "avatars/zola").Online = true;
            on.Text("Friends see that you are here", TextStyle.Name, 124, 0, 390, 100);
            var off = row.Put("Off", 16, 12, 500, 100);
            Avatar.On(off.Put("Face", 0, 0, 100, 100), "avatars/default-player");
            off.Text("Nobody sees you", TextStyle.Name, 124, 0, 390, 100).Tone(Look.Mist);
            off.Add<OpacityGroup>();
            on.Add<OpacityGroup>();
            // Only the first row passes true, so the two rows show the two states together.
            var toggle = row.AddSwitch(592, 38, i == 0);
            var shows = toggle.Node.Add<ToggleController>();
            shows.OnItems.Add(on);
            shows.OffItems.Add(off);
            // The item lists are filled after the controller is added, so it is told here to apply
            // the current state to them.
            shows.RefreshControlledItems();
        }

        page.Text("Counts", TextStyle.Head, 25, 800, 700, 48);
        long[] counts = [999, 1250, 48200, 2500000];
        string[] words = ["{0} Likes", "{0} Friends", "{0} Plays", "{0} Rounds"];
        for (var i = 0; i < counts.Length; i++)
        {
            var sign = page.Put("Sign", 25 + i * 178, 864, 166, 112);
            sign.AddBox(Styles.Card);
            // The split relies on the one space in the word pattern: parts[0] is the short count
            // and parts[1] the noun. A count formatted with a space of its own would push the noun
            // out of parts[1].
            var parts = string.Format(new AbbreviatedCountFormat(), words[i], counts[i]).Split(' ');
            sign.Text(parts[0], TextStyle.BigNumber, 0, 16, 166, 52, Align.Middle).Tone(Look.Gold);
            sign.Text(parts[1], TextStyle.Label, 0, 68, 166, 30, Align.Middle).Tone(Look.Mist);
        }

        page.Text("Text as high as its box", TextStyle.Head, 25, 1028, 700, 48);
        var x = 25f;
        foreach (var height in new[] { 28, 44, 64, 92 })
        {
            // Subtracting the height puts the bottom edges at 1192: the box of 28 starts at 1164
            // and the box of 92 at 1100.
            var label = page.Text("Abc", TextStyle.Title, x, 1192 - height, height * 2.2f, height);
            label.Wrap = false;
            label.Node.Add<HeightToFontSize>();
            x += height * 2.2f + 24;
        }

        page.Text("Cells that fill the width", TextStyle.Head, 25, 1240, 700, 48);
        var y = 1304f;
        foreach (var width in new[] { 700, 420 })
        {
            var strip = page.Put("Strip", 25, y, width, 700);
            var grid = strip.Add<Grid>();
            (grid.Columns, grid.Cell, grid.Spacing) = (8, new(80, 80), new(10));
            foreach (var art in new[] { "reflex", "counting", "puzzle3x3", "whichsign", "reflex2", "reflex", "counting", "puzzle3x3" })
            {
                var cell = new Node("Cell", strip);
                cell.Add<SpritePicture>().Key = "tiles/" + art;
            }
            // Eight cells of 80 and seven gaps of 10 need 710, more than the 700 or 420 there is.
            // One row fits exactly with cells 78.75 or 43.75 wide.
            strip.Add<AdjustGridLayoutCellSize>();
            y += 106;
        }
        var version = page.Text("", TextStyle.Small, 475, 1470, 250, 36, Align.End).Tone(Look.Mist);
        version.Node.Add<VersionText>();
    }
}
