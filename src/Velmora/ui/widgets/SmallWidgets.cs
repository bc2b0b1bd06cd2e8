namespace Velmora;

/// <summary>Shows the build's version in the label beside it.</summary>
public sealed class VersionText : Component
{
    protected override void OnStart()
    {
        if (Node.Get<Label>() is { } label) label.Text = BuildInfo.BuildString;
    }
}

/// <summary>The button beside it opens an address outside the app.</summary>
public sealed class WebLink : Component
{
    [Inject] private ILinks _links = null!;

    public string url { get; set; } = "";

    protected override void OnCreate() => Node.Get<ClickReaction>()!.Clicked += () =>
    {
        Log.Info("WebLink to : " + url);
        if (url.Length > 0) _links.Open(url);
    };
}

/// <summary>The label beside it is as large as its rectangle is high, within the bounds; a bound of 0 is none.</summary>
public sealed class HeightToFontSize : Component
{
    public float MinFontSize { get; set; }
    public float MaxFontSize { get; set; }

    protected override void OnShow() => OnResize();

    protected override void OnResize()
    {
        if (Node.Get<Label>() is not { } label) return;
        var size = MathF.Max(Node.Box.CurrentSize.Y, MinFontSize);
        label.Size = MaxFontSize > 0 ? MathF.Min(size, MaxFontSize) : size;
    }
}
