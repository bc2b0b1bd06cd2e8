namespace Velmora;

/// <summary>Members of a bubble that the game and the editor need, whatever its kind.</summary>
public interface IBubbleObject : IMinigameAsset, IWallBubble
{
    BubbleObjectConfig bubbleObjectConfig { get; }
    ConfigurableMinigameAsset configurableAsset { get; }
    BubbleObjectType BubbleType { get; }

    /// <summary>The power acts when the bubble leaves the wall. Otherwise it is kept for a shot.</summary>
    bool ActivatePowerImmediately { get; }

    /// <summary>The power has been used.</summary>
    bool PowerHasBeenCollected { get; set; }

    new (int X, int Y) Coordinates { get; set; }
}

/// <summary>A bubble of a level. Derived classes add the behaviour of each kind.</summary>
public abstract class BubbleObject<T> : DressedMinigameAsset<T>, IBubbleObject, IHasWorkspaceItem
    where T : BubbleObjectConfig, new()
{
    public abstract BubbleObjectType BubbleType { get; }
    public T Record => config ??= new();
    public BubbleObjectConfig bubbleObjectConfig => Record;
    public ConfigurableMinigameAsset configurableAsset => this;
    public (int X, int Y) Coordinates { get; set; }
    public Rgba BubbleColor { get; private set; } = Rgba.White;
    public Rgba SecondBubbleColor { get; private set; }
    public bool IsMultiColored => BubbleType == BubbleObjectType.MultiColoredBubble;
    public bool DontAllowBreak { get; protected set; }
    public bool IsFlagged { get; set; }
    public virtual bool HasPower => false;
    public virtual bool IsNegativePower => false;
    public virtual bool ActivatePowerImmediately => false;
    public bool PowerHasBeenCollected { get; set; }

    public override async Task ProcessConfig()
    {
        var record = config!;
        // Levels of other players may contain any number. An infinite position would move the whole wall.
        if (!float.IsFinite(record.localPosition.Length()))
            throw new FormatException($"Position {record.localPosition} of a bubble is not finite");
        Node.Position = record.localPosition;
        if (record.artAssetInfo is { key: { } key } art && !Templates.Has(key))
            art.key = BubbleArt.Fallback;
        await _artContainer.Show(record.artAssetInfo);
        await base.ProcessConfig();
        if (Art?.GetColors() is not { Count: > 0 } colors)
            return;
        // Use white for a colour that is not set, because no shot could match it.
        BubbleColor = colors[0] == default ? Rgba.White : colors[0];
        if (colors.Count > 1)
            SecondBubbleColor = colors[1];
    }

    public GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<BubbleObjectWorkspaceItem>().Setup(this);

    private IMultiTintable? Art => _artContainer.Art as IMultiTintable;

    /// <summary>Sets the colour. A bubble of two colours then has only this one.</summary>
    public virtual void ChangeBubbleColor(Rgba color)
    {
        BubbleColor = color;
        if (SecondBubbleColor == default)
        {
            Art?.SetColors([color]);
            return;
        }
        SecondBubbleColor = color;
        Art?.SetColors([color, color]);
    }

    public void ChangeBubbleColors(Rgba color, Rgba second)
    {
        (BubbleColor, SecondBubbleColor) = (color, second);
        Art?.SetColors([color, second]);
    }

    /// <summary>Creates the node for a template, with a slot for the art.</summary>
    protected static TBubble Build<TBubble>(string key)
        where TBubble : BubbleObject<T>, new()
    {
        var node = new Node(key);
        node.Box.Size = new(BubbleArt.Size);
        var bubble = node.Add<TBubble>();
        bubble._artContainer = node.Fill("Art").Add<ArtSlot>();
        return bubble;
    }
}
