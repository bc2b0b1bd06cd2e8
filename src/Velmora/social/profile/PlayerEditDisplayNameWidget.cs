/*
 * Shows a player's shortened name and lets the local player replace it in place. On builds the
 * nodes and wires the events, so it must run before ApplyContext fills them. A tap on the pencil
 * opens the input box, and Editing decides whether the box or the name is visible. A submitted
 * name goes through SaveName to the connection manager, which gets ShowName as a callback to put
 * the new name on the label.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A player's name. The local player can edit it in place.</summary>
public sealed class PlayerEditDisplayNameWidget : Component, IPlayerContextual
{
    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    private Node _line = null!;
    private Label _name = null!;
    private Node _editButton = null!;
    private InputBox _inputField = null!;
    private IPlayer? _player;

    /// <summary>
    /// The name with its pencil and the input box are never on together: true shows the box, false
    /// the name.
    /// </summary>
    private bool Editing
    {
        set => (_line.On, _inputField.Node.On) = (!value, value);
    }

    /// <summary>
    /// A different player takes over even while the box is open. The typed text is then dropped,
    /// because only a submit saves.
    /// </summary>
    public void ApplyContext(IPlayer player)
    {
        // New profile data must not replace what is being typed.
        if (_player == player && _inputField.Node.On)
            return;
        _player = player;
        Editing = false;
        _name.Text = player.shortenedName;
        _editButton.On = player.isLocalPlayer;
    }

    private void OnClick_Edit()
    {
        Editing = true;
        // The box starts with the full name, while the label shows the shortened one.
        _inputField.Text = _localUser.name ?? "";
        Frames.Next(() =>
        {
            App.Host.Keyboard.SetFocus(_inputField.Field);
            _inputField.Field.SelectAll();
        });
    }

    private void SaveName(string name)
    {
        // Trimmed before the checks, so "  Ann " is sent as "Ann" and a name of only spaces brings
        // the alert. An unchanged name sends nothing.
        name = name.Trim();
        if (name.Length == 0)
        {
            _signalBus.Fire(new AlertSignal("Please Enter Username").SetTimer(2));
        }
        else if (name != _localUser.name)
        {
            _connectionManager.UpdateDetails(
                name,
                null,
                null,
                null,
                null,
                ShowName,
                why => _signalBus.TellWhyNot(why, Error.NoReply.readableDescription)
            );
        }
        // Editing ends in all cases without waiting for the reply, so the label shows the name
        // that _localUser has at this moment.
        OnEndEdit();
    }

    private void OnEndEdit()
    {
        Editing = false;
        ShowName();
    }

    /// <summary>
    /// May run as a late callback, when the widget already shows someone else. The check keeps the
    /// local name off that player's label.
    /// </summary>
    private void ShowName()
    {
        if (_player is { isLocalPlayer: true })
            _name.Text = _localUser.shortenedName;
    }

    /// <summary>
    /// A box left open would make ApplyContext skip the same player's data at the next show.
    /// </summary>
    protected override void OnHide() => Editing = false;

    /// <summary>Builds the widget. Returns the row, for anything else beside the name.</summary>
    public static Node On(Node node)
    {
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        var widget = node.Add<PlayerEditDisplayNameWidget>();
        var line = widget._line = node.Fill("Line");
        var row = line.Add<Row>();
        (row.Align, row.Spacing) = (Corner.Left, 14);
        widget._name = new Node("Name", line).Write("", TextStyle.Title.At(52)).GiveWay(32);
        widget._editButton = new Node("Edit", line);
        widget._editButton.Box.Size = new(48, 48);
        widget._editButton.Add<TapArea>();
        widget._editButton.Sign(MaterialIconKind.Pencil, Look.Mist, 10, 10, 28);
        widget._editButton.Add<ClickReaction>().Clicked += widget.OnClick_Edit;
        widget._inputField = node.AddInput("Your name", 0, (height - 72) / 2, width);
        widget._inputField.Field.Limit = Limits.PlayerName.Typed;
        widget._inputField.Field.Submitted += widget.SaveName;
        widget._inputField.Field.Focused += focused =>
        {
            if (!focused)
                widget.OnEndEdit();
        };
        widget._inputField.Node.On = false;
        return line;
    }
}
