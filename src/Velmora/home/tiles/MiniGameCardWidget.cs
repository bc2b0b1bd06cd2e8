/*
 * Builds a card whose layout depends on the size its node has when On is called, then fills and
 * empties the description, where there is one, as the base class shows and clears games.
 */
namespace Velmora;

/// <summary>The game's picture on a card with its title. Wide cards also have the description.</summary>
public sealed class MiniGameCardWidget : MiniGameWidget
{
    /// <summary>
    /// Null on cards up to 500 wide, so Show and Clear check it first.
    /// </summary>
    private Label? _descriptionLabel;

    public static MiniGameCardWidget On(Node node)
    {
        var tile = node.Add<MiniGameCardWidget>();
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        node.AddBox(Styles.Card);
        // The picture is a square with a margin of 20: on a card of 600 by 200 its side is 160 and
        // the text starts at 202.
        var side = height - 40;
        tile._icon = GamePicture.On(node.Put("Icon", 20, 20, side, side), "");
        var (left, wide) = (side + 42, width > 500);
        tile._gameTitle = node.Text("", TextStyle.Name.At(27), left, wide ? 14 : 16, width - left - 16, wide ? 46 : height - 32).Shrink(22);
        tile._gameTitle.MaxLines = wide ? 1 : 3;
        if (!wide)
            return tile;
        tile._descriptionLabel = node.Text("", TextStyle.Body, left, 60, width - left - 28, height - 70).Tone(Look.Mist).FromTop();
        (tile._descriptionLabel.MaxLines, tile._descriptionLabel.Ellipsis) = (3, true);
        return tile;
    }

    protected override void Show(MinigameDetails details)
    {
        base.Show(details);
        if (_descriptionLabel != null)
            _descriptionLabel.Text = details.description ?? "";
    }

    protected override void Clear()
    {
        base.Clear();
        if (_descriptionLabel != null)
            _descriptionLabel.Text = "";
    }
}
