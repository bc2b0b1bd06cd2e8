/*
 * Dresses existing nodes as faces, game tiles and currency wells, and throws confetti over a node.
 * The On methods add a component to a node and build its child nodes from the node's size at that
 * moment, so the node needs its size before the call. Rarely needed parts, such as badges, photo
 * and awning, are created on first use and afterwards only switched on or off. An avatar borrows
 * its photo from the player: it asks for it when shown, gives it back when hidden or when the
 * player changes, and has the drawn portrait underneath meanwhile.
 */
using System.Globalization;
using Engine;
using Material.Icons;

namespace Velmora;

/// <summary>A player's face with ring, level and online dot.</summary>
public sealed class Avatar : Component
{
    private SpritePicture _picture = null!;
    private TexturePicture? _photo;
    private IPlayer? _player;
    /// <summary>
    /// Kept beside the player because the same player object can come back with another photo
    /// address.
    /// </summary>
    private string? _photoUrl;
    private Latest? _latest;
    private Node? _level, _online;
    private Label? _levelText;

    public static Avatar On(Node node, string picture)
    {
        var side = node.Box.Size.X;
        var avatar = node.Add<Avatar>();
        // The face is inset by this much, so the cream box behind it shows as the ring: 4 for a
        // side of 100, but 3 instead of 2 for a side of 50.
        var ring = MathF.Max(3, side * 0.04f);
        node.Dress(new BoxStyle { Fill = Look.Cream, Corner = side / 2, Shadow = Styles.SlabShadow with { Y = 4, Blur = 10 } });
        avatar._picture = node.Fill("Face", ring).Add<SpritePicture>();
        avatar._picture.Hits = false;
        avatar.Picture = picture;
        return avatar;
    }

    /// <summary>A drawing from the content.</summary>
    public string Picture { get => _picture.Key; set => _picture.Key = value; }

    /// <summary>Shows the player's portrait, and over it the photo when there is one.</summary>
    public void Show(IPlayer player)
    {
        Picture = player.portrait;
        if (player == _player && player.photoUrl == _photoUrl) return;
        // Must run before _player is replaced, because the old photo goes back to the player it
        // came from.
        Clear();
        (_player, _photoUrl) = (player, player.photoUrl);
        // A hidden avatar only remembers the player; OnShow loads the photo later.
        if (ActiveAndEnabled) LoadPhoto();
    }

    protected override void OnShow() => LoadPhoto();
    protected override void OnHide() => Clear();

    /// <summary>
    /// Ends the running request and returns the photo. An image is only ever set after a player
    /// was, so _player is not null once there is an image. The Latest object is kept, and the next
    /// LoadPhoto calls Begin on it again.
    /// </summary>
    private void Clear()
    {
        _latest?.Dispose();
        if (_photo?.Image is not { } image) return;
        // Taken off the picture first, so that an image already given back is not drawn.
        _photo.Image = null;
        _player!.ReleaseProfilePicture(image, this);
    }

    /// <summary>
    /// Runs on after the await, when the avatar may be hidden or show someone else. The local
    /// player therefore stays the one that was asked, and gets the image back if it comes too late.
    /// </summary>
    private async void LoadPhoto()
    {
        if (_player is not { } player) return;
        var token = (_latest ??= new(this)).Begin();
        // The size asked for is in real pixels: a box 100 wide at a pixel scale of 2 asks for 200.
        // Without an image the portrait simply stays.
        if (await player.GetProfilePicture(this, (int)(Node.Box.CurrentSize.X * Renderer.PixelScale)) is not { } image) return;
        if (token.Stale) player.ReleaseProfilePicture(image, this);
        else Photo.Image = image;
    }

    // Most players have none.
    private TexturePicture Photo
    {
        // Built on the first image that arrives. It lies inside the face node, over the drawing,
        // and a mask with half the width as its corner cuts it round.
        get
        {
            if (_photo != null) return _photo;
            var face = _picture.Node;
            var window = face.Fill("Photo");
            window.Add<Mask>().Corner = face.Box.CurrentSize.X / 2;
            _photo = window.Fill("Picture").Add<TexturePicture>();
            (_photo.Cover, _photo.Hits) = (true, false);
            return _photo;
        }
    }

