namespace Velmora;

/// <summary>The plain page of a screen that is still being built.</summary>
public static class NotThereYet
{
    public static Node Build(Type screen)
    {
        var page = new Node(screen.Name);
        page.Add((Component)Activator.CreateInstance(screen)!);
        page.Add<OpacityGroup>();
        page.Ground();
        page.AddEmpty("critters/bear", "This stall opens soon", "We are still hammering and painting here. Come back in a while.");
        return page;
    }
}
