/*
 * Lets the player pick one text from a list that unfolds below a button. On builds the button and
 * a closed, masked list, and SetOptions fills that list with one toggle row per text. A tap on a
 * row runs SetSelection, which updates the label, informs subscribers and closes the list.
 * ShowOptions raises the widget to a high layer and puts a blocker under it; HideOptions folds the
 * list, and Close removes both at the end. Hiding the widget destroys the rows but keeps the
 * texts, from which OnShow makes them again.
 */
using Engine;
using Material.Icons;
using R3;

namespace Velmora;

/// <summary>A list of text options that opens under its button. It closes after a choice or a tap outside.</summary>
public class DropdownWidget : Component
{
    private const int OpenOrder = 30000;
    private const float OpenTime = 0.15f,
        RowHeight = 64;

    /// <summary>
    /// Row i belongs to _options[i].
    /// </summary>
    private readonly List<Toggle> _spawnedOptions = [];
    private readonly List<Node> _spawnedDividers = [];
    /// <summary>
    /// Created when the observable is first read; choices made before that are not delivered later.
    /// </summary>
    private Subject<int>? _onValueChanged;
    private List<string> _options = [];
    private Node _dropdownMask = null!,
        _dropdownContent = null!;
    private ToggleGroup _group = null!;
    /// <summary>
    /// Set from opening until Close, and so also during the closing animation.
    /// </summary>
    private CanvasLayer? _dropdownCanvas;
    private Node? _blocker;
    /// <summary>
    /// Turns false as soon as closing begins, so a click on the button during the animation opens
    /// the list again.
    /// </summary>
    private bool _isOpen;

    public Label MainLabel { get; private set; } = null!;
    public ClickReaction DropdownButton { get; private set; } = null!;
    /// <summary>
    /// Is 0 before any choice, while the label still shows the hint.
    /// </summary>
    public int SelectedOption { get; private set; }

    /// <summary>Options that are loaded each time the widget is shown; null for none.</summary>
    public List<string>? AutoInitOptions { get; set; }

    /// <summary>Index of each chosen option, also when code chooses it.</summary>
    public Observable<int> OnValueChangedAsObserable => _onValueChanged ??= new Subject<int>().In(UntilDestroyed);

    public static DropdownWidget On(Node node, string hint)
    {
        var widget = node.Add<DropdownWidget>();
        var button = node.Fill("Button");
        button.AddBox(Styles.Input);
        widget.DropdownButton = button.Add<ClickReaction>();
        widget.DropdownButton.PulseOnClick = false;
        widget.DropdownButton.Clicked += () =>
        {
            if (widget._isOpen)
                widget.HideOptions();
            else
                widget.ShowOptions();
        };
        var label = button.Fill("Label");
        (label.Box.InsetMin, label.Box.InsetMax) = (new(22, 0), new(-64, 0));
        widget.MainLabel = label.Write(hint, TextStyle.Body).OneLine();
        var sign = button.Sign(MaterialIconKind.ChevronDown, Look.Mist, 0, 0, 40);
        sign.Node.Box.Pin(1, 0.5f).Place = new(-14, 0);

        // The top of the list is at the button's lower edge.
        var mask = widget._dropdownMask = new Node("Mask", node) { On = false };
        (mask.Box.AnchorMin, mask.Box.AnchorMax, mask.Box.Pivot) = (new(0, 0), new(1, 0), new(0.5f, 1));
        mask.Box.Place = new(0, -8);
        mask.AddBox(Styles.Card with { Corner = 24, Border = 3, BorderColor = Look.Line });
        mask.Add<Mask>().Corner = 24;
        // Hangs from the mask's top edge, so the growing mask uncovers the rows from the top down.
        var content = widget._dropdownContent = new Node("Options", mask);
        (content.Box.AnchorMin, content.Box.AnchorMax, content.Box.Pivot) = (new(0, 1), new(1, 1), new(0.5f, 1));
        content.Box.Place = content.Box.Grow = default;
        content.Add<Column>().Stretch = true;
        content.Get<Column>()!.Padding = new(0, 0, 6, 6);
        content.Add<FitContent>();
        widget._group = content.Add<ToggleGroup>();
        return widget;
    }

    /// <summary>
    /// With AutoInitOptions each show resets the choice to the first option and reports it.
    /// Otherwise the choice stays, and rows are made only if none exist.
    /// </summary>
    protected override void OnShow()
    {
        if (AutoInitOptions != null)
        {
            SetOptions(AutoInitOptions);
            SetSelection(0);
        }
        else if (_spawnedOptions.Count == 0)
        {
            SetOptions(_options);
        }
    }

