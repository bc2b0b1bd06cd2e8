using System.Text.RegularExpressions;
using Engine;

namespace Velmora;

/// <summary>The kind of a message, which selects the animal's face.</summary>
public enum Mood
{
    Calm,
    Glad,
    Sorry,
}

/// <summary>
/// Base of popups with a message: an owl, the first line as a title, the other text, and buttons. The player can close them without an
/// answer only if the sender allows it.
/// </summary>
public abstract partial class BaseAlertPopup : Popup
{
    private const float Edge = 48,
        Top = 44,
        Wide = 554,
        FaceSide = 160,
        FewestWords = 60,
        MaxWords = 760;

    private Node _face = null!;
    private Critter _critter = null!;
    private Label _headLabel = null!;
    private RaisedButton[] _buttons = [];
    protected bool _dismissable;

    public Label? _messageLabel { get; set; }

    /// <summary>The whole message.</summary>
    public string Text { get; private set; } = "";

    /// <summary>Selects the animal's face.</summary>
    public Mood Mood
    {
        set => _critter.Face = value == Mood.Calm ? "critters/owl" : "critters/owl-" + (value == Mood.Glad ? "joy" : "sorry");
    }

    /// <summary>False hides the animal, for short messages such as "Loading".</summary>
    protected bool ShowsFace
    {
        set => _face.On = value;
    }

    public void Setup(string text)
    {
        Text = text;
        Say(text);
    }

    /// <summary>Adds a line to the message.</summary>
    public void Add(string note) => Say(Text + "\n" + note);

    private void Say(string text)
    {
        if (_messageLabel == null)
            return;
        var end = text.IndexOf('\n');
        var (head, rest) = end < 0 ? ("", text) : (text[..end].TrimEnd(), text[end..].Trim());
        if (!MayStandAlone(head, rest))
            (head, rest) = ("", text);
        Say(head, rest);
    }

    /// <param name="head">The title; empty for a message without one.</param>
    protected void Say(string head, string words)
    {
        (_headLabel.Text, _headLabel.Node.On) = (head, head.Length > 0);
        _messageLabel!.Text = words;
        _messageLabel.Color = head.Length > 0 ? Look.Mist : Look.Cream;
        Fit();
    }

    // A title must fit on one line, have more text below it, and contain all closing tags of its markup.
    private bool MayStandAlone(string head, string rest)
    {
        if (head.Length == 0 || rest.Length == 0)
            return false;
        if (_messageLabel!.Rich && OpeningTag().Count(head) != ClosingTag().Count(head))
            return false;
        (_headLabel.Rich, _headLabel.Text) = (_messageLabel.Rich, head);
        return _headLabel.Measure().X <= Wide;
    }

    [GeneratedRegex("<[^/>]+>")]
    private static partial Regex OpeningTag();

    [GeneratedRegex("</[^>]+>")]
    private static partial Regex ClosingTag();

    /// <summary>Sets the height of the card to that of its text and buttons.</summary>
    protected void Fit(params RaisedButton[] buttons)
    {
        if (buttons.Length > 0)
            _buttons = buttons;
        var y = Top;
        if (_face.On)
        {
            _face.At((Edge * 2 + Wide - FaceSide) / 2, y, FaceSide, FaceSide);
            y += FaceSide + 20;
        }
        if (_headLabel.Node.On)
        {
            _headLabel.Node.At(Edge, y, Wide, 52);
            y += 60;
        }
        var words = Math.Clamp(_messageLabel!.Measure(Wide).Y + 16, FewestWords, MaxWords);
        _messageLabel.Node.At(Edge, y, Wide, words);
        y += words;
        foreach (var button in _buttons.Where(button => button.Node.On))
        {
            var height = button.Node.Box.Size.Y;
            button.Node.At(Edge, y + 24, Wide, height);
            y += height + 24;
        }
        var card = _chrome.Node.Box;
        card.Size = new(card.Size.X, y + PopupFrame.Edge);
    }

    public void SetDismissable()
    {
        _dismissable = true;
        if (_dismissButton != null)
            _dismissButton.Node.On = true;
    }

    protected override void OnShow()
    {
        base.OnShow();
        if (_dismissButton != null)
            _dismissButton.Node.On = _dismissable;
    }

    protected override void ResetVisuals()
    {
        base.ResetVisuals();
        _dismissable = false;
    }

    /// <summary>Builds the common parts: the dimmed screen and the card.</summary>
    protected static T Frame<T>(out Node card)
        where T : BaseAlertPopup, new()
    {
        var popup = PopupFrame.Build<T>(240, out card);
        popup._openType = OpenType.Push;
        popup._destroyAtClosure = true;
        popup.AddClose();
        popup._face = card.Put("Owl", 0, 0, FaceSide, FaceSide);
        popup._face.Put("Light", FaceSide * -0.25f, FaceSide * -0.25f, FaceSide * 1.5f, FaceSide * 1.5f).Add<Lamp>();
        popup._critter = Critter.On(popup._face, "critters/owl", 0, 0, FaceSide);
        popup._headLabel = card.Text("", TextStyle.Head, Edge, Top, Wide, 52, Align.Middle).Shrink(28);
        popup._messageLabel = card.Text("", TextStyle.Body.At(28), Edge, Top, Wide, 120, Align.Middle).Shrink(20);
        return popup;
    }
}
