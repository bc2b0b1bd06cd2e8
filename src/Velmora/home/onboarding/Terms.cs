namespace Velmora;

/// <summary>Shared by both terms screens: accepting the terms, and opening their pages.</summary>
internal static class Terms
{
    /// <summary>Text with links to the pages.</summary>
    public const string Links = "<link=TermsURL><u>Terms</u></link> and the <link=PolicyURL><u>Privacy policy</u></link>";

    private static readonly (string Id, Func<HardConfig, string> Address)[] Pages =
    [
        ("TermsURL", config => config.termsAddress),
        ("PolicyURL", config => config.privacyAddress),
    ];

    /// <summary>Sends the acceptance to the server. After a failure the player is told why and can try again.</summary>
    public static async Task<bool> Accept(IService service, SignalBus signalBus)
    {
        var reply = await service
            .Ask(new LogEventRequest_FTUERequest().Set_step("AcceptTOSVersion"))
            .OrWhyNot(why =>
            {
                Log.Info("ftue_complete RL error" + why.originalJSON);
                signalBus.TellWhyNot(why, Error.NoReply.readableDescription);
            });
        if (reply == null)
            return false;
        Log.Info("ftue_complete: " + reply.JSONString);
        return true;
    }

    public static void Open(ILinks links, SignalBus signalBus, DisplayManager display, string? id)
    {
        var index = Array.FindIndex(Pages, page => page.Id == id);
        if (index < 0)
            return;
        var address = Pages[index].Address(HardConfig.Current);
        Log.Info($"URL clicked: linkInfo[{index}].id={id}   ==>   url={address}");
        // Without an operator there are no web pages, so show the built-in text.
        if (Uri.TryCreate(address, UriKind.Absolute, out var page) && page.Host.EndsWith(".invalid", StringComparison.Ordinal))
            display.OpenPopup<TermsPopup>().Show(index);
        else if (address.Length > 0)
            links.Open(address, signalBus, "Please read it in your browser:");
    }
}

/// <summary>Opens the page of the tapped link.</summary>
public sealed class TermsText : Component, IPointerClick, IPressable
{
    [Inject]
    private readonly ILinks _links = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly Lazy<DisplayManager> _displayManager = null!;

    /// <summary>Fires for a tap outside the links.</summary>
    public event Action? Missed;

    bool IPressable.Interactable =>
        Missed != null || App.Host.Pointers.MouseWorld is { } mouse && Node.Get<Label>()!.LinkAt(Node.ToLocal(mouse)) != null;

    public static TermsText On(Label label)
    {
        label.Rich = true;
        label.Hits = true;
        return label.Node.Add<TermsText>();
    }

    public void OnPointerClick(PointerEvent e)
    {
        if (Node.Get<Label>()!.LinkAt(Node.ToLocal(e.World)) is { } link)
            Terms.Open(_links, _signalBus, _displayManager.Value, link);
        else
            Missed?.Invoke();
    }
}
