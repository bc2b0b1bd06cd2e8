/*
 * Draws a star from three glyphs: a dark rim, the star itself and a dark inset. On creates them on
 * a node, and the badgeIcon setter then recolours the star and switches the inset. A badge must
 * therefore come from On, because the setter uses the glyphs that On assigns.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The coloured star on the player's own preset.</summary>
public sealed class GameLabFavoriteBadge : Component
{
    public static readonly Rgba Yellow = "#F7CD2D",
        Red = "#FF7080",
        Blue = "#50BEEC";
    public static readonly Rgba Green = "#8ED645",
        Purple = "#9C72E9",
        Orange = "#F6A131";

    private Glyph icon = null!,
        insetIcon = null!;
    private GameLabFavoriteIcon _badgeIcon;

    public GameLabFavoriteIcon badgeIcon
    {
        get => _badgeIcon;
        set
        {
            _badgeIcon = value;
            UpdateUI();
        }
    }

    private void UpdateUI()
    {
        // Default has no arm and gives null, which both lines below read: YellowStar gives its
        // yellow with the inset off, Default gives white with the inset on.
        var color = _badgeIcon switch
        {
            GameLabFavoriteIcon.YellowStar => Yellow,
            GameLabFavoriteIcon.RedStar => Red,
            GameLabFavoriteIcon.BlueStar => Blue,
            GameLabFavoriteIcon.GreenStar => Green,
            GameLabFavoriteIcon.PurpleStar => Purple,
            GameLabFavoriteIcon.OrangeStar => Orange,
            _ => default(Rgba?),
        };
        icon.Color = color ?? Rgba.White;
        insetIcon.Node.On = color == null;
    }

    /// <summary>Adds a star with the size of the node. Its dark edge makes it visible on any picture.</summary>
    public static GameLabFavoriteBadge On(Node node)
    {
        var badge = node.Add<GameLabFavoriteBadge>();
        // Added before the star, which then covers all but its edge; the inset of -4 makes the rim
        // larger than the node.
        Sign("Rim", -4, Look.Ink);
        badge.icon = Sign("Star", 0, Rgba.White);
        badge.insetIcon = Sign("Inset", 9, Look.Ink);
        return badge;

        Glyph Sign(string name, float inset, Rgba color)
        {
            var sign = node.Fill(name, inset).Add<Glyph>();
            (sign.Kind, sign.Color, sign.Hits) = (MaterialIconKind.Star, color, false);
            return sign;
        }
    }
}
