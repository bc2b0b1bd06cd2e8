using System.Numerics;

namespace Games.Tests;

/// <summary>
/// What a board shows while nobody touches it: texts, pictures, signs and colours, and where they stand. It is watched for
/// half a second, and what changes meanwhile is movement and does not count; nor does what a <see cref="Decoration"/> holds.
/// </summary>
internal sealed class BoardView
{
    private const double Settling = 0.25,
        Pause = 0.12;
    private const float SamePlace = 2;

    private readonly record struct Thing(string? Look, Vector2? Place);

    private readonly List<Thing> _things;

    private BoardView(List<Thing> things) => _things = things;

    /// <param name="playing">Ends the watching early.</param>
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

    /// <summary>The first thing that is not the same on both boards; null when they agree.</summary>
    /// <param name="places">Whether things must stand at the same places, as they do on screens of one size.</param>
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

    /// <summary>Null for what has no look of its own. Opacity is left out: things fade in and out.</summary>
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
