using System.Numerics;
using Engine;
using Material.Icons;

namespace Velmora;

/// <summary>Functions that add the common parts of a screen, in the game's style.</summary>
public static class Kit
{
    // ---- buttons

    /// <summary>A button with text. A view has at most one primary button.</summary>
    public static RaisedButton AddButton(
        this Node parent,
        string text,
        ButtonKind kind,
        float x,
        float y,
        float width,
        float height = 72,
        MaterialIconKind? sign = null
    ) => RaisedButton.On(parent.Put(text, x, y, width, height), kind, text, ButtonText(height), sign);

    /// <summary>Makes the node a button that fills it, for rows and groups.</summary>
    public static RaisedButton AddButton(this Node node, string text, ButtonKind kind, MaterialIconKind? sign = null) =>
        RaisedButton.On(node, kind, text, ButtonText(node.Box.Size.Y), sign);

    public static RaisedButton AddIconButton(this Node parent, MaterialIconKind sign, ButtonKind kind, float x, float y, float side = 72) =>
        RaisedButton.On(parent.Put(Glyph.Name(sign), x, y, side, side), kind, "", TextStyle.Button, sign, corner: side * 0.36f);

    private static TextStyle ButtonText(float height) =>
        height >= 86 ? TextStyle.BigButton
        : height > 56 ? TextStyle.Button
        : TextStyle.SmallButton;

    /// <summary>A text link with an arrow.</summary>
    public static ClickReaction AddLink(this Node parent, string text, float right, float y)
    {
        var node = parent.Put(text, right - 160, y, 160, 64);
        node.Add<TapArea>();
        node.Fill("Label").Write(text, TextStyle.Strong.At(23), Align.End).OnSky().Node.Box.InsetMax = new(-30, 0);
        node.Sign(MaterialIconKind.ChevronRight, Look.Cream, 128, 16, 32);
        return node.Add<ClickReaction>();
    }

    // ---- surfaces

    public static Node AddCard(this Node parent, string name, float x, float y, float width, float height, Rgba? awning = null)
    {
        var card = parent.Put(name, x, y, width, height);
        card.AddBox(Styles.Card);
        if (awning is { } tone)
            Awning.Over(card, width > 500 ? AwningSize.Wide : AwningSize.Card, tone);
        return card;
    }

    public static Node AddRow(this Node parent, string name, float x, float y, float width, float height = 80, bool own = false)
    {
        var row = parent.Put(name, x, y, width, height);
        row.AddBox(own ? Styles.OwnRow : Styles.RowOn(parent));
        return row;
    }

    /// <summary>The background of a full page. Its free area shows the distant fair.</summary>
    public static Node Ground(this Node page, BoxStyle? sky = null, FarView view = FarView.Wheel)
    {
        page.Box.Stretch();
        var ground = page.Fill("Ground");
        ground.AddBox(sky ?? Styles.Night);
        ground.AddFair(view);
        return ground;
    }

    /// <summary>The area below a page's head, down to the lower edge. Its free area shows the distant fair too.</summary>
    public static Node PutSheet(this Node page, float top, FarView view = FarView.Wheel)
    {
        var sheet = page.Put("Sheet", 0, top, Look.Width, Look.Height - top);
        sheet.AddBox(Styles.Sheet);
        sheet.AddFair(view);
        return sheet;
    }

    /// <summary>Adds the distant fair along the lower edge. It hides itself when most of it is covered.</summary>
    public static void AddFair(this Node ground, FarView view = FarView.Wheel) => ground.AddFair("far", view).Add<FarFair>().View = view;

    /// <param name="light">"far" for dark pages, "board" for bright boards.</param>
    internal static Node AddFair(this Node ground, string light, FarView view)
    {
        var fair = ground.PutLow("Fair", FarFair.Height);
        fair.Picture($"backgrounds/{light}-{view}".ToLowerInvariant());
        fair.Put("Lights", Look.Width - FarLights.Side, 60, FarLights.Side, FarLights.Side).Add<FarLights>().View = view;
        return fair;
    }

    /// <summary>Top of a page's main button. The button is 88 high, so that it ends at the same height on all pages.</summary>
    public const float MainTop = 1424;

    /// <summary>
    /// Covers the lower end of a sheet's list behind the main button, in the sheet's colour. The list fades out above it.
    /// </summary>
    /// <param name="top">Top of the button.</param>
    public static Node AddFooter(this Node page, float top = MainTop)
    {
        var footer = page.Put("Footer", 0, top - FooterRoom, Look.Width, Look.Height - top + FooterRoom);
        footer.AddFade(0);
        footer.Put("Floor", 0, ListEnd, Look.Width, footer.Box.Size.Y - ListEnd).AddBox(Floor).Hits = false;
        return footer;
    }

