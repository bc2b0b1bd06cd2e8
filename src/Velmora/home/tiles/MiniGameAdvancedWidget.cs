/*
 * Extends the base tile with a tappable maker line and a two-line description. A template must
 * call AddMaker before OnCreate runs, because OnCreate subscribes to the button that is built
 * there. When a record arrives, the base class calls Show and then ShowCreator, and calls
 * ShowCreator again once a player maker's profile has loaded; Clear empties the parts between
 * games.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A tile with the game's maker and description. A tap on the maker's name opens the profile.</summary>
public class MiniGameAdvancedWidget : MiniGameWidget
{
    private const string StockFace = "appicon";
    private const float LongestName = 356,
        NameAndTag = 450;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private Label _creatorLabel = null!,
        _descriptionLabel = null!;
    private Avatar _creatorWidget = null!;
    private Node _originalCreatorGroup = null!;
    private ClickReaction _creatorButton = null!;
    /// <summary>
    /// The profile that a tap opens; null for a stock game and after Clear, when the button is not
    /// interactable either.
    /// </summary>
    private Player? _creator;

    /// <summary>Adds a line with the maker and, below it, the description.</summary>
    protected void AddMaker(Node node, float y, float width)
    {
        var line = node.Put("Maker", 0, y, 420, 52);
        line.Add<TapArea>();
        _creatorButton = line.Add<ClickReaction>();
        _creatorWidget = Avatar.On(line.Put("Face", 0, 0, 52, 52), StockFace);
        _creatorLabel = line.Text("", TextStyle.Strong, 64, 0, LongestName, 52).OneLine();
        _creatorLabel.Rich = true;
        _originalCreatorGroup = line.AddTag("Original", Look.Mint, 0, 9, 34);
        // The tag is made 22 wider and its label starts 22 further in, which leaves room for the
        // pencil.
        _originalCreatorGroup.Box.Size += new System.Numerics.Vector2(22, 0);
        _originalCreatorGroup.FindChild<Label>()!.Node.Box.InsetMin = new(22, 0);
        _originalCreatorGroup.Sign(MaterialIconKind.Pencil, Look.Ink, 10, 7, 20);
        _originalCreatorGroup.On = false;
        _descriptionLabel = node.Text("", TextStyle.Body, 0, y + 64, width, 72).FromTop();
        (_descriptionLabel.MaxLines, _descriptionLabel.Ellipsis) = (2, true);
    }

    protected override void OnCreate() => _creatorButton.Clicked += VisitCreator;

    protected override void Show(MinigameDetails details)
    {
        base.Show(details);
        _descriptionLabel.Text = details.description ?? "";
    }

    protected override void ShowCreator(MinigameDetails details, Player? maker)
    {
        base.ShowCreator(details, maker);
        _creator = maker;
        _creatorButton.Interactable = maker != null;
        _creatorWidget.Node.On = true;
        _creatorLabel.Text = $"by <b>@{(maker == null ? House.Maker : Label.Literal(maker.shortenedName))}</b>";
        if (maker == null)
            _creatorWidget.Picture = StockFace;
        else
            _creatorWidget.Show(maker);
        // A remix is not an original.
        _originalCreatorGroup.On = maker != null && details.remixHistory is not { Length: > 0 };
        // The name gets its measured width, up to the room that is left, and the tag follows after
        // a gap of 16. With a tag 120 wide the room is 450 - 16 - 120 = 314: a name that measures
        // 200.3 gets 201 and the tag starts at 281, while a longer name stops at 314. The text
        // must be set before this, because it is measured here.
        var tag = _originalCreatorGroup.Box.Size;
        var room = _originalCreatorGroup.On ? NameAndTag - 16 - tag.X : LongestName;
        var name = MathF.Min(MathF.Ceiling(_creatorLabel.Measure().X), room);
        _creatorLabel.Node.At(64, 0, name, 52);
        _originalCreatorGroup.At(64 + name + 16, 9, tag.X, tag.Y);
    }

    protected override void Clear()
    {
        base.Clear();
        _creator = null;
        _creatorButton.Interactable = _creatorWidget.Node.On = false;
        _creatorLabel.Text = _descriptionLabel.Text = "";
        _originalCreatorGroup.On = false;
    }

    private void VisitCreator()
    {
        if (_creator != null)
            _displayManager.ShowProfile(_creator, creations: true);
    }
}
