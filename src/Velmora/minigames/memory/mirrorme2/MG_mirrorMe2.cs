/*
 * Runs a game in which tiles carry arcs, and a tap turns an arc of the left half by a quarter.
 * `boolTag` chooses between two positions of the arc, and a pair matches when its two tags are
 * opposite. `MG_prepareQuestion` chooses tags and corners while the old tiles shrink, then slides
 * the halves in; `Deal` shows the new tiles and opens the board for taps. `Touched` clears
 * `MG_waitForAnswer` once `Wrong` is empty, and `MG_processAnswer` celebrates or corrects.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Turn the arcs of the green half until it mirrors the blue half.</summary>
public sealed class MG_mirrorMe2 : MiniGameController<MG_mirrorMe2.mirrorMe2Config>
{
    private const float GrowTime = 0.3f,
        DealAfter = 0.3f,
        TurnTime = 0.2f,
        GleamTime = 0.4f,
        SlideDistance = 500;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class mirrorMe2Config : LegacyGameConfig, IModData
    {
        public Gradient gradient { get; set; } = new("#FF96CD", "#AE80F9");

        public override void Clamp()
        {
            MirrorBoard.Clamp(this);
            base.Clamp();
        }
    }

    internal MirrorBoard _tiles = null!;
    internal ParticlesBurst particlesBurst = null!;

    private MirrormeButton? clickedTile;
    private float _home;

    public override string MgKey => "mirrorme2";

    /// <summary>Tiles of the green half that are not yet the mirror image of their partner.</summary>
    internal IEnumerable<MirrormeButton> Wrong =>
        _tiles.Pairs.Where(pair => pair.Left.boolTag == pair.Right.boolTag).Select(pair => pair.Left);

    private Node halfDimmer => _tiles.rightHalf;

    /// <summary>
    /// Has to be read before `MG_initGame` shifts the half aside. The left half is taken to rest at
    /// the negative of this value.
    /// </summary>
    protected override void MG_awake() => _home = halfDimmer.Position.X;

    protected override void MG_initGame()
    {
        MgCorrectAnswerDelay = 1;
        MgWrongAnswerDelay = 1.6f;
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "Tap tiles on the GREEN Left Side\nto mirror the Blue Right Side!";
        _tiles.Build(_gameConfig.x, _gameConfig.y, leftReacts: true, tile => tile.AddArc(), Touched);
        foreach (var tile in _tiles.Tiles)
            tile.Node.Scale = Vector2.Zero;
        halfDimmer.Position = new(_home + SlideDistance, halfDimmer.Position.Y);
        _tiles.leftHalf.Position = halfDimmer.Position * new Vector2(-1, 1);
    }

    protected override void MG_prepareQuestion(int i)
    {
        clickedTile = null;
        foreach (var tile in _tiles.Tiles)
        {
            tile.Clear();
            if (i > 0)
                tile.Node.ScaleTo(0, GrowTime);
        }
        var right = _tiles.Tiles.Where(tile => !tile.pressEnabled).ToList();
        // The left tags are all false here, so a pair is solved where the right tag becomes true.
        // With 12 tiles in a half and `z` = 3, 9 are tagged and 3 pairs are left to turn.
        foreach (var place in MirrorPuzzle.Turned(right.Count, _gameConfig.z, MG_Random))
            right[place].boolTag = true;
        // Both halves show the same picture when each tile has the opposite state of its mirror image.
        var picture = WavePicture.Draw(_gameConfig.x, _gameConfig.y, wild: i >= _gameConfig.questions / 2, MG_FormRandom);
        foreach (var ((tile, image), corner) in _tiles.Pairs.Zip(picture))
        {
            // The left arc has to show `corner` when its tag is the opposite of its partner's. For
            // corner 2 and an untagged partner, `Corner` is 1: the arc starts at 90 degrees, and
            // one tap brings it to 180. A result of -1 is fine, since -90 degrees looks like 270.
            tile.Corner = corner - (image.boolTag ? 0 : 1);
            image.Corner = WavePicture.Mirrored(corner) - (image.boolTag ? 1 : 0);
        }
        MG_waitForQuestion = true;
        // The right half's tween stands for both, as they share delay and duration. `Deal` runs
        // after 0.3 + 0.3 s, when the old tiles have shrunk.
        MoveHalves(0, Ease.OutQuad, DealAfter).OnEnd(Deal);
    }

    /// <summary>
    /// Moves the backgrounds of the halves apart or together, like a curtain. It is closed while the player has something to do.
    /// </summary>
    private Tween MoveHalves(float away, Ease ease, float delay)
    {
        _tiles.leftHalf.MoveXTo(-_home - away, GrowTime).Ease(ease).Delay(delay);
        return halfDimmer.MoveXTo(_home + away, GrowTime).Ease(ease).Delay(delay);
    }

    private void Deal()
    {
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        _tiles.Nod();
        foreach (var tile in _tiles.Tiles)
        {
            // `Clear` leaves the light alone, so tiles of a solved question keep shining while
            // they shrink and go dark here, unseen.
            tile.Lit = false;
            tile.graphic.Angle = Angle(tile);
            tile.Node.ScaleTo(1, GrowTime).From(default);
        }
        MG_waitForQuestion = false;
    }

    private static float Angle(MirrormeButton tile) => 90 * (tile.Corner + (tile.boolTag ? 1 : 0));

    private void Touched(MirrormeButton tile)
    {
        if (!MG_waitForAnswer || MG_waitForQuestion)
            return;
        clickedTile = tile;
        ChangeArc(tile);
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        MG_waitForAnswer = Wrong.Any();
        if (MG_waitForAnswer)
            CallLater(() => Reflect(tile), TurnTime);
    }

    private void Reflect(MirrormeButton tile)
    {
        // The question may have ended during the delay, for example by a quick tap that solved it.
        if (!MG_waitForAnswer)
            return;
        _tiles.Light(tile, !Wrong.Contains(tile));
        if (tile.Lit)
            _soundManager.PlaySound(MiniGameSoundId.Bubble, MG_risingPitch(2 * _tiles.Pairs.Count(pair => pair.Left.Lit)));
        else
            _tiles.Pity();
    }

    private void ChangeArc(MirrormeButton tile)
    {
        var before = tile.graphic.Angle;
        tile.boolTag = !tile.boolTag;
        tile.graphic.Angle = Angle(tile);
        // The whole tile turns, and ends with its lip at the bottom again.
        Tweens.KillAll(tile.Node);
        tile.Node.Scale = Vector2.One;
        // The arc jumps to its new angle, and the tile starts turned back by the same amount, so
        // the picture moves smoothly. From 90 to 180 degrees, a resting tile spins from 0 + 90 -
        // 180 = -90 to 0. Adding the tile's current angle lets a tap during a spin go on from
        // where it is.
        tile.Node.SpinTo(0, TurnTime).From(tile.Node.Angle + before - tile.graphic.Angle);
        tile.Node.PunchScale(-0.15f, TurnTime, 1, 0);
    }

    protected override bool MG_processAnswer()
    {
        var wrong = Wrong.ToList();
        if (wrong.Count > 0)
        {
            _tiles.ShowMistakes(wrong, ChangeArc);
            return false;
        }
        _tiles.Gleam();
        foreach (var (i, tile) in _tiles.Tiles.Index())
            CallLater(() => tile.Lit = true, GleamTime * i / _tiles.Tiles.Count);
        Wave();
        if (clickedTile != null)
            particlesBurst.AnimateParticleFX(clickedTile.Node, 0, 0.3f, _tiles.Cell, true);
        // The halves stay apart until the next `MG_prepareQuestion` moves them back to `_home`.
        MoveHalves(SlideDistance, Ease.InQuad, 0.2f).OnStart(() => _soundManager.PlaySound(MiniGameSoundId.Shfff));
        return true;
    }

    private void Wave()
    {
        _tiles.Pairs.Select(pair => pair.Left.Node).HopInTurn(16, 0.03f);
        _tiles.Pairs.Select(pair => pair.Right.Node).HopInTurn(16, 0.03f);
    }

    protected override void MG_hurry(bool late) => _tiles.Flicker(late);

    protected override void MG_rest(bool timeIsUp) => Wave();
}
