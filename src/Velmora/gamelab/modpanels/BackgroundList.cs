namespace Velmora;

/// <summary>A ground to play on: a gradient or a picture.</summary>
public class BackgroundInfo
{
    /// <summary>Its key, or the gradient itself as it is stored.</summary>
    public string? gradientKey;

    /// <summary>None until its asset was loaded.</summary>
    public Gradient? gradient;

    public IModImage? image;
}

/// <summary>Picks a ground: the player's own pictures first, then the stock gradients.</summary>
public sealed class BackgroundList : BackgroundPicker<BackgroundInfo, BackgroundListItem>
{
    /// <param name="selectionCallback">Gets the ground of every click; none when nothing is selected any more.</param>
    /// <param name="own">What the game has before anybody changes it.</param>
    public void Init(Action<BackgroundInfo?> selectionCallback, Gradient? own = null) => Init([], selectionCallback, own);

    [Template(ModWidgetKeys.MOD_BACKGROUND_LIST)]
    private static Node Build()
    {
        var node = new Node("BackgroundList");
        PickerCell.Grid(node);
        var list = node.Add<BackgroundList>();
        list.FirstCell = FirstCell.In(node, "Photo");
        list.FirstCell.Node.Add<ImagePickerButton>().ImageSelectedEvent += list.Upload;
        return node;
    }
}

public sealed class BackgroundListItem : BackgroundItem<BackgroundInfo>
{
    [WidgetPool("ModPanel/BackgroundListItem", 20)]
    public sealed class Factory : WidgetFactory<BackgroundListItem>;

    [Template("Injected/Widgets/ModPanel/BackgroundListItem")]
    private static Node Build() => Build<BackgroundListItem>(out _);
}
