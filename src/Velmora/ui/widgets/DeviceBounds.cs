namespace Velmora;

/// <summary>Keeps the upper and right edge of its rectangle free of notches and system bars.</summary>
public sealed class DeviceBounds : Component
{
    private Area _deviceArea;

    protected override void OnCreate() => OnFrame();

    protected override void OnFrame()
    {
        var area = App.Host.SafeArea;
        if (area == _deviceArea)
            return;
        _deviceArea = area;
        Node.Box.AnchorMax = new(area.Right, area.Top);
    }
}
