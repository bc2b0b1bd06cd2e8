/*
 * Lists comments in rows whose height depends on their text, with long ones folded behind "Read
 * more". The list works out a height in InitLayoutElement before the row exists, using a hidden
 * label, so HeightOf, the constants and the layout in CommentWidget.Build must stay in step. The
 * fold state is kept in the comment, not in the row, because rows are reused.
 * CommentWidget.Refresh fills a row at once and updates the author after a wait, when the row may
 * already show something else.
 */
using Material.Icons;

namespace Velmora;

public sealed class CommentsList : InfiniteList<Comment, CommentWidget>
{
    // Measures the height of comments that have no row yet.
    private Label _commentTextReference = null!;

    protected override void InitLayoutElement(Comment data, InfiniteLayoutElement layoutElement)
    {
        var (beginning, all) = (Measure(data, CommentWidget.FewLines), Measure(data, CommentWidget.MaxLines));
        // The first layout decides and stores the result in the comment: a text of six lines is
        // higher than its first four and gets true, a short text or an emoji gets false. As ??=
        // leaves a set value alone, an unfolded comment does not fold again at a later layout.
        var isFolded = data.IsFolded ??= data.Emoji == null && all > beginning;
        layoutElement.minHeight =
            data.Emoji != null ? CommentWidget.EmojiHeight : CommentWidget.HeightOf(isFolded ? beginning : all, isFolded);
    }

    /// <summary>
    /// Uses the width and text style of the row's own label, so that the height fits the lines
    /// shown there.
    /// </summary>
    private float Measure(Comment comment, int lines)
    {
        (_commentTextReference.Text, _commentTextReference.MaxLines) = (comment.content.message, lines);
        return _commentTextReference.Measure(CommentWidget.TextWidth).Y;
    }

    protected override void InitListItem(CommentWidget listItem, Comment data)
    {
        base.InitListItem(listItem, data);
        if (data.IsFolded == true)
            listItem.SetClickCallback(Unfold);
    }

    /// <summary>
    /// The flag changes first, because InitLayoutElement and Refresh both read it: one gives the
    /// row its full height, the other shows the whole text and hides "Read more". The row must
    /// exist, which holds because the tap came from it.
    /// </summary>
    private void Unfold(Comment comment)
    {
        comment.IsFolded = false;
        InitLayoutElement(comment, GetLayoutElementForData(comment)!);
        var row = GetListItemForData(comment)!;
        row.SetClickCallback(null);
        row.Refresh();
        RefreshFilter();
    }

    public static CommentsList On(Node window)
    {
        window.AddScrollingColumn(11, new((int)Look.SheetMargin, (int)Look.SheetMargin, 4, 24));
        ListClosing.On(window, "critters/koala", "How do you like it?", "A few words are enough.");
        var list = window.Add<CommentsList>();
        var reference = new Node("Reference", window) { On = false };
        list._commentTextReference = reference.Write("", TextStyle.Body);
        return list;
    }
}

/// <summary>One comment with its author and age. A single emoji is shown large.</summary>
public sealed class CommentWidget : InfiniteListItem<Comment>
{
    [WidgetPool("Social/CommentWidget", 8)]
    public sealed class Factory : WidgetFactory<CommentWidget>;

    public const float TextWidth = 520,
        EmojiHeight = 150;

    /// <summary>Lines shown until the player taps "Read more". Otherwise a few very long comments would fill ten screens.</summary>
    public const int FewLines = 4;

    /// <summary>Maximum number of lines. No normal text needs more, but each of the widest characters takes a whole line.</summary>
    public const int MaxLines = 30;
    private const float Width = Look.Width - 2 * Look.SheetMargin,
        TextTop = 46,
        MoreHeight = 34;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly Config _config = null!;

    private readonly Latest _latest;
    private Box _ground = null!;
    private Avatar _creatorWidget = null!;
    private Node _commentInfo = null!,
        _optionsButton = null!;
    private Label _name = null!,
        _age = null!,
        _comment = null!,
        _more = null!;
    private EmojiButton _emoji = null!;
    /// <summary>
    /// Author of the comment shown, read when the face or the options are tapped. While it is null,
    /// those taps do nothing.
    /// </summary>
    private IPlayer? _creator;

    public CommentWidget() => _latest = new(this);

