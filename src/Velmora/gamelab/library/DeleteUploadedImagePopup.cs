/*
 * Shows one picture and removes it from the library if the player agrees. Init has to run on each
 * opening, because it sets both the picture on view and the name that the remove button looks up.
 * The popup does not wait for the server: it closes at once, and lists drop the picture when
 * PlayerAssetRemovedSignal arrives.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Asks whether to delete a picture from the library.</summary>
[Screen("Popups")]
public sealed class DeleteUploadedImagePopup : Popup
{
    [Inject]
    private readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;

    private ModPicture _picture = null!;
    private RaisedButton _removeButton = null!;
    private string? _fileName;

    public void Init(CustomImageListItem deleteItem)
    {
        // Keeps the name and not the item, whose data can change while the popup is open.
        _fileName = deleteItem.Data;
        _ = _picture.Show(_fileName == null ? null : new ModImage { fileName = _fileName, isCustom = true });
    }

    protected override void OnStart()
    {
        base.OnStart();
        _removeButton.Clicked += () =>
        {
            // The id of a picture is its file name, so the name finds the entry. If it is already
            // gone, the popup just closes.
            if (_playerAssetLibraryManager.allAssets.Find(asset => asset.id == _fileName) is { } asset)
                _playerAssetLibraryManager.RemoveAsset(asset);
            Close();
        };
    }

    protected override void OnHide()
    {
        base.OnHide();
        _ = _picture.Show(null);
    }

    [Template]
    private static Node Build()
    {
        // The last button ends at 654 + 88 = 742, which leaves 48 of the 790 below it, the same as
        // the left margin.
        var popup = PopupFrame.Build<DeleteUploadedImagePopup>(790, out var card);
        popup._openType = OpenType.Push;
        popup._dismissButton = card.AddButton("Keep", ButtonKind.Secondary, 48, 546, 554, 88).Click;
        popup._removeButton = card.AddButton("Remove", ButtonKind.Destructive, 48, 654, 554, 88, MaterialIconKind.Delete);
        card.Text("Remove this picture?", TextStyle.Title.At(52), 48, 440, 554, 70, Align.Middle).Shrink(36);
        var photo = card.Put("Photo", 155, 60, 340, 340);
        photo.Angle = -3;
        photo.AddBox(
            new BoxStyle
            {
                Fill = Look.PickerCell,
                Corner = 32,
                Shadow = Styles.CardShadow,
            }
        );
        var frame = photo.Fill("Frame");
        frame.Add<Mask>().Corner = 32;
        popup._picture = ModPicture.On(frame);
        return popup.Node;
    }
}
