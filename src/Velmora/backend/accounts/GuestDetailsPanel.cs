namespace Velmora;

/// <summary>Asks a guest for a name and, optionally, a gender.</summary>
[Screen("Account")]
public sealed class GuestDetailsPanel : AccountPanel
{
    private const int ShortestName = 2;
    private const float Wide = 628,
        LaterWidth = 200,
        Gap = 20;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private InputBox _nameInput = null!;
    private GenderDropdown _genderDropdown = null!;
    private RaisedButton _continueButton = null!,
        _laterButton = null!;

    /// <summary>
    /// Opened from the home screen, not by the sign-up. Going back from the photo screen then leads home. Set it before opening.
    /// </summary>
    public bool FromHome { get; set; }

    public Gender SelectedGender => _genderDropdown.SelectedData;

    protected override void OnStart()
    {
        _continueButton.Clicked += Continue;
        _laterButton.Clicked += ShowPhotos;
        _nameInput.Field.Submitted += _ => Continue();
    }

    protected override void OnShow()
    {
        _genderDropdown.ClearSelection();
        _nameInput.Field.Select();
        // A player without a name cannot postpone the choice.
        var later = _laterButton.Node.On = !string.IsNullOrEmpty(_localUser.name);
        var left = later ? LaterWidth + Gap : 0;
        _continueButton.Node.At(36 + left, 266, Wide - left, 96);
    }

    protected override void OnHide()
    {
        base.OnHide();
        FromHome = false;
    }

    /// <summary>The default name of a new player.</summary>
    internal static string NameOfGuest(IPlayer player) => "Guest" + (player.velmoraID is { Length: >= 6 } id ? id[^6..] : "");

    internal static bool IsUnnamed(IPlayer player) => string.IsNullOrEmpty(player.name) || player.name == NameOfGuest(player);

    public bool ValidateData()
    {
        if (_nameInput.Text.Length >= ShortestName)
            return true;
        Tell(_nameInput.Text.Length == 0 ? "Please Enter Username" : "Name is to short.\nTry again");
        return false;
    }

    private void Continue()
    {
        if (_continueButton.Busy || !ValidateData())
            return;
        var name = char.ToUpperInvariant(_nameInput.Text[0]) + _nameInput.Text[1..];
        _continueButton.Busy = true;
        _connectionManager.UpdateDetails(
            name,
            null,
            SelectedGender,
            null,
            null,
            () =>
            {
                _continueButton.Busy = false;
                ShowPhotos();
            },
            error =>
            {
                _continueButton.Busy = false;
                _signalBus.TellWhyNot(error, Error.NoReply.readableDescription);
            }
        );
    }

    private void ShowPhotos()
    {
        if (_displayManager.CurrentPanel != this)
            return;
        _displayManager.FindPanel<ChangePhotoPanel>().CreatingAccount = !FromHome;
        _displayManager.SwapGeneric<ChangePhotoPanel>();
    }

    [Template]
    private static Node Build()
    {
        var panel = Build<GuestDetailsPanel>(
            "helpers/red-panda-pointing-right",
            "What's your name?",
            "Other players will see it.",
            410,
            out var card
        );
        panel._nameInput = card.AddInput("Name", 36, 44, 628);
        panel._nameInput.Field.Limit = Limits.PlayerName.Typed;
        panel._genderDropdown = GenderDropdown.On(card.Put("Gender", 36, 148, 628, 72));
        panel._laterButton = card.AddButton("Later", ButtonKind.Secondary, 36, 266, LaterWidth, 96);
        panel._continueButton = card.AddButton("Continue", ButtonKind.Primary, 36, 266, Wide, 96);
        return panel.Node;
    }
}
