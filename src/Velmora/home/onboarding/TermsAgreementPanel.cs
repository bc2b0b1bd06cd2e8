/*
 * Holds the player on a page with two cards until the terms are accepted. Build creates both cards
 * hidden, OnCreate opens the first, and the buttons move between them through OpenPanel. Declining
 * leads to the confirmation card, whose buttons both return to the first. Only an acceptance that
 * the server has confirmed runs NotifyAcceptedTerms.
 */
namespace Velmora;

/// <summary>Asks existing players to accept changed terms.</summary>
[Screen("Account")]
public sealed class TermsAgreementPanel : AppPanel
{
    [Inject]
    private readonly IService _service = null!;

    private Node _firstScreen = null!,
        _confirmation = null!;
    private GroupNavController _groups = null!;
    private RaisedButton _accept = null!;

    /// <summary>Runs after the player has accepted the terms.</summary>
    public Action? NotifyAcceptedTerms { get; set; }

    public override string AnalyticsName => "TermsAgreementPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnCreate()
    {
        base.OnCreate();
        // Needs _groups and _firstScreen, so Build has to fill both before this runs.
        OpenPanel(_firstScreen);
    }

    public void OpenPanel(Node group) => _groups.NavigateToGroup(group, GroupNavController.NavDirection.Forward);

    /// <summary>
    /// Returns void because it is a click handler. On failure Terms.Accept has already told the
    /// player why, so all that remains is to free the button for another try.
    /// </summary>
    private async void AcceptTerms()
    {
        _accept.Busy = true;
        var accepted = await Terms.Accept(_service, _signalBus);
        // The panel may have been destroyed during the request; its button must not be touched
        // then.
        if (!this.Exists())
            return;
        _accept.Busy = false;
        if (accepted)
            NotifyAcceptedTerms?.Invoke();
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("TermsAgreementPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<TermsAgreementPanel>();
        panel._groups = page.Add<GroupNavController>();

        panel._firstScreen = Group(
            page,
            "First",
            "critters/owl",
            "Our terms have changed",
            "Please read them and accept them to keep playing.",
            out var first
        );
        TermsText.On(first.Text("Read the " + Terms.Links, TextStyle.Strong, 40, 400, 570, 64, Align.Middle));
        panel._accept = first.AddButton("Accept", ButtonKind.Primary, 40, 500, 570, 88);
        panel._accept.Clicked += panel.AcceptTerms;
        // The lambda reads _confirmation when the button is clicked, so it may be attached before
        // that card is built below.
        first.AddButton("Decline", ButtonKind.Secondary, 40, 606, 570).Clicked += () => panel.OpenPanel(panel._confirmation);

        panel._confirmation = Group(
            page,
            "Confirmation",
            "critters/seal",
            "Are you sure?",
            "Without the terms the fair has to stay closed for you.",
            out var second
        );
        second.AddButton("Back to the terms", ButtonKind.Primary, 40, 500, 570, 88).Clicked += () => panel.OpenPanel(panel._firstScreen);
        second.AddButton("Decline", ButtonKind.Secondary, 40, 606, 570).Clicked += () => panel.OpenPanel(panel._firstScreen);
        return page;
    }

    private static Node Group(Node page, string name, string face, string title, string line, out Node card)
    {
        var group = page.Fill(name);
        // Starts switched off, otherwise both cards would lie on top of each other until
        // navigation picks one.
        group.On = false;
        card = group.Put("Card", 50, 400, 650, 720);
        card.AddBox(Styles.Popup);
        card.Put("Light", 175, 10, 300, 300).Add<Lamp>().Strength = 0.2f;
        card.Sprite(face, 225, 50, 200, 200);
        card.Text(title, TextStyle.Head, 40, 270, 570, 50, Align.Middle).Shrink(28);
        card.Text(line, TextStyle.Body, 50, 326, 550, 70, Align.Middle).Tone(Look.Mist).FromTop();
        return group;
    }
}
