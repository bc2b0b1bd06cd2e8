/*
 * Creates the nodes and controls of the info panel: the Info, Icon and Publish pages, and the
 * confirmation card. Build makes them all once, and OnCreate then attaches handlers to the
 * buttons, so the fields have to be filled by that time. The pages are shown through
 * _groupNavController, while the card has an opacity group of its own and fades over the publish
 * page. LaunchPicture draws the tilted tile on that card.
 */
using Material.Icons;

namespace Velmora;

public sealed partial class DrawerPanel_GameInfo
{
    private const float FullHeight = Look.Height - GameLabDrawer.FullHeaderHeight,
        SheetTop = 754;

    private GroupNavController _groupNavController = null!;
    private Node _infoGroup = null!,
        _iconGroup = null!,
        _publishGroup = null!,
        _customImageTermsGroup = null!;
    private OpacityGroup _publishConfirmationGroup = null!;
    /// <summary>
    /// The Info page and the publish page have a widget each. Both write to the same game through
    /// TakeWords, and are filled from it again when their page opens.
    /// </summary>
    private EditGameDetailsWidget _editDetailsWidget = null!,
        _editDetailsWidgetFinal = null!;
    private GameIconCreatorBase _iconCreator = null!;
    private MiniGamePreviewImageWidget _previewImageWidget = null!;
    private LaunchPicture _confirmPicture = null!;
    private Label _creatorLabel = null!;
    private Avatar _creatorFace = null!;
    private Toggle _remixToggle = null!;
    private RaisedButton _iconButton = null!,
        _saveButton = null!,
        _publishButton = null!,
        _generateIconsButton = null!,
        _iconButtonFinal = null!;
    private RaisedButton _publishButtonNext = null!,
        _publishConfirmButton = null!,
        _confirmCloseButton = null!;

    protected internal override void Build()
    {
        _groupNavController = Node.Add<GroupNavController>();
        BuildInfo(_infoGroup = Node.Fill("Info"));
        BuildIcon(_iconGroup = Node.Fill("Icon"));
        BuildPublish(_publishGroup = Node.Fill("Publish"));
        BuildConfirmation(Node.Fill("Confirmation"));
        // The pages stay hidden until OnActivate opens the first one. BuildConfirmation has
        // already hidden the card.
        _infoGroup.On = _iconGroup.On = _publishGroup.On = false;
    }

    private void BuildInfo(Node group)
    {
        _editDetailsWidget = EditGameDetailsWidget.On(group.Put("Details", Look.SheetMargin, 28, Wide, 341), false, showWarnings: false);
        _iconButton = _editDetailsWidget.Icon.AddIconButton(MaterialIconKind.Pencil, ButtonKind.Light, 118, 116, 64);
        // Two buttons and the gap of 16 between them fill the width: half + 16 + half = Wide.
        const float half = (Wide - 16) / 2;
        _saveButton = group.AddButton("Save", ButtonKind.Secondary, Look.SheetMargin, 420, half, 88, MaterialIconKind.ContentSave);
        _publishButton = group.AddButton(
            "Publish",
            ButtonKind.Secondary,
            Look.SheetMargin + half + 16,
            420,
            half,
            88,
            MaterialIconKind.Storefront
        );
    }

    private void BuildIcon(Node group)
    {
        // The editor decides which icon creator is used, so the panel's node must already be below
        // a GameLabBasePanel here.
        _iconCreator = Node.FindParent<GameLabBasePanel>()!.BuildIconCreator(group.Fill("Creator"));
        // Starts 108 above ApplyTop and is 88 high, which leaves a gap of 20.
        _generateIconsButton = group.AddButton(
            "Play for new pictures",
            ButtonKind.Secondary,
            Look.SheetMargin,
            GameIconCreatorBase.ApplyTop - 108,
            Wide,
            88,
            MaterialIconKind.Play
        );
        // Read once, while building. The button does not follow a later change.
        _generateIconsButton.Node.On = _iconCreator.UsesPreviewScreenshots;
    }

