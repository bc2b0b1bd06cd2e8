namespace Velmora;

/// <summary>A picker for a set of gradients. The current one is always marked; it is added if the set lacks it.</summary>
public sealed class GradientList : InfiniteList<Gradient, GradientListItem>
{
    public List<Gradient> GradientOptions { get; private set; } = [];

    /// <summary>True for backgrounds whose first colour is at the bottom.</summary>
    public bool FromBelow { get; set; }

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    /// <param name="selectionCallback">Receives each picked gradient, and at once the current one.</param>
    public void Init(Gradient? selectedGradient, Action<Gradient>? selectionCallback) => Init(selectedGradient, null, selectionCallback);

    /// <param name="clickCallback">Receives each picked gradient.</param>
    public void Init(Gradient? selectedGradient, Action<Gradient>? clickCallback, Action<Gradient>? selectionCallback)
    {
        if (selectedGradient != null)
        {
            // Compare the stored forms: gradients are stored without their transparency.
            var stored = Json.Write(selectedGradient);
            if (GradientOptions.Find(option => Json.Write(option) == stored) is { } known)
                selectedGradient = known;
            else
                GradientOptions.Add(selectedGradient);
        }
        Init(
            GradientOptions,
            clickCallback,
            selected =>
            {
                if (selected is [var first, ..])
                    selectionCallback?.Invoke(first);
            }
        );
        if (selectedGradient != null)
            SelectItem(selectedGradient, animate: false);
    }

    /// <summary>Adds this list to the node.</summary>
    public static GradientList On(Node node, IEnumerable<Gradient> gradients)
    {
        PickerCell.Grid(node);
        var list = node.Add<GradientList>();
        list.GradientOptions = [.. gradients];
        return list;
    }
}

public sealed class GradientListItem : PickerItem<Gradient>
{
    [WidgetPool("ModPanel/GradientListItem")]
    public sealed class Factory : WidgetFactory<GradientListItem>;

    private GradientEffect _gradientTarget = null!;

    public override void Refresh()
    {
        _gradientTarget.Gradient = Data!;
        _gradientTarget.Node.Scale = new(1, Node.FindParent<GradientList>() is { FromBelow: true } ? -1 : 1);
    }

    [Template("Injected/Widgets/ModPanel/GradientListItem")]
    private static Node Build()
    {
        var node = InCell<GradientListItem>(10, out var item, out var face);
        item._gradientTarget = PickerCell.Gradient(face);
        return node;
    }
}