    /// <summary>Makes a list fade out above such a footer.</summary>
    public static void AddFade(this Node foot, float top) => foot.Put("Fade", 0, top, Look.Width, ListEnd).AddBox(Fading).Hits = false;

    /// <summary>Height of the footer above its button.</summary>
    public const float FooterRoom = ListEnd + 12;

    private static readonly Rgba SheetEnd = Styles.Sheet.FillTo!.Value;
    private static readonly BoxStyle Fading = new() { Fill = SheetEnd.WithAlpha(0), FillTo = SheetEnd };

    /// <summary>The background of buttons and rows that stay in front of a sheet's list.</summary>
    internal static readonly BoxStyle Floor = new() { Fill = SheetEnd };

    /// <summary>Makes a long list in a popup fade out at its lower end instead of being cut off.</summary>
    /// <param name="window">Its content needs <see cref="ListEnd"/> as free space below the last row.</param>
    public static void AddListEnd(this Node window) => window.PutLow("End", ListEnd).AddBox(ListFading).Hits = false;

    public const float ListEnd = 40;

    private static readonly Rgba PopupLow = Rgba.Lerp(Look.Night6, Look.Night7, 0.85f);
    private static readonly BoxStyle ListFading = new() { Fill = PopupLow.WithAlpha(0), FillTo = PopupLow };

