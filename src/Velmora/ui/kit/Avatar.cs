using System.Globalization;
using Engine;

namespace Velmora;

/// <summary>A player's picture, with frame, level and online dot.</summary>
public sealed class Avatar : Component
{
    // From this width on, the badges keep a fixed size.
    private const float Large = 140;

    private SpritePicture _picture = null!;
    private TexturePicture? _photo;
    private IPlayer? _player;
    private string? _photoUrl;
    private Latest? _latest;
    private Node? _level,
        _online;
    private Label? _levelText;
    private float _signs = 1;

    public static Avatar On(Node node, string picture)
    {
        var side = node.Box.Size.X;
        var avatar = node.Add<Avatar>();
        var ring = MathF.Max(3, side * 0.04f);
        node.AddBox(
            new BoxStyle
            {
                Fill = Look.Cream,
                Corner = side / 2,
                Shadow = Styles.ButtonShadow with { Y = 4, Blur = 10 },
            }
        );
        avatar._picture = node.Fill("Face", ring).Add<SpritePicture>();
        avatar._picture.Hits = false;
        avatar.Picture = picture;
        return avatar;
    }

    /// <summary>Null while a drawing is shown.</summary>
    public IPlayer? Player => _player;

    /// <summary>Key of a drawing that is shown in place of a player.</summary>
    public string Picture
    {
        get => _picture.Key;
        set
        {
            Clear();
            _player = null;
            _picture.Key = value;
        }
    }

    /// <summary>Shows the player's drawn portrait, covered by the photo if there is one.</summary>
    public void Show(IPlayer player)
    {
        _picture.Key = player.portrait;
        if (player == _player && player.photoUrl == _photoUrl)
            return;
        Clear();
        (_player, _photoUrl) = (player, player.photoUrl);
        if (ActiveAndEnabled)
            LoadPhoto();
    }

    /// <summary>Shows the portrait, the level and the online dot. Robots have no level badge.</summary>
    public void Introduce(IPlayer player)
    {
        Show(player);
        (Level, Online) = (player.isBot ? 0 : player.iq, player.isOnline);
    }

    protected override void OnShow() => LoadPhoto();

    protected override void OnHide() => Clear();

    private void Clear()
    {
        _latest?.Dispose();
        if (_photo?.Image is not { } image)
            return;
        _photo.Image = null;
        _player!.ReleaseProfilePicture(image, this);
    }

    private async void LoadPhoto()
    {
        if (_player is not { } player)
            return;
        var token = (_latest ??= new(this)).Begin();
        // While the avatar grows in an animation, its scale is below 1: load the photo for the full size.
        var width = Node.Box.CurrentSize.X * MathF.Max(1, Node.Scale.X) * Renderer.PixelScale;
        if (await player.GetProfilePicture(this, (int)width) is not { } image)
            return;
        if (token.Stale)
            player.ReleaseProfilePicture(image, this);
        else
            Photo.Image = image;
    }

    // Created on first use, because most players have no photo.
    private TexturePicture Photo
    {
        get
        {
            if (_photo != null)
                return _photo;
            var face = _picture.Node;
            var window = face.Fill("Photo");
            window.Add<Mask>().Corner = face.Box.CurrentSize.X / 2;
            _photo = window.Fill("Picture").Add<TexturePicture>();
            (_photo.Cover, _photo.Hits) = (true, false);
            return _photo;
        }
    }

    /// <summary>Scale of the avatar. Its badges grow only by the square root.</summary>
    public float Growth
    {
        set
        {
            Node.Scale = new(value);
            _signs = 1 / MathF.Sqrt(value);
            _level?.Scale = new(_signs);
            _online?.Scale = new(_signs);
        }
    }

    /// <summary>0 hides the badge.</summary>
    public int Level
    {
        set
        {
            if (value > 0 && _level == null)
            {
                var side = Node.Box.Size.X;
                var height = side < Large ? MathF.Max(32, side * 0.34f) : 50;
                _level =
                    side < Large
                        ? PutSign("Level", side * 0.6f, side - height * 0.85f, height * 1.3f, height, low: true)
                        : PutSign("Level", side * 0.73f, side * 0.78f, 66, height, low: true);
                _level.AddBox(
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
            if (_level != null)
                _level.On = value > 0;
            if (_levelText != null)
                _levelText.Text = value.ToString(CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Anchored to a corner, so that it stays there when the avatar is resized.</summary>
    private Node PutSign(string name, float x, float y, float width, float height, bool low)
    {
        var side = Node.Box.Size.X;
        var sign = Node.Put(name, x, y, width, height);
        sign.Box.Pin(1, low ? 0 : 1, pivotToo: false);
        sign.Box.Place = new(x + width / 2 - side, (low ? side : 0) - y - height / 2);
        sign.Scale = new(_signs);
        return sign;
    }

    public bool Online
    {
        set
        {
            if (value && _online == null)
            {
                var side = Node.Box.Size.X;
                var dot = side < Large ? 24 : 32;
                _online = PutSign(
                    "Online",
                    side * (side < Large ? 0.77f : 0.82f),
                    side * (side < Large ? 0.03f : 0.1f),
                    dot,
                    dot,
                    low: false
                );
                _online.AddBox(
                    new BoxStyle
                    {
                        Fill = Look.Leaf,
                        Corner = dot / 2,
                        Border = 3,
                        BorderColor = Look.Night7,
                    }
                );
            }
            if (_online != null)
                _online.On = value;
        }
    }
}
