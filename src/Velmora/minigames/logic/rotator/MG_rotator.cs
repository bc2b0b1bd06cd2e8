using System.Numerics;

namespace Velmora;

/// <summary>Find the pattern of the middle on the ring, where it is shown at another angle.</summary>
public sealed class MG_rotator : TapAnswerController<MG_rotator.rotatorConfig>
{
    private const float animationDuration = 0.3f,
        Settling = 0.05f,
        SwapTime = 1,
        TableTurn = 72,
        ArrowsTurn = 12,
        Bulge = 60;

    /// <summary>Seconds for which the first patterns stay upright and then turn visibly. Later ones appear turned.</summary>
    private static readonly (float Upright, float Turning)[] Lessons = [(0.7f, 0.9f), (0.4f, 0.65f), (0.1f, 0.4f)];

    public interface IModData : IThemeModData, IGameOptions;

    public sealed class rotatorConfig : ThemeGameConfig, IModData
    {
        public rotatorConfig() => collectionInfo = new() { assetKey = FruitCards.Collection };

        public override void Clamp()
        {
            base.Clamp();
            y = Math.Clamp(y, 2, RotatorQuestions.MaxTiles);
        }
    }

    /// <summary>Parent of the answers. Its middle is the middle of the ring.</summary>
    internal Node answerTilesContainer = null!;

    internal RotatorTile questionTile = null!;

    /// <summary>Arrows around the question that show that it was turned.</summary>
    internal Node arrows = null!;

    /// <summary>The turning table under the tiles.</summary>
    internal Node table = null!;

    internal Spectator koala = null!;

    private readonly List<RotatorTile> answerTiles = [];
    private GameItems _items = null!;
    private RotatorQuestions _questions = null!;
    private RotatorQuestions.Question _question = null!;
    private Routine? tileSwapRoutine;
    private Vector2 _moveDistance;

    public override string MgKey => "rotator";

    /// <summary>The answers. The first one is always right.</summary>
    internal IReadOnlyList<RotatorTile> AnswerTiles => answerTiles;

    protected override void MG_initGame()
    {
        MG_tutorialText = "Tap the tile identical\nto the center pattern!";
        MG_defaultAnimationForCorrectAnswer = false;
        (MgCorrectAnswerDelay, MgWrongAnswerDelay) = (0.4f, 1.2f);
        MgBurstRadius = 120;
        foreach (var tile in answerTiles)
            tile.Node.Destroy();
        answerTiles.Clear();
        for (var i = 0; i < _gameConfig.y; i++)
        {
            var tile = RotatorTile.New(answerTilesContainer, $"answerTile{i}");
            tile.NotifyOnPointerDown(() => MG_answer(tile.Node));
            answerTiles.Add(tile);
        }
        arrows.SpinTo(arrows.Angle - 360, ArrowsTurn).Ease(Ease.Linear).Loops(-1).Id(arrows);
        // The question is drawn in front of the answers, which start behind it.
        questionTile.Node.Index = answerTiles.Count;
        // Scales many tiles down so that they fit beside each other.
        var room = answerTilesContainer.Box.Size;
        var sine = MathF.Sin(MathF.PI / _gameConfig.y);
        // Five tiles don't reach as far to the sides as up, so there is more room horizontally.
        var reach = Enumerable.Range(0, _gameConfig.y).Max(i => MathF.Abs(MathF.Sin(i * MathF.Tau / _gameConfig.y)));
        var scale = MathF.Min(1, room.X * sine / (RotatorTile.Side * (1.02f + sine)));
        _moveDistance = (room - new Vector2(RotatorTile.Side * scale)) / 2;
        _moveDistance.X /= MathF.Max(reach, 0.5f);
        foreach (var tile in answerTiles)
            tile.Node.Scale = new(scale);
    }

    protected override async Task PreloadAssetsRoutine()
    {
        _items = await GameItems.Load(_assetManager, Ground.Node, _gameConfig.backgroundInfo, _gameConfig.collectionInfo, atLeast: 1);
        _questions = new(_items.Count, _gameConfig.y, MG_Random);
    }