    /// <summary>The head of an inner page: back button and title, with free space at the right.</summary>
    public static RaisedButton AddPageHead(this Node page, string title, string subtitle = "")
    {
        var back = page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, Look.Margin, 24);
        page.Text(title, TextStyle.SmallTitle, 113, subtitle.Length > 0 ? 20 : 36, 420, 48).OneLine();
        if (subtitle.Length > 0)
            page.Text(subtitle, TextStyle.Label.At(22), 113, 68, 420, 30).Tone(Look.Mist).OneLine();
        return back;
    }

    /// <summary>Top of the sheet below the head of a main area.</summary>
    public const float AreaHead = 266;

    /// <summary>The head of a main area: its colour, and its picture in two rings of light. Returns the back button.</summary>
    public static RaisedButton AddAreaHead(this Node page, string title, Pair ground, string picture, Rgba? words = null)
    {
        const float side = 228,
            middle = 606;
        // Reaches below the sheet's top, because the sheet has round corners.
        var head = page.Put("Head", 0, 0, Look.Width, AreaHead + Styles.Sheet.Corner);
        head.AddBox(Styles.Ground(ground));
        head.Add<Mask>();
        foreach (var ring in new[] { 480f, 310f })
        {
            head.Put("Ring", middle - ring / 2, AreaHead / 2 - ring / 2, ring, ring)
                .AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.13f), Corner = ring / 2 });
        }
        head.Sprite(picture, middle - side / 2, (AreaHead - side) / 2, side, side);
        page.Text(title, TextStyle.Hero.At(68), 120, 22, 380, 76).Tone(words ?? Look.Ink).Shrink(50);
        return page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.OnBright, Look.Margin, 24);
    }

    // ---- small parts

    /// <summary>A count on a golden badge.</summary>
    public static Label AddBadge(this Node parent, string count, float x, float y)
    {
        var width = MathF.Max(34, 20 + count.Length * 13);
        var badge = parent.Put("Badge", x, y, width, 34);
        badge.AddBox(GoldTag);
        return badge.Fill("Count").Write(count, TextStyle.SmallButton.At(20), Align.Middle).Tone(Look.Ink);
    }

    /// <summary>Shows a count, abbreviated when the full number is too wide.</summary>
    public static void Tally(this Label label, long count)
    {
        label.Text = $"{count:N0}";
        if (!label.HasRoom)
            label.Text = string.Format(InShort, "{0}", count);
    }

    /// <summary>Shows the count on the badge; 0 hides the badge.</summary>
    /// <param name="stays">The side that stays in place when the badge becomes wider.</param>
    public static void Count(this Label badge, int count, Align stays = Align.End)
    {
        var tag = badge.Node.Parent!;
        tag.On = count > 0;
        badge.Text = count > 99 ? "99+" : count.ToString(System.Globalization.CultureInfo.InvariantCulture);
        var room = new Vector2(20 + badge.Text.Length * 13, 34);
        if (stays == Align.End)
            tag.Box.InsetMin = tag.Box.InsetMax - room;
        else
            tag.Box.InsetMax = tag.Box.InsetMin + room;
    }

    private static readonly BoxStyle GoldTag = new() { Fill = Look.Gold, Corner = 12 };

    public static Node AddDot(this Node parent, float x, float y)
    {
        var dot = parent.Put("New", x, y, 16, 16);
        dot.AddBox(CoralDot);
        return dot;
    }

    private static readonly AbbreviatedCountFormat InShort = new();
    private static readonly BoxStyle CoralDot = new() { Fill = Look.Coral, Corner = 8 };

    /// <summary>Dark text on a coloured ground.</summary>
    public static Node AddTag(this Node parent, string text, Rgba color, float x, float y, float height = 36)
    {
        var tag = parent.Put("Tag", x, y, 100, height);
        tag.AddBox(new BoxStyle { Fill = color, Corner = 12 });
        var label = tag.Fill("Text").Write(text, TextStyle.SmallButton.At(20), Align.Middle).Tone(Look.Ink);
        label.Wrap = false;
        tag.At(x, y, MathF.Ceiling(label.Measure().X) + 28, height);
        return tag;
    }

    /// <summary>The avatar of a player who is not known yet.</summary>
    public static Node AddUnknownFace(this Node parent, float x, float y, float side)
    {
        var face = parent.Put("Unknown", x, y, side, side);
        face.AddBox(
            new BoxStyle
            {
                Fill = Look.Sky,
                FillTo = Look.Violet,
                Corner = side / 2,
                Border = MathF.Max(4, side * 0.035f),
                BorderColor = Look.Cream,
                Shadow = Styles.ButtonShadow with { Y = 4, Blur = 10 },
            }
        );
        face.Text("?", TextStyle.Hero.At(side * 0.7f), 0, side * 0.1f, side, side * 0.8f, Align.Middle).Rim(Look.Violet);
        return face;
    }

    // ---- states

    /// <summary>An empty state: a friendly face, a title, one sentence, and a button for the next step.</summary>
    /// <param name="height">Height of the free area. In a high one, such as a whole page, the face is larger.</param>
    public static RaisedButton? AddEmpty(
        this Node parent,
        string face,
        string head,
        string line,
        string lead = "",
        ButtonKind kind = ButtonKind.Primary,
        float height = 480
    )
    {
        var side = Math.Clamp(height - (lead.Length > 0 ? 250 : 160), 0, Math.Clamp(height * 0.36f, 200, 320));
        var empty = new Node("Empty", parent);
        empty.Box.Size = new(600, side + (lead.Length > 0 ? 242 : 150));
        empty.Put("Light", 300 - side * 0.75f, side * -0.25f, side * 1.5f, side * 1.5f).Add<Lamp>().Strength = 0.2f;
        Critter.On(empty, face, 300 - side / 2, 0, side);
        empty.Text(head, TextStyle.Head, 0, side + 24, 600, 48, Align.Middle).Shrink(28).OnSky();
        empty.Text(line, TextStyle.Body, 40, side + 80, 520, 70, Align.Middle).Tone(Look.Mist).FromTop().OnSky();
        return lead.Length > 0 ? empty.AddButton(lead, kind, 150, side + 170, 300).OnSky() : null;
    }

    /// <summary>An empty state for low areas: the texts are next to the face.</summary>
    public static void AddEmptyBeside(this Node parent, string face, string head, string line)
    {
        var side = MathF.Min(parent.Box.Size.Y, 180);
        var empty = new Node("Empty", parent);
        empty.Box.Size = new(600, side);
        empty.Put("Light", side * -0.25f, side * -0.25f, side * 1.5f, side * 1.5f).Add<Lamp>().Strength = 0.2f;
        Critter.On(empty, face, 0, 0, side);
        empty.Text(head, TextStyle.Head, side + 32, side / 2 - 62, 568 - side, 48).Shrink(28).OneLine().OnSky();
        empty.Text(line, TextStyle.Body, side + 32, side / 2 - 8, 568 - side, 70).Tone(Look.Mist).FromTop().OnSky();
    }

    /// <summary>Five light bulbs that light up one after another.</summary>
    public static BulbRun AddLoading(this Node parent) => BulbRun.On(parent, 5, 11);
}

/// <summary>An invisible graphic that receives taps.</summary>
public sealed class TapArea : Graphic
{
    protected override bool TellsChanges => true;

    public override void Draw(SkiaSharp.SKCanvas canvas, float width, float height, float alpha) { }
}
