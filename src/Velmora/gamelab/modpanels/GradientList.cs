namespace Velmora;

/// <summary>Picks a gradient out of a set. The present one is shown chosen, and joins the set when that has none like it.</summary>
public sealed class GradientList : InfiniteList<Gradient, GradientListItem>
{
    public List<Gradient> GradientOptions { get; private set; } = [];

    /// <summary>For grounds that begin with their first colour below.</summary>
    public bool FromBelow { get; set; }

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    /// <param name="selectionCallback">Gets the gradient of every click, and at once the one that is selected now.</param>
    public void Init(Gradient? selectedGradient, Action<Gradient>? selectionCallback) => Init(selectedGradient, null, selectionCallback);

    /// <param name="clickCallback">Gets the gradient of every click.</param>
    public void Init(Gradient? selectedGradient, Action<Gradient>? clickCallback, Action<Gradient>? selectionCallback)
    {
        if (selectedGradient != null)
        {
            // Gradients are stored without their transparency: those that are stored alike are alike.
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

    /// <summary>Makes the node such a list.</summary>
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