    private void BuildPublish(Node group)
    {
        // Reaches 40 below the top of the sheet, so no gap shows between the picture and the
        // sheet.
        _previewImageWidget = MiniGamePreviewImageWidget.On(group.Put("Preview", 0, 0, Look.Width, SheetTop + 40));
        var sheet = group.Put("Sheet", 0, SheetTop, Look.Width, FullHeight - SheetTop);
        sheet.AddBox(Styles.Sheet);
        _editDetailsWidgetFinal = EditGameDetailsWidget.On(
            sheet.Put("Details", Look.SheetMargin, 48, Wide, 341),
            false,
            showWarnings: true
        );
        _iconButtonFinal = _editDetailsWidgetFinal.Icon.AddIconButton(MaterialIconKind.Pencil, ButtonKind.Light, 118, 116, 64);
        _creatorFace = Avatar.On(sheet.Put("Face", 240, 144, 64, 64), "");
        _creatorLabel = sheet.Text("", TextStyle.Name, 320, 158, 300, 36).OneLine();
        var remix = sheet.AddRow("Remix", Look.SheetMargin, 410, Wide, 92);
        remix.Sign(MaterialIconKind.ShuffleVariant, Look.MintText, 24, 26, 40).Hits = false;
        remix.Text("Others may remix it", TextStyle.Name, 84, 26, 420, 40);
        _remixToggle = remix.AddSwitch(578, 22).On(remix);
        // Subtracting the drawer's header and SheetTop turns Kit.MainTop into a position within
        // the sheet.
        _publishButtonNext = sheet.AddButton(
            "Publish",
            ButtonKind.Primary,
            Look.SheetMargin,
            Kit.MainTop - GameLabDrawer.FullHeaderHeight - SheetTop,
            Wide,
            88,
            MaterialIconKind.Storefront
        );
    }

    /// <summary>Builds a card in front of the dimmed page. It also covers the header of the drawer.</summary>
    private void BuildConfirmation(Node group)
    {
        // A positive inset extends the group above the panel's top edge; a negative one, as in
        // AddCards, leaves space there.
        group.Box.InsetMax = new(0, GameLabDrawer.FullHeaderHeight);
        _publishConfirmationGroup = group.Add<OpacityGroup>();
        group.AddBox(Styles.Dimmer);
        // The contents are centered by their numbers: 175 + 300 + 175 for the picture and 48 + 554
        // + 48 for the button both give the card's width of 650.
        var card = group.Put("Card", 50, 380, 650, 740);
        card.AddBox(Styles.Popup);
        _confirmPicture = LaunchPicture.On(card.Put("Picture", 175, 84, 300, 300));
        card.Text("Ready to Launch?", TextStyle.Title.At(64), 24, 430, 602, 72, Align.Middle).Shrink(40);
        card.Text("Its level stays as it is from then on.", TextStyle.Strong, 48, 502, 554, 36, Align.Middle);
        var terms = card.Text("Your pictures will be seen by everybody.", TextStyle.Small, 48, 544, 554, 32, Align.Middle).Tone(Look.Mist);
        // Kept so that OpenPublishConfirmationGroup can show this line only for a level that
        // contains custom images.
        _customImageTermsGroup = terms.Node;
        _publishConfirmButton = card.AddButton("Publish", ButtonKind.Primary, 48, 600, 554, 96, MaterialIconKind.Storefront);
        _confirmCloseButton = card.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Secondary, 598, -20, 64);
        group.On = false;
    }

    private const float Wide = Look.Width - 2 * Look.SheetMargin;

    /// <summary>The game's tile, tilted, in front of a light.</summary>
    private sealed class LaunchPicture : Component
    {
        [Inject]
        private readonly Config _config = null!;

        [Inject]
        private readonly ILocalUser _localUser = null!;

        private GamePicture _picture = null!;

        public void Setup(MinigameDetails details, SkiaSharp.SKImage? icon)
        {
            // The icon is null if the player has not made a new one. The art is set in both cases.
            _picture.Picture = icon;
            _picture.Art = MinigameArt.Icon(details, _config);
            _picture.MadeBy(_localUser.portrait, MinigameArt.RoofOf(details));
        }

        public static LaunchPicture On(Node node)
        {
            // Added to the parent, so that it does not tilt with the picture. For a picture at 175
            // with a width of 300, both have their center at 325: 75 + 500 / 2.
            node.Parent!.Put("Light", 75, -10, 500, 500).Add<Lamp>().Tone = "#FFD9A0";
            // The light was added to the parent after this node, so the node moves behind it in
            // the order to be drawn in front.
            node.Index = int.MaxValue;
            node.Angle = 3;
            var picture = node.Add<LaunchPicture>();
            picture._picture = GamePicture.On(node, "");
            return picture;
        }
    }
}
