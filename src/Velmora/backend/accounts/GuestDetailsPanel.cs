namespace Velmora;

/// <summary>A guest's name and, when they like, gender.</summary>
[Screen("Account")]
public sealed class GuestDetailsPanel : AccountPanel
{
    private const int ShortestName = 2;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    private InputBox _nameInput = null!;
    private GenderDropdown _genderDropdown = null!;
    private Slab _continueButton = null!;

    public Gender SelectedGender => _genderDropdown.SelectedData;

    protected override void OnStart()
    {
        _continueButton.Clicked += Continue;
        _nameInput.Field.Submitted += _ => Continue();
    }

    protected override void OnShow()
    {
        _genderDropdown.ClearSelection();
        _nameInput.Field.Select();
    }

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
                _displayManager.SwapGeneric<ChangePhotoPanel>();
            },
            error =>
            {
                _continueButton.Busy = false;
                Tell(error.ToString(), 2.5f);
            }
        );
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
        panel._continueButton = card.AddSlab("Continue", SlabKind.Primary, 36, 266, 628, 96);
        return panel.Node;
    }
}