    /// <summary>0 hides the badge.</summary>
    public int Level
    {
        set
        {
            // The badge is built at the first level above 0, so avatars without one carry no extra
            // nodes.
            if (value > 0 && _level == null)
            {
                var side = Node.Box.Size.X;
                var height = MathF.Max(32, side * 0.34f);
                // For a side of 100 the height is 34 and the badge starts at 60, 71.1, so it
                // reaches about 5 below the face and 4 past its right edge.
                _level = Node.Put("Level", side * 0.6f, side - height * 0.85f, height * 1.3f, height);
                _level.Dress(
                    new BoxStyle
                    {
                        Fill = Look.Badge,
                        Corner = height / 2,
                        Border = 3,
                        BorderColor = Look.Night7,
                    }
                );
                _levelText = _level
                    .Fill("Number")
                    .Write("", TextStyle.SmallButton.At(MathF.Max(20, height * 0.62f)), Align.Middle)
                    .Tone(Look.Ink);
            }
            if (_level != null) _level.On = value > 0;
            if (_levelText != null) _levelText.Text = value.ToString(CultureInfo.InvariantCulture);
        }
    }

    public bool Online
    {
        set
        {
            if (value && _online == null)
            {
                var side = Node.Box.Size.X;
                // The place follows the avatar's size, but the dot is 24 wide on all of them; the
                // corner of 12 makes it a circle.
                _online = Node.Put("Online", side * 0.77f, side * 0.03f, 24, 24);
                _online.Dress(new BoxStyle { Fill = Look.Leaf, Corner = 12, Border = 3, BorderColor = Look.Night7 });
            }
            if (_online != null) _online.On = value;
        }
    }
}

/// <summary>A game's picture; a player's game has a roof and its maker's face.</summary>
public sealed class GamePicture : Component
{
    private const int PictureWidth = 256;

    private RemoteTexture _art = null!;
    private Node? _awning;
    private Avatar? _maker;

    public static GamePicture On(Node node, string art)
    {
        var side = node.Box.Size.X;
        var corner = side * 0.23f;
        var picture = node.Add<GamePicture>();
        node.Dress(
            new BoxStyle
            {
                Fill = Look.Night7,
                Corner = corner,
                Shadow = Styles.CardShadow with { Y = side * 0.05f, Blur = side * 0.1f },
            }
        );
        var inside = node.Fill("Inside");
        // Star and art lie in this masked node and get its round corners. The rim is added to the
        // outer node afterwards, so it lies over the edge of the art.
        inside.Add<Mask>().Corner = corner;
        // Seen until the picture comes, and when there is none.
        inside.Sign(MaterialIconKind.Star, Look.Line, side * 0.22f, side * 0.22f, side * 0.56f);
        picture._art = inside.Fill("Art").Add<RemoteTexture>();
        picture._art.ReleaseOnDisable = false;
        picture.Art = art;
        node.Fill("Rim")
            .Dress(
                new BoxStyle
                {
                    Fill = Rgba.Clear,
                    Corner = corner,
                    Border = MathF.Max(2, side * 0.024f),
                    BorderColor = Rgba.White.WithAlpha(0.22f),
                }
            )
            .Hits = false;
        return picture;
    }

    /// <summary>Key of a drawing, or the address of a picture.</summary>
    public string Art
    {
        get => _art.url ?? "";
        set
        {
            // Setting the same key again leaves the loaded picture alone.
            if (value == Art) return;
            // Set before the address, so that the size is known when the address changes.
            _art.TargetSize = PictureWidth;
            _art.url = value;
        }
    }

    /// <summary>Whether a picture from outside is shown whole or fills the tile.</summary>
    public bool Fit { set => _art.Fit = value; }

    /// <summary>Shows who made the game, or that it is a stock game (none).</summary>
    public void MadeBy(string? face, Rgba awning)
    {
        var side = Node.Box.Size.X;
        // Awning and maker are created together at the first face, so one being there proves the
        // other is. Later calls only change their tone and picture.
        if (face != null && _awning == null)
        {
            _awning = Awning.Over(Node, AwningSize.Tile, awning).Node;
            var size = side * 0.3f;
            // For a tile of 200 the avatar is 60 wide and starts at 152, 149, so it stands out 12
            // at the right and 9 at the bottom.
            _maker = Avatar.On(Node.Put("Maker", side - size * 0.8f, side - size * 0.85f, size, size), face);
        }
        if (_awning == null) return;
        _awning.On = face != null;
        _maker!.Node.On = face != null;
        if (face == null) return;
        _awning.Get<Awning>()!.Tone = awning;
        _maker.Picture = face;
    }
}

