namespace Velmora;

/// <summary>Face, level, name and country of a player. It shows cached data first and updates it.</summary>
public sealed class BasicPlayerWidget : Component
{
    private const string Nobody = "avatars/default-player";

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private Avatar _face = null!;
    private Label? _nameLabel;
    private Flag? _countryFlag;

    public IPlayer? player
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            if (value != null)
                _ = value.RefreshPlayer(false);
            UpdateUI();
        }
    }

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(update =>
            {
                if (update.player.velmoraID == player?.velmoraID)
                    UpdateUI();
            })
            .In(UntilHidden);
        UpdateUI();
    }

    private void UpdateUI()
    {
        if (player is { } shown)
            _face.Introduce(shown);
        else
            (_face.Picture, _face.Level, _face.Online) = (Nobody, 0, false);
        if (_nameLabel != null)
            _nameLabel.Text = player?.shortenedName ?? "";
        if (_countryFlag != null)
        {
            _countryFlag.Country = player?.country ?? "";
            _countryFlag.Node.On = _countryFlag.Country.Length > 0;
        }
    }

    /// <param name="face">A square node.</param>
    public static BasicPlayerWidget On(Node face, Label? name = null, Flag? country = null)
    {
        var widget = face.Add<BasicPlayerWidget>();
        (widget._face, widget._nameLabel, widget._countryFlag) = (Avatar.On(face, Nobody), name, country);
        return widget;
    }

    /// <summary>
    /// Adds the face at the left of a row, with the name and the flag beside it. Without a flag the name is centred vertically.
    /// </summary>
    public static BasicPlayerWidget OnRow(Node row, float nameWidth)
    {
        var side = row.Box.Size.Y - 30;
        var words = row.Put("Words", side + 46, 15, nameWidth, side);
        var column = words.Add<Column>();
        (column.Align, column.Spacing) = (Corner.Left, 6);
        var name = words.Text("", TextStyle.Name, 0, 0, nameWidth, 38).OneLine();
        var flag = words.Put("Country", 0, 44, 36, 24).Add<Flag>();
        return On(row.Put("Player", 18, 15, side, side), name, flag);
    }
}
