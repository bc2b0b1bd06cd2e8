/*
 * Defines the bricks that carry a sign or a number of points. Build in PowerBrickObject takes a
 * brick from the base builder, puts a tinted face behind its content and adds the sign if there is
 * one; PointsBrickBase builds on that with a label in place of the sign. The sealed classes supply
 * the template key, the brick type and their default settings. The bomb names no item to drop and
 * instead reports what it touches through ExplodeBomb.
 */
namespace Velmora;

/// <summary>A brick with a sign, in a colour that no plain brick has. Most of them drop an item.</summary>
public abstract class PowerBrickObject<T> : BrickObject<T>
    where T : BrickObjectConfig, new()
{
    /// <summary>
    /// Set by Build. Color reads its tint, so the face must be there before anything asks for the
    /// colour.
    /// </summary>
    private BrickFace _face = null!;

    public override Rgba Color => _face.Tint;

    protected static TBrick Build<TBrick>(string key, Rgba color, string? sign = null)
        where TBrick : PowerBrickObject<T>, new()
    {
        // With the key alone, this call goes to the builder of the base class and not back to this
        // method.
        var brick = Build<TBrick>(key);
        var look = brick.Node.Fill("Look");
        // First among the children, so that the face lies behind whatever the base builder has
        // added.
        look.Index = 0;
        brick._face = look.Add<BrickFace>();
        brick._face.Tint = color;
        if (sign == null)
            return brick;
        // The sign fits above the lower edge.
        var picture = look.Fill("Sign", 5);
        picture.Box.InsetMin += new System.Numerics.Vector2(0, 7);
        (picture.Add<SpritePicture>().Key, picture.Get<SpritePicture>()!.Hits) = (sign, false);
        return brick;
    }
}

public abstract class PointsBrickBase<T> : PowerBrickObject<T>
    where T : BrickObjectConfig, new()
{
    private Label _pointsText = null!;
    /// <summary>
    /// The full text from Build. ProcessConfig shortens this and not the label's text, so a brick
    /// that is made wide again gets its full text back.
    /// </summary>
    private string _points = "";

    /// <summary>
    /// Below a width of 75 the text +1000 becomes +1K, while -500 contains no 000 and stays as it
    /// is. At exactly 75 the full text is shown. The config must be set before this runs, because
    /// its size decides the form.
    /// </summary>
    public override Task ProcessConfig()
    {
        // Small bricks have no room for four digits.
        _pointsText.Text = config!.sizeDelta.X < 75 ? _points.Replace("000", "K") : _points;
        return base.ProcessConfig();
    }

    protected static TBrick Build<TBrick>(string key, Rgba color, Rgba ink, string points)
        where TBrick : PointsBrickBase<T>, new()
    {
        var brick = Build<TBrick>(key, color);
        var words = brick.Node.Fill("Points", 4);
        // Keeps the lowest 7 units free, as for a sign, and moves the left edge in by 2.
        words.Box.InsetMin += new System.Numerics.Vector2(2, 7);
        brick._points = points;
        brick._pointsText = words.Write(points, TextStyle.BigNumber.At(30), Align.Middle).Tone(ink).Shrink(20);
        brick._pointsText.Wrap = false;
        return brick;
    }
}

public sealed class PointsBrickObject : PointsBrickBase<PointsBrickObject.PointsBrickObjectConfig>
{
    public const string Key = "BB_Brick_Points";

    public sealed class PointsBrickObjectConfig : BrickObjectConfig
    {
        /// <summary>
        /// The template writes this default on the brick, so a new number here changes the label
        /// too.
        /// </summary>
        public int points = 1000;
    }

    public override BrickObjectType BrickOType => BrickObjectType.BonusPoints;
    public override string DroppableItem => "BB_Dropable_Points";

    [Template(Key)]
    private static Node Build() =>
        Build<PointsBrickObject>(Key, Look.Gold, Look.Ink, FormattableString.Invariant($"+{new PointsBrickObjectConfig().points}")).Node;
}

public sealed class PenaltyPointsBrickObject : PointsBrickBase<PenaltyPointsBrickObject.PenaltyPointsBrickObjectConfig>
{
    public const string Key = "BB_Brick_Penalty";

    public sealed class PenaltyPointsBrickObjectConfig : BrickObjectConfig
    {
        /// <summary>
        /// The minus belongs to the number, so the template adds no sign, unlike the points brick
        /// with its plus.
        /// </summary>
        public int points = -500;
    }

