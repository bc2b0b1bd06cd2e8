using System.Globalization;
using System.Numerics;
using Engine;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using SkiaSharp;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>Replaces the names of all players and games with a difficult one, and finds what no longer fits on the screen.</summary>
internal static class OddNames
{
    /// <summary>Keeps the names and replaces numbers with very large ones instead.</summary>
    public const string Counts = "counts";
    private const int Most = 9_999_999;

    public static readonly Dictionary<string, string> Kinds = new()
    {
        ["one"] = "I",
        ["wide"] = new('W', 30),
        ["long"] = "Maximilianakonstantinopelbauer",
        ["arabic"] = "محمد66 Ring بن",
        ["hebrew"] = "דודהמלך66הגדול",
        ["chinese"] = "小熊猫大王今天要赢所有的比赛啊啊小熊猫大王今天要赢所有的比",
        ["thai"] = "กรุงเทพมหานครอมรรัตนโกสินทร์มห",
        ["emoji"] = "👨‍👩‍👧‍👦👨‍👩‍👧‍👦👍🏽",
        ["marks"] = "Z\u0335\u0327\u0321\u031b\u0301a\u0335\u0327\u0321\u031b\u0301l\u0335\u0327\u0321\u031b\u0301g",
        ["joined"] = new('\u1109', 50),
        ["markup"] = "<size=200><color=red>Hi</b>",
        [Counts] = "",
    };

    private static readonly string[] Names = ["displayName", "userName", "title"],
        Talk = ["description", "chd", "chr"],
        Numbers = ["likeCount", "commentCount", "playCount", "score", "points", "xpAmount", "followers", "following", "newMessageCount"];

    /// <summary>The name that replaces all others. Null when the exhibits show their own names.</summary>
    public static string? Name { get; private set; }

    /// <param name="kind">A key of <see cref="Kinds"/>. Null for the texts and numbers of the exhibits.</param>
    public static void Use(string? kind)
    {
        Name = kind is null or Counts ? null : Kinds[kind];
        StandInServer.Reworded = kind == null ? null : Reword;
    }

    /// <summary>The short form that players see.</summary>
    public static string Shortened(string name) =>
        Label.Name(name.Split(' ') is [var first, var second, ..] ? $"{first} {StringInfo.GetNextTextElement(second)}." : name);

    private static string Reword(string json)
    {
        var all = JObject.Parse(json);
        foreach (var member in all.Descendants().OfType<JProperty>().ToList())
        {
            if (Name == null && member.Value.Type == JTokenType.Integer && Numbers.Contains(member.Name))
                member.Value = Most;
            if (Name == null || member.Value.Type != JTokenType.String)
                continue;
            var text = (string)member.Value!;
            if (Names.Contains(member.Name))
            {
                member.Value = Name;
            }
            // Emojis, gifts and games in a chat begin with a special character and must stay as they are.
            else if (Talk.Contains(member.Name) && text.Length > 0 && char.IsLetter(text[0]))
            {
                member.Value = $"{Name} {Name}{Name}";
            }
            else if (member.Name == "content")
            {
                member.Value = new JObject { ["message"] = $"{Name} {Name}{Name}" }.ToString();
            }
        }
        return all.ToString(Formatting.None);
    }

    /// <summary>Finds texts that leave their box or the screen, texts that cover each other, and buttons that are covered.</summary>
    /// <returns>A key for the position, which is the same for all names, and a description of the problem.</returns>
    public static IEnumerable<(string Where, string What)> Find()
    {
        var labels = App
            .Scenes.All<Label>()
            .Where(label => label.Node.OnInTree && label.Text.Length > 0 && label.Color.A > 0.05f)
            .Select(label => (Label: label, Ink: Ink(label)))
            .Where(label => IsSeen(label.Label.Node, label.Ink))
            .ToList();
        foreach (var (label, ink) in labels)
        {
            var (path, text, own) = (label.Node.Path, label.PlainText, OnScreen(label.Node, label.Node.Box.Area));
            if (ink.Left < 0 || ink.Right > Renderer.Width)
                yield return ("beyond " + path, $"{path} leaves the screen: {text}");
            if (ink.Width > own.Width + 6 || ink.Height > own.Height * 1.25f + 12)
                yield return ("larger " + path, $"{path} is too small for: {text}");
            foreach (var (other, above) in labels.SkipWhile(other => other.Label != label).Skip(1))
            {
                var common = SKRect.Intersect(ink, above);
                if (common is { Width: > 6, Height: > 8 } && PageOf(other.Node) == PageOf(label.Node))
                    yield return ($"under {path} {other.Node.Path}", $"{path} lies under {other.Node.Path}: {text} | {other.PlainText}");
            }
        }
        foreach (var button in App.Scenes.All<ClickReaction>().Select(button => button.Node).Where(node => node.OnInTree))
        {
            if (
                !HitTest.Reaches(button)
                && HitTest.Topmost(button.ToWorld(button.Box.Area.Center)) is { } top
                && PageOf(top) == PageOf(button)
            )
            {
                yield return ("covered " + button.Path, $"{button.Path} is covered by {top.Path}");
            }
        }
    }

    private static Node? PageOf(Node node) => node.FindParent<AppPanel>()?.Node ?? node.FindParent<Popup>()?.Node;

    // Whether the middle of the text is visible. Parents may hide it with a mask or an opacity.
    private static bool IsSeen(Node node, SKRect ink)
    {
        var middle = PointerSystem.ToWorld(new(ink.MidX, Renderer.Height - ink.MidY));
        for (var above = node; above != null; above = above.Parent)
        {
            if (above.Get<OpacityGroup>() is { Alpha: < 0.05f } || above.Get<Mask>()?.Shows(above.ToLocal(middle)) == false)
                return false;
        }
        return ink.Width > 0 && ink.MidY > 0 && ink.MidY < Renderer.Height;
    }

    private static SKRect Ink(Label label)
    {
        // The letters are lower than the line that contains them.
        var ink = label
            .Strips(0, Math.Max(1, label.CharCount))
            .Select(strip => SKRect.Inflate(strip, 0, -strip.Height * 0.2f))
            .Aggregate(SKRect.Empty, (all, strip) => all.IsEmpty ? strip : SKRect.Union(all, strip));
        var area = label.Node.Box.Area;
        return OnScreen(label.Node, new(area.X + ink.Left, area.Top - ink.Bottom, ink.Width, ink.Height));
    }

    private static SKRect OnScreen(Node node, Area area)
    {
        var (one, other) = (
            PointerSystem.ToScreen(node.ToWorld(area.Min)),
            PointerSystem.ToScreen(node.ToWorld(new(area.Right, area.Top)))
        );
        var (least, most) = (Vector2.Min(one, other), Vector2.Max(one, other));
        return new(least.X, Renderer.Height - most.Y, most.X, Renderer.Height - least.Y);
    }
}
