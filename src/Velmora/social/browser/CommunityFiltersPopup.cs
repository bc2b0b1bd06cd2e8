/*
 * Edits the PlayerFilters object that BrowserPanel passes to Init. The switches hold the choice
 * until Apply writes it into that same object, closes the popup and calls back, whereupon the
 * panel filters again. Closing in another way leaves the filters as they were.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Lets the player filter the player browser.</summary>
[Screen("Social")]
public sealed class CommunityFiltersPopup : Popup
{
    private Toggle _photo = null!,
        _online = null!,
        _male = null!,
        _female = null!;
    private PlayerFilters _filters = null!;
    private Action? _applied;

    /// <summary>
    /// Must be called after each opening, since it supplies both the filters and the callback.
    /// SetSilently shows the current values without reporting a change.
    /// </summary>
    public void Init(PlayerFilters filters, Action applied)
    {
        (_filters, _applied) = (filters, applied);
        _photo.SetSilently(filters.hasPhoto);
        _online.SetSilently(filters.isOnline);
        _male.SetSilently(filters.isMale);
        _female.SetSilently(filters.isFemale);
    }

    private void OnClick_Apply()
    {
        (_filters.hasPhoto, _filters.isOnline, _filters.isMale, _filters.isFemale) = (_photo.IsOn, _online.IsOn, _male.IsOn, _female.IsOn);
        // The filters are already written at this point, because the callback filters with them.
        Close();
        _applied?.Invoke();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<CommunityFiltersPopup>(698, out var card);
        popup.AddClose(beside: true);
        card.Text("Whom do you want to meet?", TextStyle.Title.At(46), 48, 44, 530, 64).Shrink(30).OneLine();
        popup._photo = Row("Uploaded photos", MaterialIconKind.Camera, 0);
        popup._online = Row("Online now", MaterialIconKind.Circle, 1);
        popup._male = Row("Male", MaterialIconKind.HumanMale, 2);
        popup._female = Row("Female", MaterialIconKind.HumanFemale, 3);
        card.AddButton("Apply", ButtonKind.Primary, 48, 562, 554, 88).Clicked += popup.OnClick_Apply;
        return popup.Node;

        Toggle Row(string text, MaterialIconKind sign, int place)
        {
            // Rows are 102 apart and 88 high, so they start at 136, 238, 340 and 442.
            var row = card.AddRow(text, 48, 136 + place * 102, 554, 88);
            row.Sign(sign, place == 1 ? Look.Leaf : Look.Cream, 24, 24, 40);
            row.Text(text, TextStyle.Name, 88, 0, 340, 88);
            return row.AddSwitch(446, 20).On(row);
        }
    }
}
