using Material.Icons;

namespace Velmora;

/// <summary>A row of buttons for a rule with a few possible values. If the stored value is none of them, no button is selected.</summary>
public sealed class ChoiceRow : Component
{
    private const float Step = 272,
        ToggleHeight = 160;

    private Toggle[] _toggles = [];

    /// <summary>A row for the number of objects of one kind.</summary>
    public static ChoiceRow Amount(Node panel, string title, int place) =>
        On(panel, title, place, ("None", MaterialIconKind.StarOff), ("Some", MaterialIconKind.Star), ("Many", MaterialIconKind.Creation));

    /// <param name="place">
    /// The index of the row on the panel, starting at 0. The panel has space for two rows, or for one in a low drawer.
    /// </param>
    public static ChoiceRow On(Node panel, string title, int place, params (string Text, MaterialIconKind? Sign)[] answers)
    {
        var node = panel.Put(title, 0, 8 + place * Step, Look.Width, 52 + ToggleHeight);
        node.Text(title, TextStyle.Name, Look.SheetMargin + 4, 4, PropertyRow.Width, 36);
        var row = node.Add<ChoiceRow>();
        row._toggles = PropertyRow.Toggles(node, node.Add<ToggleGroup>(), 52, ToggleHeight, answers);
        return row;
    }

    /// <summary>Selects a value without raising an event.</summary>
    public void Choose(int chosen)
    {
        var group = _toggles[0].Group!;
        group.MayBeEmpty = true;
        for (var i = 0; i < _toggles.Length; i++)
            _toggles[i].SetSilently(i == chosen);
        group.MayBeEmpty = false;
    }

    public void Listen(Action<int> chosen) => _toggles.Listen(chosen);
}
