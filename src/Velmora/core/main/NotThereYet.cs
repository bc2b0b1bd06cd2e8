using Engine;

namespace Velmora;

/// <summary>The plain page of a screen that is still being built. It always leads on to the games.</summary>
public static class NotThereYet
{
    private const string Head = "This stall opens soon",
        Line = "We are still hammering and painting here. The games are open.";

    public static Node Build(Type screen) => typeof(Popup).IsAssignableFrom(screen) ? BuildPopup(screen) : BuildPage(screen);

    private static Node BuildPage(Type screen)
    {
        var page = new Node(screen.Name);
        page.Add<OpacityGroup>();
        page.Ground();
        var lead = page.AddEmpty("avatars/robot-1003", Head, Line, "To the games")!;
        // The button needs no code of the screen: it makes the game selector the root panel.
        var way = lead.Node.Add<InjectedNavigationButton>();
        way.action = InjectedNavigationButton.ActionType.SetRoot;
        way.toPanel = typeof(PvpGameSelectorPanel);
        // The class must be a Component with a public constructor without parameters, or this
        // throws.
        page.Add((Component)Activator.CreateInstance(screen)!);
        return page;
    }

    private static Node BuildPopup(Type screen)
    {
        var root = PopupFrame.Build(520, out var card);
        // No button text here: a popup is left through its close button.
        card.AddEmpty("avatars/robot-1003", Head, Line);
        var popup = (Popup)root.Add((Component)Activator.CreateInstance(screen)!);
        popup._chrome = card.Get<OpacityGroup>()!;
        popup.AddClose();
        return root;
    }
}
