/*
 * Runs the rounds of the game with the one different face. MG_initGame makes one button per grid
 * cell by cloning the template, and MG_prepareQuestion puts each new question onto those same
 * buttons. Buttons and tiles are matched by index, so `_smileyButtons` must keep the order of
 * creation. The template and the grid sizer have to be set before MG_initGame runs.
 */
namespace Velmora;

/// <summary>All tiles show the same spinning face, except one with a similar face: tap it.</summary>
public sealed class MG_imposterEmoji : TapAnswerController<MG_imposterEmoji.imposterEmojiConfig>
{
    private const int MaxColumns = 5,
        MaxRows = 8;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class imposterEmojiConfig : GroundGameConfig, IModData
    {
        /// <summary>
        /// Keeps the board between 1 and 40 tiles: a config of 0 by 9 becomes 1 by 8.
        /// </summary>
        public override void Clamp()
        {
            base.Clamp();
            x = Math.Clamp(x, 1, MaxColumns);
            y = Math.Clamp(y, 1, MaxRows);
        }
    }

    internal SmileyButton emojiTemplateSPT = null!;
    internal MG_GridSizer _gridSizer = null!;

    private readonly List<SmileyButton> _smileyButtons = [];
    private ImposterEmojiQuestions _questions = null!;

    public override string MgKey => "imposteremoji";

    internal Node CorrectButton => _correctBT!;

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.3f;
        MgWrongAnswerDelay = 1.2f;
        MG_tutorialText = "Find the different Emoji!";
        _gridSizer.Init(_gameConfig.x, _gameConfig.y);
        var numberOfChars = _gameConfig.x * _gameConfig.y;
        _questions = new(numberOfChars, MG_Random);
        // On a repeated start the old clones must leave the grid before new ones come in. On the
        // first start the list is empty.
        foreach (var button in _smileyButtons)
            button.Node.Destroy();
        _smileyButtons.Clear();
        for (var i = 0; i < numberOfChars; i++)
        {
            // The template is switched off, so each clone has to be switched on.
            var node = emojiTemplateSPT.Node.Clone(_gridSizer.Node);
            (node.Name, node.On) = ($"Emoji_{i:D2}", true);
            var button = node.Get<SmileyButton>()!;
            button.NotifyOnClick(tapped => MG_answer(tapped.Node));
            _smileyButtons.Add(button);
        }
    }

    protected override void MG_prepareQuestion(int i)
    {
        _soundManager.PlaySound("multiPop", 1.5f);
        var question = _questions.Next();
        // Random delays of up to 0.2 seconds keep the faces from popping up all at once.
        foreach (var (button, tile) in _smileyButtons.Zip(question.Tiles))
            button.Show("lookalikes/" + ImposterEmojiQuestions.Faces[tile.Face], tile.Angle, tile.Spin, MG_AnimRNG.Range(0f, 0.2f));
        _correctBT = _smileyButtons[question.Place].Node;
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        // The right plate lights up after a wrong answer too, but swells only after a right one.
        _correctBT!.Get<SmileyButton>()!.Reveal(swell: isCorrect);
        if (isCorrect)
            particlesBurst.AnimateParticleFX(_correctBT, 0, 0.3f, 80, true);
        else if (_clickedBT != null)
            MG_wrongAnswerShake(_clickedBT, 20);
        if (isCorrect)
            return;
        // Reached only after a wrong answer: the faces turn upright so that the player can see the
        // difference.
        foreach (var button in _smileyButtons)
            button.ShowFace();
    }

    protected override void MG_hurry(bool late)
    {
        foreach (var button in _smileyButtons)
            button.Pulse(late);
    }

    protected override void MG_rest(bool timeIsUp)
    {
        // The spin loops without end, so it has to be stopped here.
        foreach (var button in _smileyButtons)
            button.StandStill();
    }
}