/// <summary>An amount of one currency in its well, the coin overlapping the left end.</summary>
public sealed class CurrencyChip : Component
{
    public Label Amount { get; private set; } = null!;
    public Slider? Fill { get; private set; }

    /// <param name="progress">XP: the well fills with violet.</param>
    public static CurrencyChip On(Node node, string sprite, bool progress = false)
    {
        var size = node.Box.Size;
        var chip = node.Add<CurrencyChip>();
        node.Dress(new BoxStyle { Fill = Look.Well, Corner = size.Y / 2 });
        if (progress)
        {
            chip.Fill = node.AddBar(0, 0, size.X, size.Y, "#6F57E6");
            // The node's own box already draws the well, so the bar's box is switched off.
            chip.Fill.Node.Get<Box>()!.Enabled = false;
        }
        // The text starts at 46, past the coin that ends at 40, and keeps 14 free at the right.
        // The node must therefore be wider than 60.
        chip.Amount = node.Put("Amount", 46, 0, size.X - 60, size.Y).Write("0", TextStyle.Name, Align.Middle).Shrink(20);
        chip.Amount.Wrap = false;
        // Added last to lie over well and bar. In a well 44 high the coin starts at -4 and stands
        // out equally above and below.
        node.Sprite(sprite, -12, (size.Y - 52) / 2, 52, 52);
        return chip;
    }
}

/// <summary>Chips of paper thrown into the air when something was won.</summary>
public static class Confetti
{
    private static readonly Rgba[] Colors = [Look.Gold, Look.Coral, Look.Mint, Look.Sky, Look.Violet, Look.Cream, "#FF9AC8"];
    private static readonly string[] Forms = ["shapes/confetti-chip", "shapes/confetti-dot", "shapes/confetti-ribbon"];

    /// <returns>What holds them, behind everything on the node.</returns>
    public static Node Throw(Node over, int pieces = 40)
    {
        var area = over.Box.Area;
        var sky = over.Fill("Confetti");
        // The first child is drawn first, which puts the paper behind what the node already holds.
        sky.Index = 0;
        var random = Random.Shared;
        for (var i = 0; i < pieces; i++)
        {
            var side = random.Next(22, 52);
            var piece = new Node("Piece", sky);
            piece.Box.Size = new(side, side);
            var art = piece.Add<SpritePicture>();
            art.Key = Forms[random.Next(Forms.Length)];
            art.Color = Colors[random.Next(Colors.Length)];
            art.Hits = false;
            piece.Angle = random.Next(360);
            // All pieces start close together, within the middle 30% of the width, and spread from
            // there.
            piece.Position = new((random.NextSingle() - 0.5f) * area.Width * 0.3f, area.Height * 0.1f);
            // Sideways up to 52.5% of the width from the middle. For a height of 1000 the goal
            // lies between -82.5 and 467.5, so most pieces rise and a few drop at once.
            var goal = new System.Numerics.Vector2(
                (random.NextSingle() - 0.5f) * area.Width * 1.05f,
                (random.NextSingle() - 0.15f) * area.Height * 0.55f
            );
            // Two moves in a row: a quick burst that slows down, then a fall by the full height
            // that gathers speed. Each piece destroys itself at the end of its fall; the node that
            // holds them is left to the caller.
            piece
                .MoveTo(goal, 0.7f + random.NextSingle() * 0.5f)
                .Ease(Ease.OutCubic)
                .OnEnd(() => piece.MoveBy(new(0, -area.Height), 3 + random.NextSingle() * 4).Ease(Ease.InQuad).OnEnd(piece.Destroy));
            // Runs beside both moves, by up to 300 degrees either way.
            piece.SpinTo(piece.Angle + random.Next(-300, 300), 5);
        }
        return sky;
    }
}