    /// <summary>
    /// Adds the space above the text, the text, room for "Read more" if folded, and 26 below, with
    /// 104 as the minimum. An open text of 30 gives 102 and so becomes 104; a folded one of 120
    /// gives 46 + 120 + 34 + 26 = 226.
    /// </summary>
    public static float HeightOf(float text, bool isFolded) => MathF.Max(104, TextTop + text + (isFolded ? MoreHeight : 0) + 26);

    public override async void Refresh()
    {
        var (comment, token) = (Data!, _latest.Begin());
        var own = comment.senderId == _localUser.velmoraID;
        _ground.Style = own ? Styles.OwnRow : Styles.Row;
        _optionsButton.On = !own;
        (_age.Text, _age.Color) = ("· " + comment.Age(_config.serverTime), own ? Look.Cream : Look.Mist);
        // A message "::7" gives the emoji key "7"; the text label is then left empty and the emoji
        // button takes its place.
        var emoji = comment.Emoji;
        (_emoji.Node.On, _comment.Text) = (emoji != null, emoji == null ? comment.content.message : "");
        if (emoji != null)
            _emoji.attachedEmoji = new ChatEmoji { key = emoji };
        _more.Node.On = comment.IsFolded == true;
        _comment.MaxLines = _more.Node.On ? FewLines : MaxLines;

        _creator = own ? _localUser : _playerManager.Get(comment.senderId);
        ShowCreator();
        if (_creator == null)
            return;
        await _creator.RefreshPlayer(false);
        // The row may have been given another comment during the wait, and Refresh for that one
        // has its own author to show.
        if (!token.Stale)
            ShowCreator();
    }

    private void ShowCreator()
    {
        _name.Text = _creator?.shortenedName ?? "deleted user";
        if (_creator != null)
            _creatorWidget.Show(_creator);
        else
            _creatorWidget.Picture = "avatars/default-player";
    }

    public override void Reset()
    {
        // Turns a Refresh that is still waiting stale, so that it does not write into a row that
        // has been reset.
        _latest.Dispose();
        _emoji.DoneAnimating();
        _creator = null;
        base.Reset();
    }

    private void OnClick_Options()
    {
        if (_creator == null)
            return;
        _displayManager.OpenAbove<ChatBlockerPopup>().Player = _creator;
    }

    [Template("Injected/Widgets/Social/CommentWidget")]
    private static Node Build()
    {
        var row = new Node("Comment");
        row.Box.Size = new(Width, 104);
        var widget = row.Add<CommentWidget>();
        widget._ground = row.AddBox(Styles.Row);
        var face = row.Put("Player", 16, 16, 68, 68);
        widget._creatorWidget = Avatar.On(face, "avatars/default-player");
        face.Add<ClickReaction>().Clicked += () =>
        {
            if (widget._creator is { } creator)
                widget._displayManager.ShowProfile(creator);
        };
        widget._commentInfo = row.Put("Info", 100, 12, 480, 34);
        var line = widget._commentInfo.Add<Row>();
        (line.Align, line.Spacing) = (Corner.Left, 8);
        widget._name = Word(Rgba.White).GiveWay(22);
        widget._age = Word(Look.Mist);
        widget._comment = row.Text("", TextStyle.Body, 100, TextTop, TextWidth, 600).FromTop();
        widget._comment.Ellipsis = true;
        widget._more = row.Text("Read more", TextStyle.Strong.At(22), 100, 0, TextWidth, MoreHeight).Tone(Look.Mist);
        (widget._more.Node.Box.AnchorMin, widget._more.Node.Box.AnchorMax) = (new(0, 0), new(0, 0));
        // Anchored to the row's lower left corner, so it keeps its distance from the bottom at any
        // row height. It reaches from 20 to 54 above the bottom, within the 34 + 26 = 60 that
        // HeightOf leaves under a folded text.
        widget._more.Node.Box.Place = new(100 + TextWidth / 2, 20 + MoreHeight / 2);
        widget._emoji = EmojiButton.On(row.Put("Emoji", 96, 44, 100, 100));
        widget._emoji.NotifyOnClick(button => button.PlayRandomAnimation());
        widget._optionsButton = row.Put("Options", 612, 0, 74, 68);
        widget._optionsButton.Add<TapArea>();
        widget._optionsButton.Sign(MaterialIconKind.DotsHorizontal, Look.Mist, 18, 16, 36);
        widget._optionsButton.Add<ClickReaction>().Clicked += widget.OnClick_Options;
        return row;

        Label Word(Rgba tone)
        {
            var word = new Node("Word", widget._commentInfo).Write("", TextStyle.Strong.At(22)).Tone(tone);
            word.Wrap = false;
            return word;
        }
    }
}