    public override BrickObjectType BrickOType => BrickObjectType.PenaltyPoints;
    public override string DroppableItem => "BB_Dropable_Penalty";

    [Template(Key)]
    private static Node Build() =>
        Build<PenaltyPointsBrickObject>(
            Key,
            "#BE3871",
            Look.Cream,
            FormattableString.Invariant($"{new PenaltyPointsBrickObjectConfig().points}")
        ).Node;
}

public sealed class ShieldBrickObject : PowerBrickObject<ShieldBrickObject.ShieldBrickObjectConfig>
{
    public const string Key = "BB_Brick_Shield";

    public sealed class ShieldBrickObjectConfig : BrickObjectConfig;

    public override BrickObjectType BrickOType => BrickObjectType.FloorShield;
    public override string DroppableItem => "BB_Dropable_Shield";

    /// <summary>Sprites of the floor shield, one for each ball that it can save.</summary>
    public IReadOnlyList<string> GetShieldCrackSprites() => ["shield-1", "shield-2", "shield-3"];

    [Template(Key)]
    private static Node Build() => Build<ShieldBrickObject>(Key, Look.Mint, "sign-shield").Node;
}

public sealed class PaddleShooterBrickObject : PowerBrickObject<PaddleShooterBrickObject.PaddleShooterBrickObjectConfig>
{
    public const string Key = "BB_Brick_Lasers";

    public sealed class PaddleShooterBrickObjectConfig : BrickObjectConfig
    {
        public int bulletCount = 20;
    }

    public override BrickObjectType BrickOType => BrickObjectType.PaddleShooter;
    public override string DroppableItem => "BB_Dropable_Lasers";

    [Template(Key)]
    private static Node Build() => Build<PaddleShooterBrickObject>(Key, Look.Coral, "sign-lasers").Node;
}

public sealed class PaddleExpansionBrickObject : PowerBrickObject<PaddleExpansionBrickObject.PaddleExpansionBrickObjectConfig>
{
    public const string Key = "BB_Brick_Expand";

    public sealed class PaddleExpansionBrickObjectConfig : BrickObjectConfig
    {
        public int sizeIncrease = 60;
    }

    public override BrickObjectType BrickOType => BrickObjectType.PaddleExpansion;
    public override string DroppableItem => "BB_Dropable_Expand";

    [Template(Key)]
    private static Node Build() => Build<PaddleExpansionBrickObject>(Key, "#8EE05A", "sign-expand").Node;
}

public sealed class PaddleShrinkBrickObject : PowerBrickObject<PaddleShrinkBrickObject.PaddleShrinkBrickObjectConfig>
{
    public const string Key = "BB_Brick_Shrink";

    public sealed class PaddleShrinkBrickObjectConfig : BrickObjectConfig
    {
        public int sizeDecrease = 50;
    }

    public override BrickObjectType BrickOType => BrickObjectType.PaddleShrink;
    public override string DroppableItem => "BB_Dropable_Shrink";

    [Template(Key)]
    private static Node Build() => Build<PaddleShrinkBrickObject>(Key, "#FF9AE0", "sign-shrink").Node;
}

/// <summary>Destroys the bricks around it.</summary>
public sealed class BombBrickObject : PowerBrickObject<BombBrickObject.BombBrickObjectConfig>
{
    public const string Key = "BB_Brick_Bomb";

    public sealed class BombBrickObjectConfig : BrickObjectConfig;

    /// <summary>
    /// Set at the first explosion and not cleared in this class. Two bombs that touch can find each
    /// other, and this flag keeps them from setting each other off without end.
    /// </summary>
    private bool _bombActivated;

    public override BrickObjectType BrickOType => BrickObjectType.Bomb;

    /// <summary>Returns the bricks that touch the bomb. A bomb explodes only once.</summary>
    public void ExplodeBomb(out List<Node> bricks, out System.Numerics.Vector2 extent)
    {
        bricks = [];
        // Filled in before the early return, so the caller also gets a size and an empty list from
        // a bomb that has already gone off.
        extent = Node.Box.Size;
        if (_bombActivated)
            return;
        _bombActivated = true;
        var found = new List<Collider>();
        // The query needs the brick's own collider and puts its hits into found. They are not
        // filtered by type, so the caller receives the node of whatever the physics reports.
        WorldRoot.Of(Node).Physics.Overlapping(Node.Get<Collider>()!, found);
        bricks.AddRange(found.Select(collider => collider.Node));
    }

    [Template(Key)]
    private static Node Build() => Build<BombBrickObject>(Key, Look.VioletText, "sign-bomb").Node;
}
