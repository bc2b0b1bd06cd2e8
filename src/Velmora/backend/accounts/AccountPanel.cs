using System.Net.Mail;
using Material.Icons;

namespace Velmora;

/// <summary>Base of the account screens: an evening sky without the top and bottom bars.</summary>
public abstract class AccountPanel : AppPanel
{
    private const float GuideWidth = 400,
        GuideHeight = 500,
        LargestGuide = 1.7f,
        Behind = 24;

    public override string AnalyticsName => GetType().Name;
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected void Tell(string text, float seconds = 2) => _signalBus.Fire(new AlertSignal(Label.Literal(text)).SetTimer(seconds));

    /// <summary>Builds a page with a title, a line of text, a picture of a character and a card at the lower edge.</summary>
    protected static T Build<T>(string guide, string title, string line, float cardHeight, out Node card, bool back = true)
        where T : AccountPanel, new()
    {
        var page = Sky(typeof(T).Name);
        var top = Look.Height - 50 - cardHeight;
        page.Put("Glow", -125, top - GuideHeight, 1000, 640).Add<Lamp>().Tone = "#FFB36B";
        page.Text(title, TextStyle.Hero, Look.Margin, 130, Look.Content, 84, Align.Middle).Shrink(44);
        page.Text(line, TextStyle.Body.At(26), 60, 222, 630, 76, Align.Middle).Tone(Look.Mist).FromTop();
        var size = MathF.Min(LargestGuide, (top + Behind - 300) / GuideHeight);
        page.Sprite(guide, (Look.Width - GuideWidth * size) / 2, top + Behind - GuideHeight * size, GuideWidth * size, GuideHeight * size);
        card = page.Put("Card", Look.Margin, top, Look.Content, cardHeight);
        card.AddBox(Styles.Popup).OnSky();
        if (back)
            AddBack(page);
        return page.Add<T>();
    }

    protected static Node Sky(string name)
    {
        var page = new Node(name);
        page.Add<OpacityGroup>();
        page.Ground(Styles.Ground(Pair.Dusk), FarView.Balloons);
        return page;
    }

    protected static void AddBack(Node page) =>
        page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, Look.Margin, 24)
            .Leads(InjectedNavigationButton.ActionType.Pop);
}

internal static class AccountParts
{
    /// <summary>Makes a tap on the button open or close a screen.</summary>
    public static void Leads(this RaisedButton button, InjectedNavigationButton.ActionType action, Type? to = null, Popup? from = null)
    {
        var navigation = button.Node.Add<InjectedNavigationButton>();
        (navigation.action, navigation.toPanel, navigation.popupToClose) = (action, to, from);
    }

    /// <summary>The address in the text. If it is invalid, the player sees a message and the result is null.</summary>
    public static MailAddress? ReadAddress(this SignalBus signals, string text)
    {
        if (MailAddress.TryCreate(text, out var address))
            return address;
        signals.Fire(new AlertSignal("Please Enter Valid Email").SetTimer(2));
        return null;
    }

    /// <summary>Shows "Loading" until the caller closes the popup.</summary>
    public static AlertPopup ShowLoading(this SignalBus signals)
    {
        AlertPopup? popup = null;
        signals.Fire(new LoadingSignal(shown => popup = shown));
        return popup!;
    }
}
