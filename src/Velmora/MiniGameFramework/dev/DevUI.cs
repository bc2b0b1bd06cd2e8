/*
 * Builds a scrolling grid of games above a row of play buttons, one per configuration. Choosing a
 * tile stores its key in selectedGame. Play hands the configuration to the manager, turns the host
 * on and this screen off, and runs the game. FinishedRoundSignal turns the screen on again after a
 * delay. GameController must be set before Play is called.
 */
namespace Velmora;

/// <summary>The test launcher. It lists all minigames and plays the selected one with one of its configurations.</summary>
public sealed class DevUI : Component
{
    private const float ButtonWidth = 163,
        ResultSeconds = 2;

    [Inject]
    private readonly DevMiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly DevMiniGameWidget.Factory _widgetFactory = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    public string selectedGame { get; private set; } = "";

    /// <summary>The host of the round. It is a separate node.</summary>
    public BaseGameController GameController { get; set; } = null!;

    protected override void OnCreate()
    {
        Node.Ground();
        Node.Text("Minigames", TextStyle.Title, Look.Margin, 24, Look.Content, 72);
        var games = Games();
        foreach (var key in _miniGameManager.allGameKeys)
        {
            var widget = _widgetFactory.Create(games);
            widget.miniGame = key;
            // Must come before the selection below, which sets selectedGame through this callback.
            // The condition is then false for the next tile, so the first game starts out
            // selected.
            widget.NotifyOnSelected(chosen => selectedGame = chosen.miniGame);
            if (selectedGame == "")
                widget.selected = true;
        }
        for (var i = 0; i < DevMiniGameManager.Configurations; i++)
        {
            // Each handler needs its own copy. The loop variable is shared and would be 4 by the
            // time a button is clicked.
            var config = i;
            Node.AddButton($"Play {i + 1}", ButtonKind.Positive, Look.Margin + i * (ButtonWidth + 16), 1428, ButtonWidth, 88).Clicked +=
                () => Play(config);
        }
        _signalBus.Subscribe<FinishedRoundSignal>(() => CallLater(() => Node.On = true, ResultSeconds)).In(UntilDestroyed);
    }

    private Node Games()
    {
        // Ends at 116 + 1290 = 1406, which leaves 22 above the play buttons.
        var window = Node.Put("Window", 0, 116, Look.Width, 1290);
        window.Add<Mask>();
        window.Add<TapArea>();
        var list = window.Put("Games", 0, 0, Look.Width, 0);
        // Pin the list to the top, so that it grows downwards.
        list.Box.Pin(0, 1).Place = default;
        // Four columns take 4 * 160 + 3 * 20 = 700, the same width as the buttons: 4 * 163 + 3 *
        // 16.
        var grid = list.Add<Grid>();
        (grid.Cell, grid.Spacing, grid.Columns) = (new(DevMiniGameWidget.Side, DevMiniGameWidget.Height), new(20, 20), 4);
        grid.Padding = new((int)Look.Margin, (int)Look.Margin, 20, 20);
        list.Add<FitContent>().Height = true;
        // Needed before the first tile is created, because each tile looks for its group in
        // OnCreate.
        list.Add<ToggleGroup>();
        window.Add<ScrollView>().Content = list;
        return list;
    }

    public void Play(int config)
    {
        // Set before the round starts, because the manager reads it at each request for details.
        _miniGameManager.UIButtonPressed = config;
        GameController.Node.On = true;
        Node.On = false;
        GameController.Run(selectedGame);
    }
}
