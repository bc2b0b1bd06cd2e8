namespace Velmora;

/// <summary>A player's game with its picture, and optionally its title and creator.</summary>
public sealed class CustomGameWidget : MiniGameWidget
{
    protected override bool ShowsOptions => false;

    /// <param name="side">Side of the picture, which is in the upper left corner of the node.</param>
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
