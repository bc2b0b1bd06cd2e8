namespace Velmora;

/// <summary>Lists every minigame of the build and plays the one that is picked; after the round it is back.</summary>
public sealed class DevUI : Component
{
    [Inject] private readonly DevMiniGameManager _miniGameManager = null!;
    [Inject] private readonly SignalBus _signalBus = null!;

    /// <summary>The host that plays, beside the launcher.</summary>
    public BaseGameController GameController { get; set; } = null!;

    protected override void OnCreate()
    {
        const int columns = 4;
        const float side = 160, step = 180;
        Node.Ground();
        Node.Text("Minigames", TextStyle.Title, Look.Margin, 24, Look.Content, 72);
        var keys = _miniGameManager.allGameKeys.ToList();
        for (var i = 0; i < keys.Count; i++)
        {
            var key = keys[i];
            var tile = Node.Put(key, Look.Margin + i % columns * step, 130 + i / columns * (step + 40), side, side);
            GamePicture.On(tile, "tiles/" + key);
            tile.Add<TapArea>();
            tile.Add<ClickReaction>().Clicked += () => Play(key);
            Node.Text(_miniGameManager.GetMiniGameTitle(key), TextStyle.Small, tile.Box.Place.X - side / 2, 296 + i / columns * (step + 40), side, 30, Align.Middle).OneLine();
        }
        _signalBus.Subscribe<FinishedRoundSignal>(() => CallLater(() => Node.On = true, 2)).In(UntilDestroyed);
    }

    private void Play(string key)
    {
        GameController.Node.On = true;
        Node.On = false;
        GameController.Run(key);
    }
}
