using System.Globalization;
using System.Numerics;
using System.Text;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Velmora;

/// <summary>
/// Makes the hand in a tutorial's picture tap. It is part of the drawing: here it is taken out, and one that moves is put into
/// its place.
/// </summary>
public sealed partial class TappingHand : Component
{
    /// <summary>The drawn hand's fingertip and scale on its own sprite.</summary>
    private static readonly Vector2 Tip = new(52, 40);
    private const float Side = 200,
        DrawnScale = 0.74f,
        PictureSide = 600;

    private const float Away = 26,
        TapTime = 0.16f,
        Pause = 0.9f;

    private SpritePicture _hand = null!;

    private sealed record Scene(Sprite Picture, Vector2 Tip, float Scale, bool Mirrored);

    protected override void Attached()
    {
        _hand = Node.Sprite("hands/tap", 0, 0, Side, Side);
        _hand.Node.On = false;
    }

    /// <param name="image">Its picture is the content's; others are shown as they are.</param>
    public async void TapIn(RemoteTexture image)
    {
        Tweens.KillAll(_hand.Node);
        _hand.Node.On = false;
        var drawing = image.Node.Get<SpritePicture>()!;
        var shown = drawing.Sprite;
        if (shown == null || App.Content.Sprite(drawing.Key) is not { } file)
            return;
        var scene = await App.Content.Load(() => Separate(file));
        if (scene == null || !this.Exists() || drawing.Sprite != shown)
            return;
        drawing.Sprite = scene.Picture;
        Tap(scene);
    }

    private void Tap(Scene scene)
    {
        var unit = Node.Box.CurrentSize.X / PictureSide;
        var size = Side * unit * scene.Scale / DrawnScale;
        var tip = scene.Tip * unit;
        var (way, hand) = (scene.Mirrored ? -1 : 1, _hand.Node);
        // Sprites turn over about their middle, so the fingertip changes sides.
        var left = scene.Mirrored ? tip.X - size + Tip.X / Side * size : tip.X - Tip.X / Side * size;
        hand.At(left, tip.Y - Tip.Y / Side * size, size, size);
        hand.Scale = new(way, 1);
        hand.On = true;
        var (touching, lifted) = (hand.Box.Place, hand.Box.Place + new Vector2(way * Away, -Away) * unit);
        hand.Box.Place = lifted;
        new Sequence(hand)
            .Append(hand.PlaceTo(touching, TapTime).From(lifted).Ease(Ease.InQuad))
            .Append(hand.PlaceTo(lifted, 2 * TapTime).From(touching).Ease(Ease.OutQuad))
            .Pause(Pause)
            .Loops(-1);
    }

    /// <summary>The picture without its hand, and where that pointed; none when nobody taps in it.</summary>
    private static Scene? Separate(ContentFile file)
    {
        var drawing = XDocument.Parse(Encoding.UTF8.GetString(file.Bytes()));
        var hand = drawing
            .Descendants()
            .LastOrDefault(part =>
                (string?)part.Attribute("stroke-linejoin") == "round"
                && (string?)part.Elements().FirstOrDefault()?.Attribute("opacity") == ".3"
            );
        if (hand == null || Place().Match((string?)hand.Attribute("transform") ?? "") is not { Success: true } place)
            return null;
        hand.Remove();
        using var rest = new MemoryStream(Encoding.UTF8.GetBytes(drawing.ToString(SaveOptions.DisableFormatting)));
        var scale = Number(3);
        return Sprite.Of(rest) is { } picture ? new(picture, new(Number(1), Number(2)), MathF.Abs(scale), scale < 0) : null;
        float Number(int group) => float.Parse(place.Groups[group].Value, CultureInfo.InvariantCulture);
    }

    [GeneratedRegex(@"^translate\(([-\d.]+) ([-\d.]+)\) rotate\([-\d.]+\) scale\(([-\d.]+)")]
    private static partial Regex Place();
}
