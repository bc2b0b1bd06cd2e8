using Engine;

namespace Velmora;

/// <summary>Colours and measures of the game: cool backgrounds, and warm colours for controls.</summary>
public static class Look
{
    public static readonly Rgba Night9 = "#0F1234",
        Night8 = "#1A1F57",
        Night7 = "#272E74",
        Night6 = "#343D97";
    public static readonly Rgba Row = "#2C3480",
        OwnRow = "#4350A8",
        PickerCell = "#323B90",
        SelectedCell = "#5562C4";
    public static readonly Rgba Well = "#14183F",
        Line = "#5A66C8";
    public static readonly Rgba Cream = "#FFF6E4",
        Mist = "#C3CAF8",
        Ink = "#171A45",
        Hint = "#9AA3DC";
    public static readonly Rgba Gold = "#FFC53D",
        GoldLip = "#C77A0C",
        Silver = "#CFD6F5",
        Bronze = "#F0A56B",
        Mint = "#3BDCC0",
        MintLip = "#128C7E",
        MintText = "#55FFE3";
    public static readonly Rgba Coral = "#FF6D63",
        CoralLip = "#A93244",
        CoralText = "#FF9A8F",
        Sky = "#6BDEF9",
        SkyLip = "#2A92C4",
        SkyText = "#8DE9FF";
    public static readonly Rgba Violet = "#8077F0",
        VioletLip = "#4B41B4",
        VioletText = "#C9C1FF";
    public static readonly Rgba Leaf = "#87C014",
        Badge = "#33BABA",
        BulbOn = "#9DFFE9";
    public static readonly Rgba CreamLip = "#C5B59A",
        Dimmer = "#0C0E30CC";

    /// <summary>Side margin of pages, width of their content, and side margin of sheets.</summary>
    public const float Margin = 25,
        Content = 700,
        SheetMargin = 32;

    /// <summary>Size of the screen in logical units, and height of its bars.</summary>
    public const float Width = 750,
        Height = 1540,
        NavHeight = 120,
        RoofHeight = 112;
}

/// <summary>The two colours of a gradient, from top to bottom, or from corner to corner on tiles.</summary>
public readonly record struct Pair(Rgba From, Rgba To)
{
    public static readonly Pair Card = new(Look.Night6, Look.Night7);
    public static readonly Pair Night = new(Look.Night8, Look.Night9);
    public static readonly Pair Numbers = new("#2FD6B4", "#0B6C98"),
        Memory = new("#FF9A8F", "#C93A6B"),
        Focus = new("#93A5FF", "#4B46C8");
    public static readonly Pair Speed = new("#FFC46B", "#E8693A"),
        Logic = new("#FFAF86", "#D4517A"),
        Arcade = new("#6BDEF9", "#9C74E8");
    public static readonly Pair Friends = new("#7FE3F5", "#3F8FE0"),
        Store = new("#FF9A8F", "#C93A6B"),
        Tournaments = new("#FF9AC8", "#C13F9A");
    public static readonly Pair Leagues = new("#FFC46B", "#E8693A"),
        Goals = new("#8FF0D4", "#23A493"),
        Rewards = new("#FFE08A", "#F5A12C");
    public static readonly Pair GameLab = new("#6BDEF9", "#9C74E8"),
        Dusk = new("#2B2C86", "#7A4AA6"),
        BoardNumbers = new("#0CCCAD", "#00548E");
}
