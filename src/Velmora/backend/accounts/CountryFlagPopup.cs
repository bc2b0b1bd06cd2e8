using R3;

namespace Velmora;

/// <summary>Lets the player choose a country by its flag.</summary>
[Screen("Account")]
public sealed class CountryFlagPopup : Popup
{
    [Inject]
    private readonly ILocalUser _localUser = null!;

    private readonly ReactiveProperty<string> _selected = new("");
    private CountryFlagList _flagList = null!;
    private RaisedButton _saveButton = null!;
    private Action<string>? _onSave;

    /// <summary>
    /// Sets the callback for the chosen country. It gets the two-letter code in lower case and stays until it is replaced.
    /// </summary>
    public void NotifyOnSave(Action<string> onSave) => _onSave = onSave;

    protected override void OnStart()
    {
        base.OnStart();
        _saveButton.Clicked += OnClick_Save;
    }

    protected override void OnShow()
    {
        _selected.Value = _localUser.country?.ToLowerInvariant() ?? "";
        _flagList.Init(Flag.Countries, _selected, code => _selected.Value = code);
    }

    public void OnClick_Save()
    {
        _onSave?.Invoke(_selected.Value);
        Close();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<CountryFlagPopup>(1190, out var card);
        popup.AddClose(beside: true);
        card.Text("Your country", TextStyle.Title.At(52), 40, 36, 520, 64);
        popup._flagList = CountryFlagList.On(card.Put("Flags", 25, 124, 600, 900));
        popup._flagList.Node.AddListEnd();
        popup._saveButton = card.AddButton("Save", ButtonKind.Primary, 48, 1054, 554, 88);
        return popup.Node;
    }
}

/// <summary>A scrolling grid of flags. The selected one has a frame.</summary>
public sealed class CountryFlagList : InfiniteList<string, CountryFlagInfiniteWidget>
{
    private ReactiveProperty<string> _selectedFlag = null!;

    public void Init(IEnumerable<string> flags, ReactiveProperty<string> selectedFlag, Action<string> onItemClicked)
    {
        _selectedFlag = selectedFlag;
        Init(flags.ToList(), onItemClicked, null);
    }

    protected override void InitListItem(CountryFlagInfiniteWidget item, string data)
    {
        item.Init(_selectedFlag);
        base.InitListItem(item, data);
    }

    public static CountryFlagList On(Node node)
    {
        var grid = node.AddScrolling<InfiniteGridLayoutGroup>();
        grid.cellSize = new(CountryFlagInfiniteWidget.Width, CountryFlagInfiniteWidget.Height);
        grid.spacing = new(14, 14);
        grid.padding = new(13, 12, 12, (int)Kit.ListEnd);
        return node.Add<CountryFlagList>();
    }
}

public sealed class CountryFlagInfiniteWidget : InfiniteListItem<string>
{
    public const float Width = 133,
        Height = 104;

    [WidgetPool("Account/CountryFlagInfiniteWidget", 20)]
    public sealed class Factory : WidgetFactory<CountryFlagInfiniteWidget>;

    private static readonly BoxStyle Plain = Styles.OwnRow,
        Chosen = Styles.Selected(Styles.OwnRow);

    private Box _selectedGroup = null!;
    private Flag _flagImage = null!;
    private ReactiveProperty<string>? _selectedFlag;

    public void Init(ReactiveProperty<string> selectedFlag)
    {
        _selectedFlag = selectedFlag;
        selectedFlag.Subscribe(_ => Mark()).In(UntilHidden);
    }

    public override void Refresh()
    {
        if (Data is not { } code)
            return;
        _flagImage.Country = code;
        Mark();
    }

    private void Mark() => _selectedGroup.Style = Data != null && _selectedFlag?.Value == Data ? Chosen : Plain;

    [Template("Injected/Widgets/Account/CountryFlagInfiniteWidget")]
    private static Node Build()
    {
        var node = new Node("CountryFlag");
        node.Box.Size = new(Width, Height);
        var item = node.Add<CountryFlagInfiniteWidget>();
        item._selectedGroup = node.AddBox(Plain);
        item._flagImage = node.Put("Flag", 18, 20, 96, 64).Add<Flag>();
        return node;
    }
}
