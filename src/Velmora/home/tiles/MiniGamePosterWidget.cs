/*
 * Stacks scenery, a sprite of objects, a rim, the ordinary picture and the title. On reads the
 * node's size once to place them, so the node needs its size before that. Show then picks either
 * the objects or the ordinary picture, and Clear empties the sprite but leaves the scenery's tone
 * until the next game.
 */
namespace Velmora;

/// <summary>A poster with the game's objects in front of its scenery, and the title on the hills.</summary>
public sealed class MiniGamePosterWidget : MiniGameWidget
{
    private Scenery _background = null!;
    private SpritePicture _things = null!;

    public static MiniGamePosterWidget On(Node node)
    {
        var tile = node.Add<MiniGamePosterWidget>();
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        node.AddBox(
            new BoxStyle
            {
                Fill = Look.Night7,
                Corner = 36,
                Shadow = Styles.CardShadow,
            }
        );
        var inside = node.Fill("Inside");
        inside.Add<Mask>().Corner = 36;
        tile._background = new Scenery { Raised = 0.07f };
        inside.Fill("Evening").Add(tile._background);
        tile._things = inside.Sprite("", 26, 12, width - 52, (width - 52) * 0.93f);
        // Added after the masked content, so that it lies over the edges of the scenery and
        // objects.
        node.Fill("Rim")
            .AddBox(
                new BoxStyle
                {
                    Fill = Rgba.Clear,
                    Corner = 36,
                    Border = 4,
                    BorderColor = Rgba.White.WithAlpha(0.22f),
                }
            )
            .Hits = false;
        tile._icon = GamePicture.On(node.Put("Icon", 66, 42, width - 132, width - 132), "");
        tile._gameTitle = node.Text("", TextStyle.Name.At(27), 14, height - 58, width - 28, 48, Align.Middle).Shrink(22).OneLine();
        return tile;
    }

    protected override void Show(MinigameDetails details)
    {
        base.Show(details);
        _background.Tone = details.background;
        _things.Key = MinigameArt.Things(details) ?? "";
        // The ordinary picture is the fallback for a game whose preview path matches no built-in
        // sprite.
        _icon!.Node.On = _things.Key.Length == 0;
    }

    protected override void Clear()
    {
        base.Clear();
        _things.Key = "";
    }
}
