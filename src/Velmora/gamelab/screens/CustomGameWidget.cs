namespace Velmora;

/// <summary>A player's game with its words wherever the view has room for them.</summary>
public sealed class CustomGameWidget : MiniGameWidget
{
    private Label? _title, _creator;

    protected override bool ShowsOptions => false;

    /// <param name="side">Of the picture, which stands in the node's upper left corner.</param>
    public static CustomGameWidget On(Node node, float side, Label? title = null, Label? creator = null)
    {
        var widget = On<CustomGameWidget>(node, side, words: false);
        (widget._title, widget._creator) = (title, creator);
        return widget;
    }

    protected override void Show(MinigameDetails details)
    {
        base.Show(details);
        if (_title != null) _title.Text = details.ShownTitle;
    }

    protected override void ShowCreator(MinigameDetails details, Player? maker)
    {
        base.ShowCreator(details, maker);
        if (_creator != null) _creator.Text = maker == null ? "" : "by @" + maker.shortenedName;
    }

    protected override void Clear()
    {
        base.Clear();
        if (_title != null) _title.Text = "";
        if (_creator != null) _creator.Text = "";
    }
}
