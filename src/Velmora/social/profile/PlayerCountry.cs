/*
 * Shows a player's flag and lets the local player change it while changes remain. The profile page
 * calls ApplyContext, and ShowFlag decides from the player and the remaining count what is
 * visible. A tap either asks for confirmation and opens the flag popup, whose choice goes to
 * SaveCountry, or shows the country's name. SaveCountry updates the local data only after the
 * service has answered.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A player's flag. A tap shows the country's name. The local player can change it a few times.</summary>
public sealed class PlayerCountry : Component, IPlayerContextual
{
    private const string ChangesLeft = "countryChangeTimesLeft";
    private const int Changes = 3;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly IService _service = null!;

    private Flag _flag = null!;
    private Node _editCountryButton = null!,
        _noFlag = null!;
    private IPlayer? _player;

    public int countryChangeTimesLeft
    {
        // The key contains the user's ID, so accounts sharing these preferences count separately.
        // Without a stored value all 3 changes are left.
        get => VelmoraPrefs.Store.GetInt(ChangesLeft + _localUser.velmoraID, Changes);
        set
        {
            VelmoraPrefs.Store.Set(ChangesLeft + _localUser.velmoraID, value);
            ShowFlag();
        }
    }

    public void ApplyContext(IPlayer player)
    {
        _player = player;
        ShowFlag();
    }

    private void ShowFlag()
    {
        _flag.Country = _player?.country ?? "";
        // The outline takes the place of the missing flag. It is seen only by a local player who
        // can still choose one, since the node is otherwise hidden.
        _noFlag.On = _flag.Country.Length == 0;
        _editCountryButton.On = _player is { isLocalPlayer: true } && countryChangeTimesLeft > 0;
        Node.On = _flag.Country.Length > 0 || _editCountryButton.On;
    }

    private void OnClick_Flag()
    {
        // The pencil's visibility doubles as the permission: it is on only for the local player
        // with changes left, so the count below is at least 1.
        if (_editCountryButton.On)
        {
            var times = countryChangeTimesLeft switch
            {
                1 => "one more time",
                2 => "two more times",
                var left => $"{left} times",
            };
            _signalBus.Fire(
                new QueryAlertSignal(
                    "You can only change country flag\n" + times,
                    "I understand",
                    "",
                    answer =>
                    {
                        if (answer == 0)
                            _displayManager.OpenPopup<CountryFlagPopup>().NotifyOnSave(SaveCountry);
                    },
                    alert => alert.SetDismissable()
                )
            );
        }
        else if (_player?.countryName is { Length: > 0 } name)
        {
            _signalBus.Fire(new AlertSignal(name) { Mood = Mood.Calm }.SetTimer(2));
        }
    }

    private async void SaveCountry(string code)
    {
        // An empty choice or the current country costs no change. Case is ignored, so "de" equals
        // "DE".
        if (code.Length == 0 || string.Equals(code, _localUser.country, StringComparison.OrdinalIgnoreCase))
            return;
        var country = code.ToUpperInvariant();
        var request = new LogEventRequest_SetStringDataToMyProfile().Set_key("country").Set_value(country);
        // On failure the reason is shown, and country and count stay as they were.
        if (await _service.AskWithRetry(request).OrWhyNot(why => _signalBus.TellWhyNot(why)) == null)
            return;
        _localUser.country = country;
        // Goes through the property, so 3 is stored as 2 and ShowFlag runs. The country must be
        // set before this for the new flag to be drawn.
        countryChangeTimesLeft--;
    }

    /// <param name="line">The row that the flag is added to.</param>
    public static void On(Node line)
    {
        var node = new Node("Country", line);
        node.Box.Size = new(84, 48);
        node.Add<TapArea>();
        var country = node.Add<PlayerCountry>();
        country._flag = node.Put("Flag", 0, 8, 48, 32).Add<Flag>();
        country._noFlag = node.Sign(MaterialIconKind.FlagOutline, Look.Mist, 6, 4, 40).Node;
        country._editCountryButton = node.Put("Edit", 54, 12, 24, 24);
        country._editCountryButton.Sign(MaterialIconKind.Pencil, Look.Mist, -2, -2, 28);
        node.Add<ClickReaction>().Clicked += country.OnClick_Flag;
    }
}
