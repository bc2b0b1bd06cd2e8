namespace Velmora;

/// <summary>Celebrates a new profile: the photo appears, and the first coins and gems fly into the wallet.</summary>
[Screen("Account")]
public sealed class CreateProfilePanel : AccountPanel
{
    private const float RevealTime = 2,
        SlideTime = 0.5f,
        CountTime = 1.25f,
        PauseTime = 0.5f,
        CoinGap = 0.125f,
        LastPause = 1.5f;
    private const int CoinSounds = 10;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly CurrencyBar _currencyBar = null!;

    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    private Sector _photoReveal = null!;
    private Avatar _localPlayer = null!;
    private Label _name = null!,
        _currencyAward = null!;
    private (Wallet.Currency Currency, int Amount)[] _start = [];

    protected override void OnShow()
    {
        _localPlayer.Show(_localUser);
        _localPlayer.Online = true;
        Badge.Scale = new(0);
        _name.Text = _localUser.shortenedName;
        // Take the balance out of the wallet, so that the animation can count it in.
        _start = [(Wallet.Coins, Wallet.Coins.Value), (Wallet.Gems, Wallet.Gems.Value)];
        foreach (var (currency, amount) in _start)
        {
            if (amount > 0)
                currency.HoldBack(amount);
        }

        _currencyBar.Node.On = false;
        _currencyBar.Node.On = true;
        _currencyBar.RequestDisplayCurrencyBar(Node, false);
        Run(AnimateCreation());
    }

    protected override void OnHide()
    {
        base.OnHide();
        // Credit the rest if the player leaves before the animation ends.
        foreach (var (currency, amount) in _start)
            currency.Credit(amount);
        _start = [];
    }

    private Node Badge => _localPlayer.Node.Find("Online")!;

    public IEnumerator<Wait> AnimateCreation()
    {
        _soundManager?.PlayOneShot("profile");
        _photoReveal.Node.On = true;
        for (float t = 0; t < RevealTime; t += App.Clock.Delta)
        {
            _photoReveal.Arc = 1 - t / RevealTime;
            yield return Wait.Frame;
        }
        _photoReveal.Node.On = false;

        while (_start is [var (currency, amount), ..])
        {
            var award = _currencyAward.Node;
            var home = award.Position.X;
            _soundManager?.PlayOneShot("credit");
            Show(currency, amount);
            award.MoveXTo(0, SlideTime).Ease(Ease.InOutBack);
            yield return Wait.Seconds(SlideTime);

            _start = _start[1..];
            _signalBus.Fire(new AnimateCurrencySignal(currency.Index, amount, award, true));
            var played = 0;
            for (float t = 0; t < CountTime; t += App.Clock.Delta)
            {
                if (played < CoinSounds && t >= played * CoinGap)
                {
                    played++;
                    _soundManager?.PlayOneShot(currency == Wallet.Gems ? "gem" : "coinTap");
                }
                Show(currency, (int)(amount * (1 - MathF.Min(t, 1))));
                yield return Wait.Frame;
            }
            yield return Wait.Seconds(PauseTime);

            award.MoveXTo(-home, SlideTime).Ease(Ease.InOutBack);
            yield return Wait.Seconds(SlideTime);
            Tweens.Kill(award);
            award.Position = new(home, award.Position.Y);
        }

        Badge.ScaleTo(1, SlideTime).Ease(Ease.OutBack);
        _soundManager?.PlayOneShot("online");
        yield return Wait.Seconds(LastPause);
        _displayManager.GoHome();
    }

    private void Show(Wallet.Currency currency, int amount) => _currencyAward.Text = $"{amount:N0} {currency.TextSprite}";

    [Template]
    private static Node Build()
    {
        var page = Sky("CreateProfilePanel");
        var rays = page.Find("Ground")!.Fill("Rays");
        rays.Add<TentRays>();
        // Draw the rays behind the fairground.
        rays.Index = 0;
        page.Put("Glow", -125, 300, 1000, 800).Add<Lamp>().Tone = "#FFB36B";
        var panel = page.Add<CreateProfilePanel>();
        var face = page.Put("Face", 185, 480, 380, 380);
        panel._localPlayer = Avatar.On(face, "avatars/default-player");
        panel._photoReveal = face.Fill("Reveal", 14).Add<Sector>();
        panel._photoReveal.Color = Look.Night7;
        page.Text("Welcome to the fair", TextStyle.Head, Look.Margin, 300, Look.Content, 60, Align.Middle).Tone(Look.Mist);
        panel._name = page.Text("", TextStyle.Hero, Look.Margin, 900, Look.Content, 90, Align.Middle).OneLine().Shrink(40);
        panel._currencyAward = page.Text("", TextStyle.Board.At(110), -725, 1060, Look.Content, 140, Align.Middle).Tone(Look.Gold);
        panel._currencyAward.Rich = true;
        return page;
    }
}
