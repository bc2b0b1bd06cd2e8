namespace Velmora;

/// <summary>A dropdown for the player's gender. The answer is optional.</summary>
public sealed class GenderDropdown : DropdownDataWrapper<Gender>
{
    // In the order of the rows.
    private static readonly Gender[] Values = [Gender.Unknown, Gender.Female, Gender.Male];

    protected override List<string> GenerateOptions() => ["prefer not to say", "female", "male"];

    protected override Gender GetSelectedData() => Values.ElementAtOrDefault(Dropdown.SelectedOption);

    protected override void SetSelectedData(Gender gender)
    {
        var row = Array.IndexOf(Values, gender);
        if (row >= 0)
            Dropdown.SetSelection(row);
    }

    public void ClearSelection()
    {
        SelectedData = Gender.Unknown;
        Dropdown.MainLabel.Text = "Gender*";
    }

    public static GenderDropdown On(Node node)
    {
        DropdownWidget.On(node, "Gender*");
        return node.Add<GenderDropdown>();
    }
}
