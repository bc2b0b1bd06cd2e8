/*
 * Runs the game in which one tile differs in shade. MG_initGame sizes the grid and creates the
 * question source, then MG_prepareQuestion colours the tiles and stores the odd one in _correctBT.
 * MG_showVerdict reads that node to place its effects, so a question must be prepared before a
 * verdict. MG_rest hides the effects and moves the tiles away.
 */
namespace Velmora;

/// <summary>All tiles have one colour, but one is a shade darker or lighter: tap it.</summary>
public sealed class MG_ColorImposter : TapAnswerController<MG_ColorImposter.ColorImposterConfig>
{
    private const int MaxColumns = 7,
        MaxRows = 12;

    /// <summary>Brightness of the darker shade in percent. Above this the difference cannot be seen.</summary>
    private const int SmallestDifference = 96;

    private const float GrowTime = 0.3f,
        Spread = 0.2f;
    /// <summary>
    /// Effect sizes in tile widths: with tiles 100 wide the poof is 400, the splat 200 and the
    /// burst 160.
    /// </summary>
    private const float PoofSize = 4,
        SplatSize = 2,
        BurstSize = 1.6f;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class ColorImposterConfig : GroundGameConfig, IModData
    {
        /// <summary>
        /// Here x is the number of columns, y the number of rows and z the brightness of the darker
        /// shade in percent.
        /// </summary>
        public override void Clamp()
        {
            base.Clamp();
            x = Math.Clamp(x, 1, MaxColumns);
            y = Math.Clamp(y, 1, MaxRows);
            z = Math.Clamp(z, 0, SmallestDifference);
        }
    }

    private static readonly Rgba[] colors = [Look.Coral, Look.Gold, "#9AD02E", "#5CCDF2", "#9A8CF8", "#FF8FC2"];

    internal FitAspect gridFrameAR = null!;
    internal SpritePicture poofANIM = null!,
        splatIM = null!;

    private ColorImposterQuestions _questions = null!;

    public override string MgKey => "colorimposter";

    internal Node CorrectButton => _correctBT!;

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "Find the different color!";
        MgCorrectAnswerDelay = 0.3f;
        // The cast avoids integer division: 4 columns and 5 rows must give 0.8, not 0.
        gridFrameAR.Ratio = (float)_gameConfig.x / _gameConfig.y;
        Answers.Init(_gameConfig.x * _gameConfig.y, _gameConfig.x);
        // Comes after Answers.Init, because the place of the odd tile is drawn from the number of
        // answer buttons. A z of 90 becomes the ratio 0.9.
        _questions = new(colors, answerButtons.Count, _gameConfig.z / 100f, MG_Random);
    }

    protected override void MG_prepareQuestion(int i)
    {
        _soundManager.PlaySound("multiPop", 1.5f);
        var question = _questions.Next();
        foreach (var (place, tile) in answerButtons.Index())
        {
            // Stops tweens left from the last verdict, such as the fade, before the tile is used
            // again.
            Tweens.KillAll(tile.Node);
            // Also takes away the laughing face that the last verdict put on the odd tile.
            tile.Sprite = "effects/keeps-straight";
            tile.Color = place == question.Place ? question.Odd : question.Others;
        }
        _correctBT = answerButtons[question.Place].Node;
        // The spread is shared among the tiles, so a larger grid takes no longer to start: 20
        // tiles follow each other by 0.01 seconds.
        Answers.PopIn(duration: GrowTime, apart: Spread / answerButtons.Count);
        particlesBurst.SetColor(question.Odd);
        Prepare(poofANIM, Rgba.Lerp(question.Odd, Rgba.White, 0.75f));
        Prepare(splatIM, question.Odd);
    }

    private void Prepare(SpritePicture effect, Rgba color)
    {
        effect.Node.On = false;
        effect.Color = color;
        // The angle comes from MG_AnimRNG, so it takes no draw from MG_Random, which decides the
        // questions.
        effect.Node.Angle = MG_AnimRNG.Next(360);
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        var cell = Answers.Cell.X;
        var odd = _correctBT!;
        // The tile that was hidden shows a laughing face.
        odd.Get<AnswerTile>()!.Sprite = "effects/laugh";
        particlesBurst.AnimateParticleFX(odd, 0, 0.3f, BurstSize * cell, false);
        if (isCorrect)
        {
            // The poof hangs on the board, not on the tile, so that it does not fade out with the
            // tile's group.
            Open(poofANIM, Node, PoofSize * cell, from: 0.55f);
            odd.ScaleTo(GameBoard.Swollen, 0.1f);
            odd.Get<AnswerTile>()!.Group.FadeTo(0, 0.2f).Delay(0.1f).Ease(Ease.InCubic);
            return;
        }
        Open(splatIM, odd, SplatSize * cell, from: 0.1f);
        if (_clickedBT != null)
            MG_wrongAnswerShake(_clickedBT, 20);
    }

    /// <param name="under">Parent of the effect: the tile or the board.</param>
    private void Open(SpritePicture effect, Node under, float size, float from)
    {
        var node = effect.Node;
        // The parent is set before size and position, because the world position must hold under
        // the new parent.
        node.SetParent(under, Keep.Local);
        if (under == _correctBT)
            node.Index = 0;
        node.Box.Size = new(size);
        node.WorldPosition = _correctBT!.ToWorld(_correctBT.Box.Area.Center);
        node.On = true;
        node.ScaleTo(1, 0.2f).From(new(from)).Ease(Ease.OutCubic);
    }

    protected override void MG_hurry(bool late) => Answers.Wave(late);

    protected override void MG_rest(bool timeIsUp)
    {
        // The poof is a child of the board and would stay behind when the tiles leave.
        poofANIM.Node.On = splatIM.Node.On = false;
        Answers.MoveAway(new(0, -300), 0.3f, 0.3f / answerButtons.Count);
    }
}