    /// <summary>
    /// Keeps the caller's list itself, not a copy, so it must not change while its rows exist. The
    /// label and SelectedOption stay as they were.
    /// </summary>
    public DropdownWidget SetOptions(List<string> options)
    {
        _options = options;
        DestroyOptions();
        // With no content node yet, only the texts are remembered; OnShow finds no rows and makes
        // them later.
        if (_dropdownContent == null)
            return this;
        for (var i = 0; i < options.Count; i++)
        {
            // The handlers would share the loop variable. With three options it ends at 2, and
            // each row would choose the last one.
            var index = i;
            var row = MakeOption(options[i]);
            row.Clicked += () => SetSelection(index);
            _spawnedOptions.Add(row);
            if (i == options.Count - 1)
                break;
            var divider = new Node("Divider", _dropdownContent);
            divider.Box.Size = new(0, 2);
            divider.AddBox(new BoxStyle { Fill = Look.Line.WithAlpha(0.4f) }).Hits = false;
            _spawnedDividers.Add(divider);
        }
        return this;
    }

    private Toggle MakeOption(string text)
    {
        var node = new Node("Option", _dropdownContent);
        node.Box.Size = new(0, RowHeight);
        node.Add<TapArea>();
        var label = node.Fill("Label");
        (label.Box.InsetMin, label.Box.InsetMax) = (new(22, 0), new(-64, 0));
        var words = label.Write(text, TextStyle.Body).OneLine();
        var tick = node.Sign(MaterialIconKind.Check, Look.Gold, 0, 0, 36);
        tick.Node.Box.Pin(1, 0.5f).Place = new(-18, 0);
        tick.Enabled = false;
        var toggle = node.Add<Toggle>();
        toggle.ClickSound = "click";
        toggle.Shown += on =>
        {
            tick.Enabled = on;
            words.Color = on ? Look.Gold : Look.Cream;
        };
        toggle.Group = _group;
        return toggle;
    }

    private void DestroyOptions()
    {
        foreach (var row in _spawnedOptions)
        {
            // The group outlives its rows, so each row leaves it before being destroyed.
            row.Group = null;
            row.Node.Destroy();
        }
        foreach (var divider in _spawnedDividers)
            divider.Destroy();
        _spawnedOptions.Clear();
        _spawnedDividers.Clear();
    }

    /// <summary>
    /// Ignores an index outside the list without informing anyone, such as 3 with three options or
    /// 0 with none. Choosing the current option again is reported again.
    /// </summary>
    public void SetSelection(int optionIndex)
    {
        if (optionIndex < 0 || optionIndex >= _options.Count)
            return;
        MainLabel.Text = _options[optionIndex];
        // A closed list needs no mark, because ShowOptions sets it on opening; while the widget is
        // hidden there may be no row to mark.
        if (_isOpen)
            _spawnedOptions[optionIndex].IsOn = true;
        // Stored before the event, so subscribers already read the new value.
        SelectedOption = optionIndex;
        _onValueChanged?.OnNext(optionIndex);
        // Checked again after the event, as a subscriber may have closed the list or hidden the
        // widget.
        if (_isOpen)
            HideOptions();
    }

    public void ShowOptions()
    {
        // Stops a closing animation, whose end would otherwise call Close on the reopened list.
        Tweens.Kill(_dropdownMask);
        _isOpen = true;
        _dropdownMask.On = true;
        // The index can lie past the end after SetOptions brought a shorter list.
        if (SelectedOption < _spawnedOptions.Count)
            _spawnedOptions[SelectedOption].IsOn = true;
        var height = _dropdownContent.Get<Column>()!.Preferred(1);
        _dropdownMask.Box.Grow = default;
        _dropdownMask.GrowTo(new(0, height), OpenTime);
        // Reopened while closing: the layer and the blocker still exist and are used again.
        if (_dropdownCanvas != null)
            return;
        _dropdownCanvas = Node.Add<CanvasLayer>();
        _dropdownCanvas.Order = OpenOrder;
        var root = Node;
        // Climbs to the topmost node, so that the blocker covers the whole screen and not just the
        // widget's parent.
        while (root.Parent != null)
            root = root.Parent;
        CreateBlocker(root);
    }

    /// <summary>Covers everything behind the open list. A tap on it closes the list.</summary>
    protected virtual void CreateBlocker(Node rootCanvas)
    {
        _blocker = rootCanvas.Fill("Blocker");
        // One below the list's layer: rows and button stay above the blocker and can still be
        // tapped.
        _blocker.Add<CanvasLayer>().Order = OpenOrder - 1;
        _blocker.Add<TapArea>();
        _blocker.Add<Button>().Clicked += HideOptions;
    }

    public void HideOptions()
    {
        _isOpen = false;
        Tweens.Kill(_dropdownMask);
        _dropdownMask.GrowTo(default, OpenTime).OnEnd(Close);
    }

    /// <summary>
    /// Clears both references, so the next opening makes a new layer and blocker, and a call on a
    /// closed list finds nothing to destroy.
    /// </summary>
    private void Close()
    {
        _isOpen = false;
        _dropdownMask.On = false;
        _dropdownCanvas?.Destroy();
        _blocker?.Destroy();
        _dropdownCanvas = null;
        _blocker = null;
    }

    // Close the list with its screen. Otherwise the blocker would stay and catch all taps on the next screen.
    protected override void OnHide()
    {
        // Without this, the end of a running animation would call Close later, perhaps after the
        // widget is shown and opened again.
        Tweens.Kill(_dropdownMask);
        Close();
        DestroyOptions();
    }
}
