/*
 * Defines the bubbles that carry a power, and sorts them by when the power acts and whether it
 * harms the player. The abstract classes only answer the flags HasPower, ActivatePowerImmediately
 * and IsNegativePower. The sealed kinds add a type, a template and a record with any amounts; the
 * effects themselves are not carried out here. A kind's base class therefore decides how it is
 * treated, and its Key also ties it to its sign and type in BubbleArt.Powers.
 */
namespace Velmora;

public abstract class PowerBubble<T> : BubbleObject<T>
    where T : BubbleObjectConfig, new()
{
    /// <summary>
    /// Overrides the false of BubbleObject for all kinds below, whether they are kept, act at once
    /// or do harm.
    /// </summary>
    public override bool HasPower => true;
}

/// <summary>A power that is kept when the bubble leaves the wall, until the player shoots it.</summary>
public abstract class ShotPowerBubble<T> : PowerBubble<T>
    where T : BubbleObjectConfig, new();

/// <summary>A power that acts when the bubble leaves the wall.</summary>
public abstract class InstantPowerBubble<T> : PowerBubble<T>
    where T : BubbleObjectConfig, new()
{
    /// <summary>
    /// ShotPowerBubble leaves this at the inherited false, which is what marks its powers as kept
    /// for a shot.
    /// </summary>
    public override bool ActivatePowerImmediately => true;
}

/// <summary>A power that harms the player.</summary>
public abstract class NegativePowerBubble<T> : InstantPowerBubble<T>
    where T : BubbleObjectConfig, new()
{
    /// <summary>
    /// Comes on top of the two flags inherited from InstantPowerBubble, so a harmful power also
    /// acts at once.
    /// </summary>
    public override bool IsNegativePower => true;
}

/// <summary>Burns its way through the wall.</summary>
public sealed class BubbleObjectFireBall : ShotPowerBubble<BubbleObjectFireBall.BubbleObjectFireBallConfig>
{
    /// <summary>
    /// Serves as template key, as entry in BubbleArt.Powers and as start of the art key, as in
    /// "BubblePower_Fire_Glossy_Visual". Changing it means that records stored with the old key no
    /// longer find this template.
    /// </summary>
    public const string Key = "BubblePower_Fire";

    /// <summary>
    /// Adds no settings, but gives the kind a config type of its own for the type parameter of
    /// BubbleObject.
    /// </summary>
    public sealed class BubbleObjectFireBallConfig : BubbleObjectConfig;

    /// <summary>
    /// Must agree with the type that BubbleArt.Powers lists for the same key, because
    /// BubbleArt.TypeOf answers from there without a bubble at hand.
    /// </summary>
    public override BubbleObjectType BubbleType => BubbleObjectType.FireBubble;

    [Template(Key)]
    private static Node Build() => Build<BubbleObjectFireBall>(Key).Node;
}

/// <summary>Destroys the bubbles around the cell where it lands.</summary>
public sealed class BubbleObjectBomb : ShotPowerBubble<BubbleObjectBomb.BubbleObjectBombConfig>
{
    public const string Key = "BubblePower_Bomb";

    public sealed class BubbleObjectBombConfig : BubbleObjectConfig
    {
        /// <summary>Kept for stored levels. The blast always has the same size.</summary>
        public int radius = 5;
    }

    public override BubbleObjectType BubbleType => BubbleObjectType.BombBubble;

    /// <summary>
    /// The node has no sign or colour yet. Both belong to the art that ProcessConfig puts into the
    /// slot.
    /// </summary>
    [Template(Key)]
    private static Node Build() => Build<BubbleObjectBomb>(Key).Node;
}

/// <summary>Takes the colour of the largest group beside the cell where it lands.</summary>
public sealed class BubbleObjectRainbow : ShotPowerBubble<BubbleObjectRainbow.BubbleObjectRainbowConfig>
{
    public const string Key = "BubblePower_Rainbow";

    public sealed class BubbleObjectRainbowConfig : BubbleObjectConfig;

    public override BubbleObjectType BubbleType => BubbleObjectType.RainbowBubble;

    [Template(Key)]
    private static Node Build() => Build<BubbleObjectRainbow>(Key).Node;
}

/// <summary>Destroys all bubbles in the colour of the largest group beside the cell where it lands.</summary>
public sealed class BubbleObjectColorEliminator : ShotPowerBubble<BubbleObjectColorEliminator.BubbleObjectColorEliminatorConfig>
{
    public const string Key = "BubblePower_ColorEliminator";

    public sealed class BubbleObjectColorEliminatorConfig : BubbleObjectConfig;

    public override BubbleObjectType BubbleType => BubbleObjectType.ColorEliminatorBubble;

