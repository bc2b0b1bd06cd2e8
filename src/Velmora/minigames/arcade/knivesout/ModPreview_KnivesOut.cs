/*
 * Builds a still picture for the options panel: a wheel with five knives stuck round its rim, on
 * the chosen background and gradient. Build creates the nodes with empty art slots and hands them
 * to the component, which relies on them later. ProcessConfig then puts the gradient and the
 * chosen art into these slots, and it needs a config by then.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Preview of the options: the wheel with some knives in it.</summary>
public sealed class ModPreview_KnivesOut : ConfigurableMinigameAsset<ModPreview_KnivesOut.Config>
{
    private const float Wheel = 300,
        Knife = 150;

    public sealed class Config : MinigameAssetConfig, MG_KnivesOut.IModData
    {
        public ConfigurableMinigameAssetInfo wheelInfo { get; set; } = new MG_KnivesOut.KnivesOutConfig().wheelInfo;
        public ConfigurableMinigameAssetInfo projectileInfo { get; set; } = new MG_KnivesOut.KnivesOutConfig().projectileInfo;
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        public Gradient gradient { get; set; } = new MG_KnivesOut.KnivesOutConfig().gradient;
        public float period { get; set; }
    }

    private readonly List<ArtSlot> _projectilePreviewParents = [];
    private BoardGround _previewGradient = null!;
    private ArtSlot _background = null!,
        _wheelPreviewParent = null!;

    public override async Task ProcessConfig()
    {
        _previewGradient.Gradient = config!.gradient;
        // The slots load side by side. The base runs after the last one, and not at all if one of
        // them fails.
        await Task.WhenAll([
            _background.Show(config.backgroundInfo),
            _wheelPreviewParent.Show(config.wheelInfo),
            .. _projectilePreviewParents.Select(knife => knife.Show(config.projectileInfo)),
        ]);
        await base.ProcessConfig();
    }

    [Template("ModPreview_KnivesOut")]
    private static Node Build()
    {
        var node = GameBoard.New("Preview", out var ground);
        var group = node.Get<OpacityGroup>()!;
        (group.Interactable, group.BlocksHits) = (false, false);
        var preview = node.Add<ModPreview_KnivesOut>();
        preview._previewGradient = ground;
        preview._background = ground.Node.Fill("Picture").Add<ArtSlot>();
        // Leave room for the awning at the upper edge.
        var middle = node.PutMiddle("Middle", new(0, -16), 1);
        foreach (var angle in (ReadOnlySpan<float>)[35, 100, 160, 215, 305])
        {
            var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
            var knife = middle.PutMiddle("Knife", Wheel / 2 * new Vector2(cos, sin), Knife);
            // The top of the picture faces the centre: at 270 degrees, straight below the wheel,
            // the sum is 360 and the picture would stand upright.
            knife.Angle = angle + 90;
            preview._projectilePreviewParents.Add(knife.Add<ArtSlot>());
        }
        // Added after the knives, whose centres lie on the rim, so that the wheel covers their
        // inner halves.
        preview._wheelPreviewParent = middle.PutMiddle("Wheel", Vector2.Zero, Wheel).Add<ArtSlot>();
        return node;
    }
}
