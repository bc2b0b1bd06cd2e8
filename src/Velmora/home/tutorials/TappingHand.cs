using System.Globalization;
using System.Numerics;
using System.Text;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Velmora;

/// <summary>
/// Animates the tapping hand in a tutorial's picture. The hand is part of the drawing, so it is removed there and replaced with a moving
/// one.
/// </summary>
public sealed partial class TappingHand : Component
{
    /// <summary>Position of the fingertip on the hand's sprite.</summary>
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

    /// <param name="image">Shows a tutorial picture. Only built-in pictures are animated.</param>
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
        var (direction, hand) = (scene.Mirrored ? -1 : 1, _hand.Node);
        // A mirrored sprite turns around its centre, so the fingertip is on the other side.
        var left = scene.Mirrored ? tip.X - size + Tip.X / Side * size : tip.X - Tip.X / Side * size;
        hand.At(left, tip.Y - Tip.Y / Side * size, size, size);
        hand.Scale = new(direction, 1);
        hand.On = true;
        var (touching, lifted) = (hand.Box.Place, hand.Box.Place + new Vector2(direction * Away, -Away) * unit);
        hand.Box.Place = lifted;
        new Sequence(hand)
            .Append(hand.PlaceTo(touching, TapTime).From(lifted).Ease(Ease.InQuad))
            .Append(hand.PlaceTo(lifted, 2 * TapTime).From(touching).Ease(Ease.OutQuad))
            .Pause(Pause)
            .Loops(-1);
    }

    /// <summary>The picture without its hand, and where the hand pointed; null when the picture has no hand.</summary>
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