    protected override void MG_prepareQuestion(int i)
    {
        MG_waitForQuestion = true;
        // Turns the table in the direction of the arrows.
        table.TurnTo(-TableTurn * (i + 1), 2 * animationDuration).Ease(Ease.InOutSine);
        Run(Show(i));
    }

    private IEnumerator<Wait> Show(int i)
    {
        if (i > 0)
        {
            foreach (var tile in answerTiles)
                Move(tile, Vector2.Zero);
            yield return Wait.Seconds(animationDuration + Settling);
        }
        _question = _questions.Next();
        questionTile.SetTiles(_question.Tiles[0], _question.Turns, _items, _question.Item);
        if (i < Lessons.Length)
            TurnBeforeAllEyes(Lessons[i]);
        foreach (var (tile, pattern) in answerTiles.Zip(_question.Tiles))
        {
            tile.SetTiles(pattern, _question.Turns, _items, _question.Item);
            tile.Node.Position = Vector2.Zero;
        }
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        for (var place = 0; place < answerTiles.Count; place++)
        {
            var (sin, cos) = MathF.SinCos(place * MathF.Tau / answerTiles.Count);
            var tile = answerTiles[_question.Places[place]];
            Move(tile, new Vector2(sin, cos) * _moveDistance);
            // All tiles turn while they move. If only the right one did, it would be a hint.
            tile.Node.TurnTo(0, animationDuration).Ease(Ease.InOutSine);
        }
        _correctBT = answerTiles[0].Node;
        yield return Wait.Seconds(animationDuration + Settling);
        if (_gameConfig.z >= 0)
            tileSwapRoutine = Run(SwapTilePositions());
        MG_waitForQuestion = false;
    }

    private void TurnBeforeAllEyes((float Upright, float Turning) lesson)
    {
        var pattern = questionTile.Turning;
        var turned = pattern.Angle;
        pattern.Angle = 0;
        pattern.TurnTo(turned, lesson.Turning).Ease(Ease.InOutSine).Delay(animationDuration + lesson.Upright);
    }

    private static void Move(RotatorTile tile, Vector2 to)
    {
        Tweens.Kill(tile.Node);
        tile.Node.MoveTo(to, animationDuration).Ease(Ease.InOutSine);
    }

    /// <summary>
    /// Swaps two tiles at a time during the question. It draws from the round's random, so the number of draws depends on the
    /// player's time.
    /// </summary>
    private IEnumerator<Wait> SwapTilePositions()
    {
        yield return Wait.Seconds(_gameConfig.z + 0.5f);
        var first = 0;
        while (true)
        {
            first = (first + MG_Random.Range(1, answerTiles.Count)) % answerTiles.Count;
            var second = (first + MG_Random.Range(1, 3)) % answerTiles.Count;
            var (one, other) = (answerTiles[first].Node, answerTiles[second].Node);
            var (from, to) = (one.Position, other.Position);
            var across = Unit(to) - Unit(from);
            var aside = new Vector2(across.Y, -across.X) * Bulge;
            for (var passed = 0f; one != other && passed < SwapTime; passed += App.Clock.Delta)
            {
                Place(passed / SwapTime);
                yield return Wait.Frame;
            }
            Place(1);
            yield return Wait.Seconds(_gameConfig.z / 3f);

            void Place(float share)
            {
                var off = aside * MathF.Sin(share * MathF.PI);
                one.Position = Vector2.Lerp(from, to, share) + off;
                if (one != other)
                    other.Position = Vector2.Lerp(to, from, share) - off;
            }
        }

        static Vector2 Unit(Vector2 place) => place.Length() < 0.01f ? Vector2.Zero : Vector2.Normalize(place);
    }

    protected override bool MG_processAnswer()
    {
        tileSwapRoutine?.Stop();
        return base.MG_processAnswer();
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        foreach (var tile in answerTiles)
            tile.dimmer.On = tile.Node != _correctBT;
        koala.React(isCorrect);
        // Turns the question upright to show that both patterns are the same.
        Tweens.Kill(questionTile.Turning);
        questionTile.Turning.TurnTo(0, animationDuration).Ease(Ease.OutBack);
        if (isCorrect)
            answerTiles[0].HopInTurn();
    }

    protected override void MG_hurry(bool late)
    {
        koala.Hurry(late);
        arrows.Breathe(late, 1.05f);
    }
}
