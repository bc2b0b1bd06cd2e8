namespace Velmora;

/// <summary>Presets of backgrounds, with a cell through which the player brings a picture of their own.</summary>
public sealed class BackgroundPresetList : AssetPresetList
{
    public ClickReaction UploadCustomImageButton => FirstCell!.Click;

    /// <summary>Makes the node such a list.</summary>
    public static BackgroundPresetList On(Node node)
    {
        var list = On<BackgroundPresetList>(node);
        list.FirstCell = FirstCell.In(node, "Photo");
        return list;
    }
}
