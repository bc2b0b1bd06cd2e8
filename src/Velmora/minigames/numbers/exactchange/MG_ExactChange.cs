using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>Put together the change for a banknote and a price.</summary>
public sealed class MG_ExactChange : MiniGameController<MG_ExactChange.ExactChangeConfig>, IPreviewed
{
    public const int Columns = 5;
    private const int LargestNote = 10_000;
    private const float Slide = 0.3f,
        Outside = 750,
        Gone = 1000;

    /// <summary>Values of the coins in cents, in the order of the till.</summary>
    internal static readonly int[] CoinValues = [200, 100, 50, 20, 10, 5, 2, 1];

    internal static readonly string[] Products =
    [
        "mug",
        "cap",
        "clock",
        "umbrella",
        "lamp",
        "backpack",
        "camera",
        "headphones",
        "shirt",
        "shoe",
    ];

    private static readonly string[] Customers = ["bear", "koala", "fox", "bunny", "penguin", "cat", "owl"];

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class ExactChangeConfig : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            x = Math.Clamp(x, 1, LargestNote);
        }
    }

    /// <param name="Price">Price in cents.</param>
    public readonly record struct Purchase(int Price, int Product)
    {
        public static Purchase Next(int moneyGiven, ISeededRandom random) =>
            new(random.Range(10, moneyGiven - 10), random.Next(Products.Length));
    }

    internal Label m_priceLabel = null!,
        m_moneyGivenLabel = null!,
        _missedChange = null!,
        _sum = null!;
    internal Node correctAnswerMarker = null!,
        wrongAnswerMarker = null!,
        buyerBillTF = null!,
        productHolder = null!,
        minus = null!;
    internal SpritePicture productIM = null!;
    internal Node[] _buttons = [];
    internal Node _till = null!;
    internal RaisedButton clearBT = null!,
        checkBT = null!;
    internal Spectator customer = null!;
    internal ParticlesBurst particlesBurst = null!,
        sparkles = null!;

    /// <summary>Box for the collected coins. The grid in it shrinks until they fit.</summary>
    internal Node m_coinBox = null!;
    internal Grid coinChangeGrid = null!;

    private int m_moneyAmountGiven,
        m_changeCollected;

    public bool IsPreview { private get; set; }

    public override string MgKey => "exactchange";

    internal Purchase Question { get; private set; }

    /// <summary>Change to return, in cents.</summary>
    internal int Change => m_moneyAmountGiven - Question.Price;

    /// <summary>Cents that are still missing in the box; negative if there are too many.</summary>
    internal int Missing => Change - m_changeCollected;

    protected override void MG_awake()
    {
        MgCorrectAnswerDelay = 1;
        MgWrongAnswerDelay = 2;
        for (var i = 0; i < _buttons.Length; i++)
        {
            var (button, value) = (_buttons[i], CoinValues[i]);
            button.Get<ClickReaction>()!.Clicked += () => OnCoinClick(button, value);
        }
        checkBT.Clicked += () =>
        {
            if (MG_playing)
                MG_waitForAnswer = false;
        };
        clearBT.Clicked += ClearCoins;
    }

    protected override void MG_initGame()
    {
        MgCorrectAnswerDelay = 1;
        MG_tutorialText = "Calculate the change\n(Money given - Price)";
        MG_defaultAnimationForCorrectAnswer = false;
        m_moneyAmountGiven = _gameConfig.x * 100;
        m_moneyGivenLabel.Text = _gameConfig.x.ToString(CultureInfo.InvariantCulture);
        buyerBillTF.Position = new(Outside, 0);
        productHolder.Position = new(-Outside, 0);
    }

    protected override void MG_prepareQuestion(int i)
    {
        Question = Purchase.Next(m_moneyAmountGiven, MG_Random);
        correctAnswerMarker.On = wrongAnswerMarker.On = false;
        clearBT.Node.On = true;
        productIM.Key = "products/" + Products[Question.Product];
        m_priceLabel.Text = Money(Question.Price);
        customer.Animal = Customers[i % Customers.Length];
        customer.Node.ScaleTo(1, Slide).From(default).Ease(Ease.OutBack).Delay(0.3f);
        productHolder.MoveXTo(0, Slide).From(-Outside).Ease(Ease.OutBack).Delay(0.1f);
        buyerBillTF.MoveXTo(0, Slide).From(Outside).Ease(Ease.OutBack).Delay(0.5f);
        minus.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack).Delay(0.8f);
        buyerBillTF.TurnTo(0, Slide).From(90).Ease(Ease.OutCubic).Delay(0.5f);
        ClearCoins();
        // The preview shows up to three coins in the box.
        for (var coin = 0; IsPreview && coin < 3 && Missing > 0; coin++)
        {
            var largest = Array.FindIndex(CoinValues, value => value <= Missing);
            OnCoinClick(_buttons[largest], CoinValues[largest]);
        }
    }

    private static string Money(int cents) => (cents / 100m).ToString("F2", CultureInfo.InvariantCulture);

    private void OnCoinClick(Node button, int value)
    {
        _soundManager.PlaySound("coinTap");
        MG_pulseClickedButton(button.Children[0], 0.2f, 0.2f, true);
        var place = new Node("Coin", coinChangeGrid.Node);
        place.Box.Size = coinChangeGrid.Cell;
        var coin = place.Fill("Face", -14).Add<SpritePicture>();
        (coin.Key, coin.Hits) = ("coins/" + value, false);
        coin.Node.Angle = MG_AnimRNG.Range(-12, 13);
        coin.Node.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack);
        sparkles.AnimateParticleFX(place, 0.15f, 0.35f, 30, true);
        m_changeCollected += value;
        ShowSum();
        // More columns, because many coins don't fit in the box.
        if (GridHeight * coinChangeGrid.Node.Scale.Y > m_coinBox.Box.Size.Y)
            coinChangeGrid.Columns++;
        FitCoins();
    }

    private float GridHeight =>
        (coinChangeGrid.Node.Children.Count + coinChangeGrid.Columns - 1) / coinChangeGrid.Columns * coinChangeGrid.Cell.Y;

    /// <summary>Scales the coins so that the columns fill the width of the box.</summary>
    private void FitCoins()
    {
        var room = m_coinBox.Box.Size;
        var scale = room.X / (coinChangeGrid.Columns * coinChangeGrid.Cell.X);
        coinChangeGrid.Node.Scale = new(scale);
        coinChangeGrid.Node.Box.Size = room / scale;
    }

    private void ClearCoins()
    {
        foreach (var coin in coinChangeGrid.Node.Children.ToArray())
            coin.Destroy();
        coinChangeGrid.Columns = Columns;
        FitCoins();
        m_changeCollected = 0;
        ShowSum();
    }

    /// <summary>Shows the sum of the collected coins as money, like the price.</summary>
    private void ShowSum()
    {
        _sum.Node.Parent!.On = m_changeCollected > 0;
        _sum.Text = Money(m_changeCollected);
    }

    protected override bool MG_processAnswer()
    {
        var isCorrect = Missing == 0;
        clearBT.Node.On = false;
        var marker = isCorrect ? correctAnswerMarker : wrongAnswerMarker;
        marker.On = true;
        marker.ScaleTo(1, 0.25f).From(default).Ease(Ease.OutBack);
        customer.React(isCorrect);
        if (isCorrect)
        {
            particlesBurst.AnimateParticleFX(marker, 0, 0.3f, 80, true);
            coinChangeGrid.Node.Children.Select(place => place.Children[0]).HopInTurn(30);
        }
        else
        {
            // Shows the calculation, because banknote and product leave the board.
            _missedChange.Text = $"{m_moneyGivenLabel.Text} − {m_priceLabel.Text} = {Money(Change)}";
        }
        // A quick player may answer while these are still coming in.
        foreach (var thing in new[] { buyerBillTF, productHolder, minus })
            Tweens.Kill(thing);
        minus.ScaleTo(0, 0.2f).Ease(Ease.InBack);
        // After a right answer the money goes to one side and the product to the other. After a mistake both return to where they
        // came from.
        buyerBillTF.MoveXTo(isCorrect ? -Gone : Outside, Slide).Ease(Ease.InCubic).Delay(0.1f);
        buyerBillTF.TurnTo(90, Slide).Ease(Ease.InCubic).Delay(0.1f);
        productHolder.MoveXTo(isCorrect ? Gone : -Outside, Slide).Ease(Ease.InCubic).Delay(0.5f);
        return isCorrect;
    }

    protected override void MG_hurry(bool late) => checkBT.Node.Breathe(late, 1.04f);

    /// <summary>Closes the till.</summary>
    protected override void MG_rest(bool timeIsUp) => _till.MoveBy(new(0, -_till.Box.Size.Y), 0.3f).Ease(Ease.InQuad);
}
