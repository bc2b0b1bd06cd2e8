/*
 * Runs a game in which some tiles of the left half show an item, and taps on the right half put
 * the same item there or take it away. `boolTag` says whether a tile holds the item, and a
 * question is solved when both tiles of each pair agree. `MG_prepareQuestion` marks tiles on the
 * left, `Touched` flips a tile and clears `MG_waitForAnswer` once `Wrong` is empty, and
 * `MG_processAnswer` celebrates or has the remaining mistakes corrected.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Place items on the blue half so that it mirrors the green half.</summary>
public sealed class MG_mirrorMe : MiniGameController<MG_mirrorMe.mirrormeConfig>
{
    private const float PopTime = 0.3f,
        Spread = 0.4f,
        FlipTime = 0.1f;

    public interface IModData : IThemeModData, IGameOptions;

    public sealed class mirrormeConfig : ThemeGameConfig, IModData
    {
        public mirrormeConfig() => collectionInfo.assetKey = FruitCards.Collection;

        public override void Clamp()
        {
            // Keeps `z` within the tiles of one half, for example at most 6 for 2 columns and 3
            // rows. `MirrorPuzzle.Marked` draws until it has `z` different tiles, and would not
            // end with more.
            MirrorBoard.Clamp(this);
            base.Clamp();
        }
    }

    internal MirrorBoard _tiles = null!;
    internal AnswerCelebrationWG answerCelebrationWG = null!;

    private GameItems _items = null!;
    private int randomItem;

    public override string MgKey => "mirrorme";

    /// <summary>Tiles of the blue half that differ from their mirror image.</summary>
    internal IEnumerable<MirrormeButton> Wrong =>
        _tiles.Pairs.Where(pair => pair.Left.boolTag != pair.Right.boolTag).Select(pair => pair.Right);

    protected override async Task PreloadAssetsRoutine() =>
        _items = await GameItems.Load(_assetManager, Ground.Node, _gameConfig.backgroundInfo, _gameConfig.collectionInfo, atLeast: 1);

    protected override void MG_initGame()
    {
        answerCelebrationWG.Hide();
        MgCorrectAnswerDelay = 0.5f;
        MgWrongAnswerDelay = 1.6f;
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "Tap tiles on the BLUE Right Side\nto mirror the Green Left Side!";
        _tiles.Build(_gameConfig.x, _gameConfig.y, leftReacts: false, tile => tile.AddDent(), Touched);
        foreach (var (_, right) in _tiles.Pairs)
            right.graphic.Scale = new(-1, 1);
    }

    protected override void MG_prepareQuestion(int i)
    {
        answerCelebrationWG.Hide();
        _soundManager.PlaySound("multiPop", 1.5f);
        foreach (var tile in _tiles.Tiles)
        {
            tile.Clear();
            tile.Lit = false;
            GameItems.Clear(tile.graphic);
        }
        foreach (var (n, (left, right)) in _tiles.Pairs.Index())
        {
            // `n` counts pairs, and there are half as many as tiles, so the delays stay below half
            // of `Spread`. With 6 columns and 4 rows the last pair, n = 11, waits 11 * 0.4 / 24 =
            // 0.18 s.
            var delay = n * Spread / _tiles.Columns / _tiles.Rows;
            foreach (var tile in (ReadOnlySpan<MirrormeButton>)[left, right])
                tile.Node.ScaleTo(1, PopTime).From(default).Ease(GameBoard.Appearing).Delay(delay);
        }
        randomItem = MG_Random.Range(0, _items.Count);
        foreach (var place in MirrorPuzzle.Marked(_tiles.Columns, _tiles.Rows, _gameConfig.z, MG_Random))
        {
            _tiles.Tiles[place].boolTag = true;
            ShowItem(_tiles.Tiles[place]);
        }
    }

    private void Touched(MirrormeButton tile)
    {
        if (!MG_waitForAnswer || !MG_playing)
            return;
        FlipTile(tile);
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        MG_waitForAnswer = Wrong.Any();
        // The flip goes to 90 degrees and back, so it takes twice `FlipTime`. `Reflect` judges the
        // state at that time, which a second tap may have changed.
        CallLater(() => Reflect(tile), 2 * FlipTime);
    }

    /// <summary>Lights up an item and its mirror image if it is in the right place.</summary>
    private void Reflect(MirrormeButton tile)
    {
        // A tile is lit if it and its partner both hold the item. An empty tile stays dark even
        // when it matches, and brings neither sound nor pity.
        _tiles.Light(tile, tile.boolTag && !Wrong.Contains(tile));
        if (tile.Lit && MG_waitForAnswer)
            _soundManager.PlaySound(MiniGameSoundId.Bubble, MG_risingPitch(2 * _tiles.Pairs.Count(pair => pair.Left.Lit)));
        else if (tile.boolTag && MG_waitForAnswer)
            _tiles.Pity();
    }

    private void FlipTile(MirrormeButton tile)
    {
        // The state changes at once, so that `Touched` can check `Wrong` right after this call.
        // The picture follows at 90 degrees, when the tile is seen edge-on.
        tile.boolTag = !tile.boolTag;
        Tweens.KillAll(tile.Node);
        // A tap can stop a tile that is still popping up, which would leave it too small.
        tile.Node.Scale = Vector2.One;
        tile.Node.FlipTo(90, FlipTime)
            .From(0)
            .OnEnd(() =>
            {
                ShowItem(tile);
                tile.Node.FlipTo(0, FlipTime);
            });
    }

    private void ShowItem(MirrormeButton tile)
    {
        if (tile.boolTag)
            _ = _items.Show(tile.graphic, randomItem, card: false);
        else
            GameItems.Clear(tile.graphic);
    }

    protected override bool MG_processAnswer()
    {
        var wrong = Wrong.ToList();
        if (wrong.Count > 0)
        {
            // `FlipTile` toggles the wrong tiles after a pause, which leaves both halves equal.
            _tiles.ShowMistakes(wrong, FlipTile);
            return false;
        }
        _tiles.Gleam();
        _tiles.Pairs.Where(pair => pair.Left.boolTag).Select(pair => pair.Left.graphic).HopInTurn(16, 0.03f);
        _tiles.Pairs.Where(pair => pair.Left.boolTag).Select(pair => pair.Right.graphic).HopInTurn(16, 0.03f);
        answerCelebrationWG.Animate(0);
        return true;
    }

    protected override void MG_hurry(bool late) => _tiles.Flicker(late);

    protected override void MG_rest(bool timeIsUp)
    {
        foreach (var tile in _tiles.Tiles)
            tile.Node.ScaleTo(0, PopTime).Ease(Ease.InBack);
    }
}
