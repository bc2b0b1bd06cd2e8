/*
 * Provides the drawer tabs that decide what a touch on the wall applies: bubbles in a colour,
 * powers, or saved favourites. Each tab finds the `BubbleShooterGameLabPanel` above it and passes
 * selections to it, and that panel keeps the brush that is really used. Through `IBubbleTab` the
 * tabs also tell it which editing mode they need. Marks and previews on the Bubbles tab are set
 * from the panel's colours, so a colour click goes to the panel first and comes back through
 * `Choose`.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Selects the colour and the kind of the bubbles to paint with.</summary>
[DrawerTab(typeof(BubbleShooterGameLabPanel), 1, "Bubbles", MaterialIconKind.Brush)]
public sealed class DrawerPanel_Bubbles : DrawerPanel, IBubbleTab
{
    private const float Cell = 128,
        Pitch = 143,
        Second = 146,
        Kinds = 304,
        KindHeight = 210,
        KindPitch = 178.5f,
        Star = 534;

    /// <summary>
    /// Cells have the same indices as `BubblePaints.Colors` and `BubblePaints.Kinds`, which the
    /// loops below rely on.
    /// </summary>
    private PickerCell[] _colors = [],
        _kinds = [];
    /// <summary>
    /// The bubbles on the kind cells, repainted so that they show the selected colour.
    /// </summary>
    private SpritePicture[] _inColor = [];
    private SpritePicture _inSecondColor = null!;
    private ConfigurableAssetPropertyControl_Favorite _keep = null!;

    private BubbleShooterGameLabPanel GameLabPanel => Node.FindParent<BubbleShooterGameLabPanel>()!;

    public BubbleEditing Editing => BubbleEditing.Bubbles;
    public BubblePreset Kind { get; private set; } = BubblePaints.Kinds[0];
    public override IReadOnlyList<ConfigurableMinigameAssetPreset> PanelPresets => BubblePaints.Kinds;

    /// <param name="second">Second colour of bubbles with two colours.</param>
    public void Setup(Rgba color, Rgba second, BubblePreset kind)
    {
        // The panel's brush may be a power, which has no cell on this tab. The first kind is
        // selected then.
        Kind = BubblePaints.Kinds.Contains(kind) ? kind : BubblePaints.Kinds[0];
        Choose(color, second);
        Choose(Kind);
    }

    internal void Choose(Rgba color, Rgba second)
    {
        // A colour that is not in the palette, such as one from a favourite, leaves no cell
        // marked.
        for (var i = 0; i < _colors.Length; i++)
            _colors[i].SetSelected(BubblePaints.Colors[i] == color, animate: true);
        foreach (var bubble in _inColor)
            bubble.Color = color;
        _inSecondColor.Color = second;
    }

    private void Choose(BubblePreset kind)
    {
        Kind = kind;
        for (var i = 0; i < _kinds.Length; i++)
            _kinds[i].SetSelected(BubblePaints.Kinds[i] == kind, animate: true);
    }

    protected override void OnCreate()
    {
        foreach (var (i, cell) in _colors.Index())
        {
            // Does not mark the cell itself: `ChangeBubbleColor` works out the second colour and
            // then calls `Choose` with both.
            cell.Node.Get<ClickReaction>()!.Clicked += () => GameLabPanel.ChangeBubbleColor(BubblePaints.Colors[i]);
        }
        foreach (var (i, cell) in _kinds.Index())
        {
            cell.Node.Get<ClickReaction>()!.Clicked += () =>
            {
                // Sets `Kind` before the panel gets it. The panel also reads `Kind` when this tab
                // is opened again.
                Choose(BubblePaints.Kinds[i]);
                GameLabPanel.AssignStampingPreset(Kind);
            };
        }
    }

    protected internal override void Build()
    {
        _colors =
        [
            .. BubblePaints.Colors.Select(
                (color, i) =>
                {
                    // Five colours to a row. Index 7 is column 2 of row 1: x is the margin plus
                    // 286, and y is 8 + 138 = 146, which is `Second`.
                    var cell = New("Color", Look.Margin + i % 5 * Pitch, 8 + i / 5 * (Second - 8), Cell, 124);
                    BubbleArt.On(cell.Face.PutMiddle("Bubble", default, 92)).Color = color;
                    return cell;
                }
            ),
        ];
        var inColor = new List<SpritePicture>();
        _kinds =
        [
            .. BubblePaints.Kinds.Select(
                (kind, i) =>
                {
                    var cell = New(kind.name, Look.Margin + i * KindPitch, Kinds, KindPitch - 14, KindHeight);
                    var bubble = cell.Face.PutMiddle("Bubble", new(0, 20), 118);
                    inColor.Add(BubbleArt.On(bubble));
                    foreach (
                        var sign in (ReadOnlySpan<string>)(
                            kind.key switch
                            {
                                BubbleObjectMultiColored.Key => ["two-colours"],
                                BubbleObjectShell.Key => ["shell-left", "shell-right"],
                                BubbleObjectColorSwitcher.Key => ["switch-base", "switch-right"],
                                _ => [],
                            }
                        )
                    )
                    {
                        // Signs lie over the bubble as layers of their own, so recolouring the
                        // bubble leaves them alone.
                        var layer = bubble.Fill("Sign").Picture("bubbles/" + sign);
                        if (sign == "switch-base")
                            layer.Color = Look.Coral;
                        if (sign == "two-colours")
                        {
                            // Kept apart from `_inColor`, because this layer shows the second
                            // colour and the others the first.
                            _inSecondColor = layer;
                            // Behind the highlight.
                            layer.Node.Index = 0;
                        }
                    }
                    cell.Face.PutLow("Name", 34).Write(kind.name, TextStyle.Strong.At(22), Align.Middle).Wrap = false;
                    return cell;
                }
            ),
        ];
        _inColor = [.. inColor];
        _keep = KeepingStar(Node);

        PickerCell New(string name, float x, float y, float width, float height)
        {
            var cell = PickerCell.On(new Node(name, Node));
            cell.Node.At(x, y, width, height);
            return cell;
        }
    }

    /// <summary>Button that adds the selected bubble to the favourites. Bubbles on the wall cannot be selected for that.</summary>
    internal static ConfigurableAssetPropertyControl_Favorite KeepingStar(Node panel) =>
        ConfigurableAssetPropertyControl_Favorite.On(panel.Put("Keep", Look.Margin, Star, 554, 72));

    /// <summary>
    /// The star saves the panel's brush as it is when the badge is chosen, so a later change of
    /// kind or colour needs no new set-up.
    /// </summary>
    protected override void OnActivate() => GameLabPanel.OfferToKeep(_keep);
}

/// <summary>Powers. A tap on a bubble of the wall gives it the selected one.</summary>
[DrawerTab(typeof(BubbleShooterGameLabPanel), 2, "Powers", MaterialIconKind.LightningBolt)]
public sealed class DrawerPanel_BubbleShooterBubbles : DrawerPanel_SpawnablePresetList, IBubbleTab
{
    private ConfigurableAssetPropertyControl_Favorite _keep = null!;

    private BubbleShooterGameLabPanel GameLabPanel => Node.FindParent<BubbleShooterGameLabPanel>()!;

    public BubbleEditing Editing => BubbleEditing.Powers;

    /// <summary>
    /// One list holds both groups, with the helpful powers first.
    /// </summary>
    protected override IReadOnlyList<PresetCategory> PresetCategories =>
        [new("Powers", [.. BubblePaints.Helpful, .. BubblePaints.Harmful])];

    protected internal override void Build()
    {
        base.Build();
        _keep = DrawerPanel_Bubbles.KeepingStar(Node);
    }

    protected override void OnActivate()
    {
        base.OnActivate();
        _assetPresetList.SelectItem(BubblePaints.Helpful[0], animate: false);
        // `SelectItem` marks the power in the list, and this call hands it to the panel. Without
        // it the brush could still be the kind from another tab.
        OnItemClicked(BubblePaints.Helpful[0]);
        GameLabPanel.OfferToKeep(_keep);
        // Has to come after `OnItemClicked`, which hides the tooltip.
        ShowToolTip("Tap a bubble to turn it into a powerup");
    }

    protected override void OnItemClicked(ConfigurableMinigameAssetPreset clickedPreset)
    {
        HideToolTip();
        // The list is filled from `BubblePaints`, whose entries are bubble presets, so the cast
        // holds.
        GameLabPanel.AssignStampingPreset((BubblePreset)clickedPreset);
    }
}

/// <summary>The player's favourite bubbles and decorations.</summary>
[DrawerTab(typeof(BubbleShooterGameLabPanel), 9, "Saved", MaterialIconKind.Star)]
public sealed class DrawerPanel_BubbleShooterFavorites : DrawerPanel_Favorites, IBubbleTab
{
    private BubbleShooterGameLabPanel GameLabPanel => Node.FindParent<BubbleShooterGameLabPanel>()!;

    /// <summary>
    /// The first favourite decides the mode on opening, which matches the one that `OnActivate`
    /// selects. An empty list gives `Nothing`.
    /// </summary>
    public BubbleEditing Editing => PanelPresets is [BubblePreset, ..] ? BubbleEditing.Bubbles : BubbleEditing.Nothing;

    /// <summary>Selects the newest bubble at once. Decorations need a tap.</summary>
    protected override void OnActivate()
    {
        base.OnActivate();
        // Leaves for an empty list as well as for a decoration in first place.
        if (PanelPresets is not [BubblePreset bubble, ..])
            return;
        _assetPresetList.SelectItem(bubble, animate: false);
        GameLabPanel.TakeFavorite(bubble);
    }

    protected override void OnItemClicked(ConfigurableMinigameAssetPreset clickedPreset)
    {
        // Bubbles and decorations share this list, so the mode is set again at each click, before
        // the favourite is taken up.
        GameLabPanel.IsSpawningBubbles(clickedPreset is BubblePreset);
        if (clickedPreset is BubblePreset bubble)
        {
            GameLabPanel.TakeFavorite(bubble);
            return;
        }
        // A decoration does not stay selected as a brush does, so the mark is cleared before the
        // base class handles the click.
        _assetPresetList.ClearSelections();
        base.OnItemClicked(clickedPreset);
    }
}
