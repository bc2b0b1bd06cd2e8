/*
 * Adds two full-width buttons to an alert card and later gives them their titles; a null or empty
 * title switches that button off, so an alert can have two, one or none.
 */
using Engine;

namespace Velmora;

/// <summary>The one or two buttons of an alert, one below the other.</summary>
internal static class AlertButtons
{
    public static (RaisedButton One, RaisedButton Two) Add(Node card) =>
        (card.AddButton("Yes", ButtonKind.Primary, 0, 0, 554, 88), card.AddButton("No", ButtonKind.Secondary, 0, 0, 554, 88));

    public static void Show(RaisedButton one, string titleOne, RaisedButton two, string titleTwo)
    {
        Show(one, titleOne);
        Show(two, titleTwo);
    }

    private static void Show(RaisedButton slab, string title)
    {
        slab.Node.On = !string.IsNullOrEmpty(title);
        slab.Text = title ?? "";
    }
}
