using Engine;

namespace Velmora;

/// <summary>Base of the popups that tell or ask something. They can be dismissed only when their sender says so.</summary>
public abstract class BaseAlertPopup : Popup
{
    private const float Edge = 48,
        Top = 60,
        Wide = 554,
        FewestWords = 100,
        MostWords = 760;

    public Label? _messageLabel { get; set; }
    protected bool _dismissable;

    public void Setup(string text)
    {
        if (_messageLabel == null)
            return;
        _messageLabel.Text = text;
        Fit(Top);
    }

    /// <summary>Makes the card as high as its words and the buttons under them.</summary>
    protected void Fit(float top, params Slab[] buttons)
    {
        var words = Math.Clamp(_messageLabel!.Measure(Wide).Y + 16, FewestWords, MostWords);
        _messageLabel.Node.At(Edge, top, Wide, words);
        var y = top + words;
        foreach (var button in buttons.Where(button => button.Node.On))
        {
            var height = button.Node.Box.Size.Y;
            button.Node.At(Edge, y + 24, Wide, height);
            y += height + 24;
        }
        var card = _chrome.Node.Box;
        card.Size = new(card.Size.X, y + Top);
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

    /// <summary>The common frame: a dimmed screen and a card that fits its words.</summary>
    protected static T Frame<T>(out Node card)
        where T : BaseAlertPopup, new()
    {
        var popup = PopupFrame.Build<T>(240, out card);
        popup._openType = OpenType.Push;
        popup._destroyAtClosure = true;
        popup.AddClose();
        popup._messageLabel = card.Text("", TextStyle.Body.At(28), Edge, Top, Wide, 120, Align.Middle).Shrink(20);
        return popup;
    }
}
