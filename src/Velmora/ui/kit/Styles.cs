using Engine;

namespace Velmora;

/// <summary>The styles of buttons, cards and other surfaces.</summary>
public static class Styles
{
    private static readonly Rgba Dark = new(8 / 255f, 10 / 255f, 40 / 255f);

    public static readonly Shadow ButtonShadow = new(0, 8, 14, Dark.WithAlpha(0.34f));
    public static readonly Shadow CardShadow = new(0, 10, 20, Dark.WithAlpha(0.42f));
    public static readonly Shadow PopupShadow = new(0, 28, 60, Dark.WithAlpha(0.65f));
    public static readonly Shadow GoldGlow = new(0, 0, 28, Look.Gold.WithAlpha(0.45f));

    public static readonly BoxStyle Card = new()
    {
        Fill = Look.Night6,
        FillTo = Look.Night7,
        Corner = 32,
        Shadow = CardShadow,
    };
    public static readonly BoxStyle Popup = new()
    {
        Fill = Look.Night6,
        FillTo = Look.Night7,
        Corner = 44,
        Shadow = PopupShadow,
    };
    public static readonly BoxStyle Sheet = new()
    {
        Fill = Look.Night7,
        FillTo = Look.Night8,
        Corner = 40,
        TopOnly = true,
        Shadow = CardShadow with { Y = -6 },
    };
    public static readonly BoxStyle Row = new() { Fill = Look.Row, Corner = 24 };
    public static readonly BoxStyle OwnRow = new() { Fill = Look.OwnRow, Corner = 24 };

    /// <summary>The style of a row. On popups it is lighter, because they have the colour of normal rows. Text on it is cream.</summary>
    public static BoxStyle RowOn(Node ground) => ground.FindParent<Box>() is { Style: var style } && style == Popup ? OwnRow : Row;

    /// <summary>A cell on a popup or a sheet. A darker one would be hard to see there.</summary>
    public static readonly BoxStyle PopupCell = new()
    {
        Fill = Look.OwnRow,
        Corner = 28,
        Lip = 6,
        LipColor = "#262D6A",
    };

    public static readonly BoxStyle Well = new() { Fill = Look.Well, Corner = 24 };
    public static readonly BoxStyle Input = Well with { Border = 3, BorderColor = Look.Line };
    public static readonly BoxStyle InputActive = Input with { BorderColor = Look.Gold };
    public static readonly BoxStyle InputRefused = Input with { BorderColor = Look.Coral };
    public static readonly BoxStyle Night = new() { Fill = Look.Night8, FillTo = Look.Night9 };
    public static readonly BoxStyle Dimmer = new() { Fill = new Rgba(12 / 255f, 14 / 255f, 48 / 255f, 0.8f) };
    public static readonly BoxStyle QuietTab = new() { Fill = Look.Night7, Corner = 24 };

    /// <summary>The same on a sheet, which has nearly the colour of a normal tab.</summary>
    public static readonly BoxStyle SheetTab = QuietTab with { Fill = "#353E92" };

    public static BoxStyle QuietTabOn(Node ground) =>
        ground.FindParent<Box>() is { Style: var style } && style == Sheet ? SheetTab : QuietTab;

    public static readonly BoxStyle SubTabOn = new() { Fill = Look.Cream, Corner = 18 };
    public static readonly BoxStyle SubTabOff = new() { Fill = "#353E92", Corner = 18 };
    public static readonly BoxStyle Capsule = new() { Fill = Look.Ink.WithAlpha(0.88f), Corner = 100 };

    /// <summary>A background with a gradient.</summary>
    public static BoxStyle Ground(Pair pair, float corner = 0) =>
        new()
        {
            Fill = pair.From,
            FillTo = pair.To,
            Corner = corner,
        };

    /// <summary>A tile or picture, with a gradient from corner to corner.</summary>
    public static BoxStyle Tile(Pair pair, float corner) =>
        new()
        {
            Fill = pair.From,
            FillTo = pair.To,
            Diagonal = true,
            Corner = corner,
        };

    /// <summary>Cream paper with text, on boards.</summary>
    public static readonly BoxStyle Paper = new()
    {
        Fill = Look.Cream,
        Corner = 44,
        Lip = 14,
        LipColor = "#D9CBAF",
        Shadow = CardShadow,
    };

    /// <summary>Adds a golden frame and glow to a selected element.</summary>
    public static BoxStyle Selected(BoxStyle style) => style with { Border = 5, BorderColor = Look.Gold, Glow = GoldGlow };
}
