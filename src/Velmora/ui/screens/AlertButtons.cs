using Engine;

namespace Velmora;

/// <summary>The one or two slabs under each other in an alert.</summary>
internal static class AlertButtons
{
    public static (Slab One, Slab Two) Add(Node card) =>
        (card.AddSlab("Yes", SlabKind.Primary, 0, 0, 554, 88), card.AddSlab("No", SlabKind.Secondary, 0, 0, 554, 88));

    public static void Show(Slab one, string titleOne, Slab two, string titleTwo)
    {
        Show(one, titleOne);
        Show(two, titleTwo);
    }

    private static void Show(Slab slab, string title)
    {
        slab.Node.On = !string.IsNullOrEmpty(title);
        slab.Text = title ?? "";
    }
}
