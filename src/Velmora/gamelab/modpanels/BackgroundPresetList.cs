namespace Velmora;

/// <summary>A picker for presets of backgrounds. Its first cell lets the player use an own picture.</summary>
public sealed class BackgroundPresetList : AssetPresetList
{
    public ClickReaction UploadCustomImageButton => FirstCell!.Click;

    /// <summary>Adds this list to the node.</summary>
    public static BackgroundPresetList On(Node node)
    {
        var list = On<BackgroundPresetList>(node);
        list.FirstCell = FirstCell.In(node, "Photo");
        return list;
    }
}
