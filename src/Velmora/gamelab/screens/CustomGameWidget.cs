namespace Velmora;

/// <summary>A player's game with its words wherever the view has room for them.</summary>
public sealed class CustomGameWidget : MiniGameWidget
{
    protected override bool ShowsOptions => false;

    /// <param name="side">Of the picture, which stands in the node's upper left corner.</param>
    public static CustomGameWidget On(Node node, float side, Label? title = null, Label? creator = null)
    {
        var widget = On<CustomGameWidget>(node, side, words: false);
        (widget._gameTitle, widget._makerLabel) = (title, creator);
        return widget;
    }

    protected override void Show(MinigameDetails details)
    {
        base.Show(details);
        SetTitle(details.ShownTitle);
    }
}
