using System.Numerics;

namespace Games.Tests;

/// <summary>
/// Texts, pictures, signs and colours on a board that nobody touches, and their positions. The board is watched for half a
/// second. Parts that change meanwhile are movement and don't count, nor does the content of a <see cref="Decoration"/>.
/// </summary>
internal sealed class BoardView
{
    private const double Settling = 0.25,
        Pause = 0.12;
    private const float SamePlace = 2;

    private readonly record struct Thing(string? Look, Vector2? Place);

    private readonly List<Thing> _things;

    private BoardView(List<Thing> things) => _things = things;

    /// <param name="playing">False ends the observation early.</param>
    public static BoardView Watch(AppHost app, Node board, Func<bool> playing)
    {
        app.StepFor(Settling);
        var seen = See(board).ToList();
        for (var i = 0; i < 2 && playing(); i++)
        {
            app.StepFor(Pause);
            if (!playing())
                break;
            var now = See(board).ToDictionary(one => one.Graphic, one => one.Thing);
            seen = [.. seen.Where(one => now.ContainsKey(one.Graphic)).Select(one => (one.Graphic, Resting(one.Thing, now[one.Graphic])))];
        }
        return new([.. seen.Select(one => one.Thing)]);
    }

    /// <summary>Describes the first difference between the boards; null if there is none.</summary>
    /// <param name="places">True: positions must be the same too, as on screens of one size.</param>
    public string? DifferenceTo(BoardView other, bool places = true)
    {
        for (var i = 0; i < Math.Max(_things.Count, other._things.Count); i++)
        {
            var (one, two) = (_things.ElementAtOrDefault(i), other._things.ElementAtOrDefault(i));
            var same =
                i < _things.Count
                && i < other._things.Count
                && (one.Look is null || two.Look is null || one.Look == two.Look)
                && (!places || one.Place is not { } a || two.Place is not { } b || Vector2.Distance(a, b) < SamePlace);
            if (!same)
                return $"{Words(one)} here, {Words(two)} there";
        }
        return null;
    }

    private static string Words(Thing thing) => thing == default ? "nothing" : $"{thing.Look ?? "something changing"} at {thing.Place}";

    private static Thing Resting(Thing before, Thing now) =>
        new(
            before.Look == now.Look ? now.Look : null,
            before.Place is { } a && now.Place is { } b && Vector2.Distance(a, b) < 0.1f ? b : null
        );

    private static IEnumerable<(Graphic Graphic, Thing Thing)> See(Node node)
    {
        if (!node.On || node.Get<Decoration>() != null)
            yield break;
        foreach (var graphic in node.Components.OfType<Graphic>())
        {
            if (graphic.ActiveAndEnabled && Look(graphic) is { } look)
                yield return (graphic, new(look, Middle(node)));
        }

        foreach (var child in node.Children)
        {
            foreach (var thing in See(child))
                yield return thing;
        }
    }

    /// <summary>Null for parts that are not visible themselves. Opacity is left out, because things fade in and out.</summary>
    private static string? Look(Graphic graphic) =>
        graphic switch
        {
            Label label => label.PlainText.Length > 0 ? $"\"{label.PlainText}\"" : null,
            SpritePicture picture => picture.Key,
            TiledPicture => "tiles",
            Glyph glyph => glyph.Kind.ToString(),
            Box { Style: var style } => $"box {style.Fill} {style.FillTo} {string.Join(' ', style.Gradient?.Colours ?? [])}",
            Particles or Trail or TapArea => null,
            _ => graphic.GetType().Name,
        }
            is { } look
            ? $"{look} in {graphic.Color.WithAlpha(1).ToHex()}"
            : null;

    private static Vector2 Middle(Node node) => node.ToWorld(node.Rect?.Area.Center ?? Vector2.Zero);
}
