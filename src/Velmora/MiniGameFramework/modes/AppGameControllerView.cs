/*
 * Builds the node tree of a play mode: the common round view first, then the options popup and
 * buttons, and the controller last. The view only holds references to the controls.
 * AppGameController attaches the handlers and decides which buttons are visible in a round.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The controls that the play modes add to a round: options, replay and giving up.</summary>
public sealed class AppGameControllerView : Component
{
    public Popup optionsPopup { get; private set; } = null!;

    /// <summary>The first button is on the screen of the round, the second in the options.</summary>
    public ReplayButton[] replayButtons { get; private set; } = [];

    public ClickReaction optionsButton { get; private set; } = null!;
    public RaisedButton surrenderButton { get; private set; } = null!;
    public ClickReaction tutorialButton { get; private set; } = null!;
    public ClickReaction reportButton { get; private set; } = null!;

    /// <summary>Builds the complete host with both views.</summary>
    public static Node Build<T>()
        where T : AppGameController, new()
    {
        var host = new Node(typeof(T).Name);
        var round = GameControllerView.Build(host);
        host.Add<PointsDisplayManager>();
        var view = host.Add<AppGameControllerView>();
        var chrome = round.Chrome.Node;
        // Has the same position as the back button of GameControllerView.
        // AppGameController.OnCreate hides that one and shows this one only if SurrenderCost is at
        // least 0.
        view.optionsButton = chrome.AddIconButton(MaterialIconKind.Menu, ButtonKind.Light, Look.Margin, 24).Click;
        // Subtracting the margin and the button's own 72 puts its right edge exactly one margin
        // from the screen's edge.
        var corner = chrome.Put("Replay", Look.Width - Look.Margin - 72, 24, 72, 72);
        var replay = ReplayButton.On(corner.AddIconButton(MaterialIconKind.Replay, ButtonKind.Positive, 0, 0));
        FTUE_MinigameController.On(host, corner);

        var options = view.optionsPopup = PopupFrame.Build<Popup>(620, out var card);
        options.Node.Name = "Options";
        options.Node.SetParent(host, Keep.Local);
        options._openType = Popup.OpenType.Push;
        options.AddClose(beside: true);
        // The number of visible buttons varies, and the card adapts its height.
        var column = card.Add<Column>();
        (column.Spacing, column.Align, column.Padding) = (24, Corner.Upper, new(48, 48, 40, 48));
        card.Add<FitContent>().Height = true;
        // The close button is placed beside the card, so the column must not arrange it as a row.
        options._dismissButton!.Node.Add<LayoutElement>().Ignore = true;
        var head = card.Put("Head", 48, 40, 554, 108);
        head.Text("Your round", TextStyle.Title, 0, 0, 554, 70, Align.Middle);
        head.Text("The round goes on!", TextStyle.Body, 0, 68, 554, 40, Align.Middle).Tone(Look.Mist);
        // AppGameController picks these by index: 0 appears a second after the round starts, 1
        // when the options open. Keep the order.
        view.replayButtons =
        [
            replay,
            ReplayButton.On(card.AddButton("Start again", ButtonKind.Positive, 0, 0, 554, 88, MaterialIconKind.Replay)),
        ];
        view.tutorialButton = card.AddButton("How to play", ButtonKind.Secondary, 0, 0, 554, 88, MaterialIconKind.Information).Click;
        view.reportButton = card.AddButton("Report this game", ButtonKind.Secondary, 0, 0, 554, 88, MaterialIconKind.Flag).Click;
        view.surrenderButton = card.AddButton("Give up", ButtonKind.Secondary, 0, 0, 554, 88, MaterialIconKind.ExitToApp);
        // The controller comes last, because its OnCreate looks up the view on this node and
        // attaches handlers to the buttons built above.
        host.Add<T>();
        return host;
    }
}
