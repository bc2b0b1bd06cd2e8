namespace Velmora;

public sealed class SwiperTemplate : MinigameAssetLocation
{
    private const float Side = 780,
        Lower = -122;

    public override string key => "swipeme";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Swiper();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        board.AddFairView(view: FarView.Carousel);
        var game = board.Add<MG_swipeMe>();
        // Everything is centred on a point a little below the middle of the board.
        var middle = new Node("Middle", board) { Position = new(0, Lower) };
        game.rings = [Ring(530, 0.09f), Ring(350, 0.13f)];
        game.guests = [.. board.AddStand(15, "fox"), .. board.AddStand(505, "cat")];
        game.arrowGRP = Centred("Arrow", Side).Add<OpacityGroup>();
        game.arrowTF = game.arrowGRP.Node.Fill("Turned");
        SwipeBoard.Fill(game, background);
        board.EndPreview(Look.Height / 2 - Lower + Side / 2, from: Look.Height / 2 - Lower - Side / 2);
        return board;

        Node Centred(string name, float side)
        {
            var node = new Node(name, middle);
            node.Box.Size = new(side);
            return node;
        }

        Node Ring(float radius, float alpha)
        {
            var ring = Centred("Ring", 2 * radius);
            // Drawn as a sector: its size changes all the time, and a picture this large would be slow to scale.
            var disc = ring.Add<Sector>();
            (disc.Color, disc.Hits) = (Rgba.White.WithAlpha(alpha), false);
            return ring;
        }
    }
}

public sealed class ModPanelBuilder_Swiper()
    : SwipeModPanelBuilder<MG_swipeMe.SwiperConfig, MG_swipeMe.IModData>("Target", MG_swipeMe.blueColor);
