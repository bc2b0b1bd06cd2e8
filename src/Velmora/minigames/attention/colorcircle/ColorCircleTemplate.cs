/*
 * Builds the ring game and its settings panel. The template places everything that moves around
 * one centre node, which MG_ColorCircle later positions and scales as a whole. The panel edits the
 * ball, the lane colour and four gate colours, and keeps the gate lists informed of the colours in
 * use.
 */
namespace Velmora;

public sealed class ColorCircleTemplate : MinigameAssetLocation
{
    /// <summary>
    /// Equals the controller's radius times Unit, 140 * 1.9, so that the ball's first flight ends
    /// in the middle of the arcs. Change them together.
    /// </summary>
    private const float RingRadius = 266;

    internal const float LaneWidth = 152;

    /// <summary>Sides of the ball's and the target's square. The drawn shapes are smaller than their square.</summary>
    private const float BallSide = 160,
        TargetSide = 236;

    public override string key => "colorcircle";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_ColorCircle();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        board.AddFairView(view: FarView.Slide);
        var game = board.Add<MG_ColorCircle>();
        // Lets a press anywhere on the board shoot.
        background.Hits = true;
        game.particlesBurst = board.AddBurst();
        game.particlesBurstARC = board.AddBurst();
        // A hit fires this burst at the gate and the other one at the target soon after; only the
        // other keeps its sound.
        game.particlesBurstARC.particleSFX = null;
        // A point without size at the ring's centre. Children are placed around it, with negative
        // offsets of half their size to centre them.
        var middle = game.middle = board.Put("Middle", Look.Width / 2, 0, 0, 0);
        middle.Put("Light", -350, -350, 700, 700).Add<Lamp>().Strength = 0.35f;

        // Lane and arrows get their real size in FillBoard, because it depends on the ball
        // distance.
        var lane = game.lane = middle.Put("Lane", 0, 0, 0, 0);
        var ground = lane.AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.3f), Corner = LaneWidth / 2 });
        ground.Hits = false;
        game.arrows = middle.Put("Arrows", 0, 0, 0, 0).Add<LaneArrows>();
        game.ballStart = middle.Put("Start", -56, -56, 112, 112);
        var ring = new BoxStyle
        {
            Fill = Rgba.Clear,
            Border = 7,
            BorderColor = Rgba.White.WithAlpha(0.8f),
            Corner = 56,
        };
        var start = game.ballStart.AddBox(ring);
        start.Hits = false;
        // MG_initGame recolours these but keeps each alpha, so the start ring's clear fill stays
        // clear.
        game.laneColorGraphics = [ground, start];

        game.ring = GateRing.New(middle, 0, 0, RingRadius);
        // Centred on the arcs' middle at the bottom, from 216 to 316, where the burst of a hit
        // starts.
        game.gate = middle.Put("Entry", -150, RingRadius - 50, 300, 100);
        game._targetAsset = middle.Sprite("shapes/star", -TargetSide / 2, -TargetSide / 2, TargetSide, TargetSide);
        game.ballTF = middle.Put("Ball", -BallSide / 2, -BallSide / 2, BallSide, BallSide);
        game.trail = game.ballTF.Add<Trail>();
        (game.trail.StartWidth, game.trail.Life, game.trail.Emitting) = (96, 0.16f, false);
        game.crowd = [.. board.AddStand(15, "bear", "bunny"), .. board.AddStand(505, "koala", "owl")];
        board.EndPreview(1372, from: 384);
        game._scoreBubbleTarget = board.Put("Points", 610, 1200, 0, 0);
        return board;
    }
}

public sealed class ModPanelBuilder_ColorCircle : ModPanelBuilder<MG_ColorCircle.ColorCircleConfig, MG_ColorCircle.IModData>
{
    private static readonly Rgba _defaultShapeColor = new(0.79f, 0.79f, 0.79f);

    /// <summary>The colour lists of the four gates, which must not choose the same colour.</summary>
    private readonly ModColorList_Exclusive?[] _exclusiveAssetLists = new ModColorList_Exclusive?[ColorCircleQuestions.Gates];

    public override async Task BuildTabs(ModPanelTabBuilder tabs)
    {
        // Tab 0 is the target, 1 to 4 are the gates, and 5 is the lane.
        await Task.WhenAll([
            BuildTargetTab(tabs),
            .. Enumerable.Range(0, ColorCircleQuestions.Gates).Select(gate => BuildGateTab(tabs, gate)),
            BuildColorTab(
                tabs,
                "Lane Color",
                ColorCircleQuestions.Gates + 1,
                color => _moddedConfig.laneColor = color,
                of: options => options.laneColor
            ),
        ]);
        // Runs after all tabs are built, since only then is every available gate list stored.
        Exclude();
    }

    private async Task BuildTargetTab(ModPanelTabBuilder tabs)
    {
        var shapes = await tabs.AddTab<ModAssetList>("Target", 0, ModWidgetKeys.ASSET_LIST);
        shapes
            ?.SetSelectionType(InfiniteListItemSelectionType.Single)
            .SetDefaultItemColor(_defaultShapeColor)
            .Init(Targets.Keys, null, Change<ConfigurableMinigameAssetInfo>(ball => _moddedConfig.ballInfo = ball));
        shapes?.ShowPresent(_moddedConfig.ballInfo.key);
    }

    private async Task BuildGateTab(ModPanelTabBuilder tabs, int gate)
    {
        var colors = await tabs.AddTab<ModColorList_Exclusive>($"Gate {gate + 1}", gate + 1, ModWidgetKeys.COLOR_LIST_EXCLUSIVE);
        if (colors == null)
            return;
        // Stored by gate number. A missing tab leaves null here, which Exclude skips.
        _exclusiveAssetLists[gate] = colors;
        var pick = ChangeColor(color =>
        {
            // Copy the array: it may be the one of the stock game.
            _moddedConfig.colors = [.. _moddedConfig.colors];
            _moddedConfig.colors[gate] = color;
            // Frees the gate's old colour in the lists and blocks the new one.
            Exclude();
        });
        // The first selection only shows the current colour and is no change.
        colors.Init(
            [.. StockColors.StrongKeys, .. StockColors.Keys],
            color =>
            {
                if (color != _moddedConfig.colors[gate])
                    pick(color);
            }
        );
        colors.SelectItem(_moddedConfig.colors[gate], animate: false);
    }

    private void Exclude()
    {
        foreach (var list in _exclusiveAssetLists)
            list?.SetExclusions(_moddedConfig.colors);
    }

    public override void SetModdedConfigJson(string configJson)
    {
        // The new settings may bring other gate colours, so the exclusions are renewed after
        // loading.
        base.SetModdedConfigJson(configJson);
        Exclude();
    }
}
