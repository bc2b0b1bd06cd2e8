/*
 * Builds a tile that opens the popup for a new game. On draws a frame with a plus sign and a
 * label, notes where the tile stands, and connects taps to Create. Create reports that place and
 * then opens the popup.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Creates a new game. It is placed among the player's own games.</summary>
public sealed class CreateGameButton : Component
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private GameLabCreateStartLocation _place;

    /// <summary>Builds the button in the size of the tiles around it.</summary>
    public static CreateGameButton On(Node parent, float side, GameLabCreateStartLocation place)
    {
        var size = MiniGameWidget.SizeOf(side);
        var node = parent.Put("CreateGame", 0, 0, size.X, size.Y);
        node.Add<TapArea>();
        var frame = node.Put("Frame", 0, 0, side, side);
        frame.AddBox(
            new BoxStyle
            {
                Fill = Look.Well,
                Corner = side * 0.23f,
                Border = 4,
                BorderColor = Look.Line,
            }
        );
        // Offset 0.3, size 0.4 and the 0.3 left over centre the sign: in a tile of 200 it starts
        // at 60 and is 80 wide.
        frame.Sign(MaterialIconKind.PlusThick, Look.MintText, side * 0.3f, side * 0.3f, side * 0.4f);
        node.Text("New game", TextStyle.Strong.At(23), 0, side + 8, side + 14, 32).OneLine();
        var button = node.Add<CreateGameButton>();
        button._place = place;
        node.Add<ClickReaction>().Clicked += button.Create;
        // Starts hidden, so the owner has to turn it on.
        node.On = false;
        return button;
    }

    private void Create()
    {
        // Fired before the popup opens, so that receivers know the place by then.
        _signalBus.Fire(new GameLabCreateSourceSignal { trackSource = _place });
        _displayManager.OpenPopup<CreateGamePopup>();
    }
}
