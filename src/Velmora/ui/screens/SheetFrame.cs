namespace Velmora;

/// <summary>Builds the common parts of popups that slide up from below: the dimmed screen and a sheet with a handle.</summary>
public static class SheetFrame
{
    public static T Build<T>(float top, out Node sheet)
        where T : Popup, new()
    {
        var root = new Node(typeof(T).Name);
        root.Box.Stretch();
        var dimmer = root.Fill("Dimmer");
        dimmer.AddBox(Styles.Dimmer);
        var popup = root.Add<T>();
        var slider = root.Fill("Slider");
        popup._chrome = slider.Add<OpacityGroup>();
        // A tap outside the sheet closes it.
        var outside = slider.Fill("Outside");
        outside.Add<TapArea>();
        popup._dismissButton = outside.Add<ClickReaction>();
        popup._dismissButton.PulseOnClick = false;
        var slide = root.Add<ToastPopupAnimator>();
        (slide._chrome, slide._dimmer) = (popup._chrome, dimmer.Add<OpacityGroup>());
        sheet = slider.Put("Sheet", 0, top, Look.Width, Look.Height - top + 40);
        sheet.AddBox(Styles.Sheet);
        sheet.Put("Handle", 333, 14, 84, 8).AddBox(new BoxStyle { Fill = Look.Line, Corner = 4 });
        sheet.Add<SheetPull>().PulledAway += () => popup._dismissButton.OnPointerClick(null);
        return popup;
    }
}
