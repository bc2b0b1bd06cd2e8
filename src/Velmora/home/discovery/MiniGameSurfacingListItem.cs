using System.Numerics;

namespace Velmora;

/// <summary>One game in a discovery list.</summary>
public abstract class MiniGameSurfacingListItem : InfiniteListItem<SurfacingItemInfo>
{
    protected Node? _editModeGroup;

    public bool ShowCreator { get; set; } = true;

    public void SetEditMode(bool isEditMode)
    {
        if (_editModeGroup != null) _editModeGroup.On = isEditMode;
    }

    public override void Reset()
    {
        ShowCreator = true;
        SetEditMode(false);
        base.Reset();
    }
}

/// <summary>The game's tile with its title.</summary>
public class MiniGameSurfacingListItem_Default : MiniGameSurfacingListItem
{
    /// <summary>The tile in a row, and its larger twin in a full list.</summary>
    public const float RowSide = 168, FullSide = 224;

    /// <summary>The card that holds the tile in a short list.</summary>
    public static readonly Vector2 CardSize = new(342, 350);

    [WidgetPool("Minigame/MiniGameSurfacingListItem_Default", 6)]
    public sealed class Factory : WidgetFactory<MiniGameSurfacingListItem_Default>;

    [WidgetPool("Minigame/MiniGameSurfacingListItem_Large", 6)]
    public sealed class LargeFactory : WidgetFactory<MiniGameSurfacingListItem_Default>;

    [WidgetPool("Minigame/MiniGameSurfacingListItem_Card", 6)]
    public sealed class CardFactory : WidgetFactory<MiniGameSurfacingListItem_Default>;

    private MiniGameWidget _miniGameWidget = null!;

    public override void Refresh()
    {
        if (Data?.minigameDetails is not { } details || _miniGameWidget.MiniGameKey == details.key) return;
        _miniGameWidget.ShowMaker = ShowCreator;
        _miniGameWidget.MiniGameKey = details.key;
    }

    public override void Reset()
    {
        _miniGameWidget.Reset();
        base.Reset();
    }

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingListItem_Default")]
    private static Node Build() => Build(RowSide);

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingListItem_Large")]
    private static Node BuildLarge() => Build(FullSide);

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingListItem_Card")]
    private static Node BuildCard() => Build(258, CardSize);

    private static Node Build(float side, Vector2? card = null)
    {
        var node = new Node("Game");
        var size = node.Box.Size = card ?? new(side, side + 66);
        node.Add<TapArea>();
        var item = node.Add<MiniGameSurfacingListItem_Default>();
        var tile = node.Put("Tile", 0, 0, size.X, size.Y);
        if (card != null) tile.Dress(Styles.Card);
        var game = card == null ? tile : tile.Put("Game", (size.X - side) / 2, 20, side, side + 66);
        item._miniGameWidget = MiniGameWidget.On<MiniGameWidget>(game, side);
        item._editModeGroup = tile.AddIconSlab(Material.Icons.MaterialIconKind.CloseThick, SlabKind.Destructive, size.X - 44, -12, 56).Node;
        item._editModeGroup.Add<OpacityGroup>().BlocksHits = false;
        item._editModeGroup.On = false;
        var click = node.Add<ClickReaction>();
        click.Scaled = tile;
        return node;
    }
}

/// <summary>A wide picture that promotes a game.</summary>
public sealed class MiniGameSurfacingListItem_Banner : MiniGameSurfacingListItem
{
    public const float Width = 440, Height = 220;

    [WidgetPool("Minigame/MiniGameSurfacingListItem_Banner")]
    public sealed class Factory : WidgetFactory<MiniGameSurfacingListItem_Banner>;

    private GamePoster _poster = null!;

    public override void Refresh()
    {
        if (Data?.minigameDetails is { } details) _poster.Show(details, Data.metadataJson);
    }

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingListItem_Banner")]
    private static Node Build()
    {
        var node = new Node("Banner");
        node.Box.Size = new(Width, Height);
        var item = node.Add<MiniGameSurfacingListItem_Banner>();
        item._poster = GamePoster.On(node.Put("Poster", 0, 0, Width, Height));
        node.Add<ClickReaction>().Scaled = item._poster.Node;
        return node;
    }
}

/// <summary>A game on its own colours, with a tag, its title and its picture at the right.</summary>
public sealed class GamePoster : Component
{
    private Box _ground = null!;
    private Label _title = null!, _tagText = null!;
    private Node _tag = null!;
    private GamePicture _picture = null!;

    public static GamePoster On(Node node)
    {
        var poster = node.Add<GamePoster>();
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        poster._ground = node.Dress(Styles.Tile(Pair.Arcade, 40));
        var inside = node.Fill("Inside");
        inside.Add<Mask>().Corner = 40;
        inside.Fill("Rays").Add<TentRays>().Strength = 0.1f;
        var side = height * 0.74f;
        var light = inside.Put("Light", width - side * 1.42f, height / 2 - side * 0.9f, side * 1.8f, side * 1.8f).Add<Lamp>();
        light.Strength = 0.3f;
        var picture = node.Put("Picture", width - side - 34, (height - side) / 2, side, side);
        poster._picture = GamePicture.On(picture, "");
        picture.Angle = -4;
        poster._tag = node.Put("Tag", 30, 28, 220, 38);
        poster._tag.Dress(new BoxStyle { Fill = Look.Cream, Corner = 12 });
        poster._tagText = poster._tag.Fill("Text").Write("", TextStyle.SmallButton.At(20), Align.Middle).Tone(Look.Ink);
        poster._title = node.Text("", TextStyle.Hero, 30, 76, width - side - 90, height >= 260 ? 86 : 110).Shrink(34);
        poster._title.Under = new Shadow(0, 5, 0, Look.Ink.WithAlpha(0.35f));
        poster._title.MaxLines = height >= 260 ? 1 : 2;
        return poster;
    }

    public void Show(MinigameDetails details, string? metadataJson)
    {
        var promo = Json.Read<PromoItemData>(metadataJson ?? "{}") ?? new();
        var tone = details.background;
        _ground.Style = new BoxStyle { Fill = tone, FillTo = Shapes.Shade(tone, 0.5f), Diagonal = true, Corner = 40, Shadow = Styles.CardShadow };
        _title.Text = string.IsNullOrEmpty(promo.title) ? details.title ?? "" : promo.title;
        _picture.Art = MinigameArt.Icon(details);
        _tag.On = !string.IsNullOrEmpty(promo.tagText);
        _tagText.Text = promo.tagText ?? "";
        if (_tag.On) _tag.At(30, 28, MathF.Ceiling(_tagText.Measure().X) + 32, 38);
    }
}
