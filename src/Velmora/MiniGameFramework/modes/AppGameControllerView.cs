using Material.Icons;

namespace Velmora;

/// <summary>What the play modes add to a round's screen: options, replay, giving up.</summary>
public sealed class AppGameControllerView : Component
{
    public Popup optionsPopup { get; private set; } = null!;

    /// <summary>The first stands on the round's screen, the second in the options.</summary>
    public ReplayButton[] replayButtons { get; private set; } = [];

    public ClickReaction optionsButton { get; private set; } = null!;
    public ClickReaction surrenderButton { get; private set; } = null!;
    public ClickReaction tutorialButton { get; private set; } = null!;
    public ClickReaction reportButton { get; private set; } = null!;

    /// <summary>A whole host: the round's view with this one in it.</summary>
    public static Node Build<T>() where T : AppGameController, new()
    {
        var host = new Node(typeof(T).Name);
        var round = GameControllerView.Build(host);
        host.Add<PointsDisplayManager>();
        var view = host.Add<AppGameControllerView>();
        var chrome = round.Chrome.Node;
        view.optionsButton = chrome.AddIconSlab(MaterialIconKind.Menu, SlabKind.Light, Look.Margin, 24).Click;
        var replay = ReplayButton.On(chrome.AddIconSlab(MaterialIconKind.Replay, SlabKind.Positive, Look.Width - Look.Margin - 72, 24));

        var options = PopupFrame.Build(620, out var card);
        options.Name = "Options";
        options.SetParent(host, Keep.Local);
        view.optionsPopup = options.Add<Popup>();
        view.optionsPopup._openType = Popup.OpenType.Push;
        view.optionsPopup._chrome = card.Get<OpacityGroup>()!;
        view.optionsPopup._dismissButton = PopupFrame.AddClose(card);
        card.Text("Your round", TextStyle.Title, 48, 40, 554, 70, Align.Middle);
        card.Text("The clock keeps running!", TextStyle.Body, 48, 108, 554, 40, Align.Middle).Tone(Look.Mist);
        // Some of them come and go.
        var buttons = card.Put("Buttons", 48, 164, 554, 416);
        var column = buttons.Add<Column>();
        column.Spacing = 24;
        column.Align = Corner.Middle;
        view.replayButtons = [replay, ReplayButton.On(buttons.AddSlab("Start again", SlabKind.Positive, 0, 0, 554, 80, MaterialIconKind.Replay))];
        view.tutorialButton = buttons.AddSlab("How to play", SlabKind.Secondary, 0, 0, 554, 80, MaterialIconKind.Information).Click;
        view.reportButton = buttons.AddSlab("Report this game", SlabKind.Secondary, 0, 0, 554, 80, MaterialIconKind.Flag).Click;
        view.surrenderButton = buttons.AddSlab("Give up", SlabKind.Destructive, 0, 0, 554, 80).Click;
        host.Add<T>();
        return host;
    }
}
