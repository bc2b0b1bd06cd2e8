namespace Velmora;

/// <summary>A background for a game: a gradient or a picture.</summary>
public class BackgroundInfo
{
    /// <summary>Key of a stock gradient, or the stored form of the game's own gradient.</summary>
    public string? gradientKey;

    /// <summary>Null until it is loaded.</summary>
    public Gradient? gradient;

    public IModImage? image;
}

/// <summary>A picker for backgrounds: first the player's own pictures, then the stock gradients.</summary>
public sealed class BackgroundList : BackgroundPicker<BackgroundInfo, BackgroundListItem>
{
    /// <param name="selectionCallback">Receives each picked background; null when nothing is selected any more.</param>
    /// <param name="own">The game's original gradient.</param>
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