    [Template(Key)]
    private static Node Build() => Build<BubbleObjectColorEliminator>(Key).Node;
}

/// <summary>Collected like a power for shots, but it cannot be shot.</summary>
public sealed class BubbleObjectColorSplash : ShotPowerBubble<BubbleObjectColorSplash.BubbleObjectColorSplashConfig>
{
    /// <summary>
    /// Listed in BubbleArt.Powers like the others, so it gets a sign, "splash", although it is only
    /// collected.
    /// </summary>
    public const string Key = "BubblePower_ColorSplash";

    public sealed class BubbleObjectColorSplashConfig : BubbleObjectConfig;

    public override BubbleObjectType BubbleType => BubbleObjectType.ColorSplashBubble;

    [Template(Key)]
    private static Node Build() => Build<BubbleObjectColorSplash>(Key).Node;
}

/// <summary>Destroys its whole row.</summary>
public sealed class BubbleObjectHorizontalLine : InstantPowerBubble<BubbleObjectHorizontalLine.BubbleObjectHorizontalLineConfig>
{
    public const string Key = "BubblePower_HorizontalLine";

    public sealed class BubbleObjectHorizontalLineConfig : BubbleObjectConfig;

    /// <summary>
    /// The type is named after the direction alone, while class and key say "HorizontalLine".
    /// BubbleArt.Powers joins the two.
    /// </summary>
    public override BubbleObjectType BubbleType => BubbleObjectType.HorizontalBubble;

    [Template(Key)]
    private static Node Build() => Build<BubbleObjectHorizontalLine>(Key).Node;
}

/// <summary>
/// Acts at once when it leaves the wall. This class only carries the amount in its record.
/// </summary>
public sealed class BubbleObjectShotsAdder : InstantPowerBubble<BubbleObjectShotsAdder.BubbleObjectShotsAdderConfig>
{
    public const string Key = "BubblePower_ShotsAdder";

    public sealed class BubbleObjectShotsAdderConfig : BubbleObjectConfig
    {
        /// <summary>
        /// Applies when a record does not set the field, as in the empty one that Record creates on
        /// first use.
        /// </summary>
        public int addAmount = 5;
    }

    public override BubbleObjectType BubbleType => BubbleObjectType.ShotsAdderBubble;

    [Template(Key)]
    private static Node Build() => Build<BubbleObjectShotsAdder>(Key).Node;
}

/// <summary>
/// An instant power as well, with its amount in the record instead of a fixed value in the code.
/// </summary>
public sealed class BubbleObjectPoints : InstantPowerBubble<BubbleObjectPoints.BubbleObjectPointsConfig>
{
    public const string Key = "BubblePower_Points";

    public sealed class BubbleObjectPointsConfig : BubbleObjectConfig
    {
        /// <summary>
        /// Set per bubble, so two of them in one level may differ; 500 holds only where the record
        /// gives no value.
        /// </summary>
        public int pointsToAdd = 500;
    }

    public override BubbleObjectType BubbleType => BubbleObjectType.PointsBubble;

    [Template(Key)]
    private static Node Build() => Build<BubbleObjectPoints>(Key).Node;
}

/// <summary>Adds bubbles to the wall.</summary>
public sealed class BubbleObjectBubbleAdder : NegativePowerBubble<BubbleObjectBubbleAdder.BubbleObjectBubbleAdderConfig>
{
    /// <summary>
    /// The prefix differs from the helpful powers, but BubbleArt looks up the whole key, so it is
    /// still found as a power with the sign "more".
    /// </summary>
    public const string Key = "BubbleHazard_BubblesAdder";

    public sealed class BubbleObjectBubbleAdderConfig : BubbleObjectConfig
    {
        /// <summary>
        /// Nothing here limits the number, so a stored level may hold zero or a negative one.
        /// </summary>
        public int bubbleAddAmount = 5;
    }

    public override BubbleObjectType BubbleType => BubbleObjectType.BubblesAdderBubble;

    [Template(Key)]
    private static Node Build() => Build<BubbleObjectBubbleAdder>(Key).Node;
}

/// <summary>
/// Harmful and instant through its base class. The amount is stored as a positive number by
/// default, and the flag, not the sign of the number, marks the harm.
/// </summary>
public sealed class BubbleObjectShotsStealer : NegativePowerBubble<BubbleObjectShotsStealer.BubbleObjectShotsStealerConfig>
{
    public const string Key = "BubbleHazard_ShotsStealer";

    public sealed class BubbleObjectShotsStealerConfig : BubbleObjectConfig
    {
        public int stealAmount = 5;
    }

    public override BubbleObjectType BubbleType => BubbleObjectType.ShotsStealerBubble;

    [Template(Key)]
    private static Node Build() => Build<BubbleObjectShotsStealer>(Key).Node;
}
