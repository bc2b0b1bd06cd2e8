namespace Velmora;

/// <summary>Pictures change their places, and a new one joins them each time: tap the new one.</summary>
public sealed class MG_whatsNew : TapAnswerController<MG_whatsNew.whatsNewConfig>, IPreviewed
{
    private const int MaxColumns = 5,
        MaxRows = 7;
    private const float animationTime = 0.5f;

    /// <summary>Number of pictures in a preview, and its grid.</summary>
    private const int PreviewCards = 8,
        PreviewColumns = 4,
        PreviewRows = 3;

    public interface IModData : IThemeModData, IGameOptions;

    public sealed class whatsNewConfig : ThemeGameConfig, IModData
    {
        /// <summary>Number of pictures in the last question.</summary>
        public int MaxCards => questions + 1;

        public override void Clamp()
        {
            y = Math.Clamp(y, 2, MaxColumns);
            z = Math.Clamp(z, 2, MaxRows);
            questions = Math.Clamp(questions, 1, Math.Min(y * z, Fruits.All33.Length) - 1);
            base.Clamp();
        }
    }

    public bool IsPreview { private get; set; }

    internal MG_GridSizer _mgGridSizer = null!;
    internal Node buttonTemplate = null!,
        slotTemplate = null!,
        vortex = null!;

    private readonly List<Node> slots = [],
        buttons = [];
    private GameItems _items = null!;
    private List<int> _randomizedItems = [];

    public override string MgKey => "imagevortex";

    /// <summary>The newest card, which is the answer.</summary>
    internal Node Newest => buttons[^1];

    internal IReadOnlyList<Node> Cards => buttons;

    protected override void MG_initGame()
    {
        MG_tutorialText = "Tap the new object!";
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = MgWrongAnswerDelay = animationTime + 0.02f;
        vortex.On = _gameConfig.backgroundInfo == null;
        var (columns, rows) = IsPreview ? (PreviewColumns, PreviewRows) : (_gameConfig.y, _gameConfig.z);
        _mgGridSizer.Init(columns, rows);
        for (var row = 0; row < rows; row++)
        {
            for (var column = 0; column < columns; column++)
            {
                var slot = slotTemplate.Clone(_mgGridSizer.Node);
                slot.Name = $"slot_{column}_{row}";
                slot.On = true;
                var place = slot.Find("Place")!;
                // Each column is a little lower than the one before.
                var lower = IsPreview ? 0 : (column - (columns - 1) / 2f) * 0.11f;
                (place.Box.AnchorMin, place.Box.AnchorMax) = (new(0, -lower), new(1, 1 - lower));
                slots.Add(place.Find("Plate")!);
            }
        }
    }

    protected override async Task PreloadAssetsRoutine()
    {
        _items = await GameItems.Load(
            _assetManager,
            Ground.Node,
            _gameConfig.backgroundInfo,
            _gameConfig.collectionInfo,
            atLeast: _gameConfig.MaxCards
        );
        _randomizedItems = MG_Random.RandomizeList(Enumerable.Range(0, _items.Count));
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        for (var i = 0; i < (IsPreview ? PreviewCards : 1); i++)
            CreateNewItem();
        DisplayItems();
        yield return Wait.Seconds(animationTime + 1);
        CreateNewItem();
    }

    private void CreateNewItem()
    {
        // No new card after the last question: it would not be seen.
        if (buttons.Count == _gameConfig.MaxCards)
            return;
        var card = buttonTemplate.Clone(Node);
        card.Name = $"card_{buttons.Count}";
        _ = _items.Show(card.Find("Face/Item")!, _randomizedItems[buttons.Count], card: false);
        card.Get<RaisedButton>()!.Clicked += () => MG_answer(card);
        buttons.Add(card);
    }

    private void DisplayItems()
    {
        var free = MG_Random.RandomizeList(slots);
        foreach (var card in buttons)
        {
            // Every old card moves: one that stays could not be the new card, which would be a hint.
            var slot = free.Find(place => place != card.Parent) ?? free[0];
            free.Remove(slot);
            Tweens.KillAll(card);
            card.On = true;
            card.SetParent(slot, Keep.Local);
            card.Box.Stretch();
            card.Angle = MG_AnimRNG.Range(-10, 11);
            card.ScaleTo(1, 0.3f).From(default).Ease(GameBoard.Appearing);
        }
        // Turns the vortex as if it had moved the cards.
        vortex.SpinTo(vortex.Angle - 100, 0.8f).Ease(Ease.OutCubic);
        _soundManager.PlaySound("multiPop");
    }

    protected override void MG_prepareQuestion(int i)
    {
        DisplayItems();
        _correctBT = Newest;
        MgBurstRadius = _mgGridSizer.Grid.Cell.X / 2;
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        if (isCorrect)
            CreateNewItem();
    }

    /// <summary>Lets the vortex turn faster and faster when time is short.</summary>
    protected override void MG_hurry(bool late)
    {
        Tweens.KillAll(vortex);
        if (late)
            vortex.SpinTo(vortex.Angle - 360, 3).Ease(Ease.InQuad);
    }
}
