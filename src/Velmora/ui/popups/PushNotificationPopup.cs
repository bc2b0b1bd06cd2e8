/*
 * Asks the player to register for notifications, but only now and then. shouldShow decides and
 * counts the occasions, and Init can replace the message for one showing. OnCloseComplete puts the
 * default back and makes shouldShow false for this popup object from then on. The first button
 * registers and closes, the second only closes.
 */
namespace Velmora;

/// <summary>Offers notifications for the player's turns.</summary>
[Screen("Popups")]
public sealed class PushNotificationPopup : ConditionalPopup
{
    private const int EveryNth = 5,
        AboveLevel = 2;

    [Inject]
    private readonly Notifications _notifications = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private RaisedButton _register = null!,
        _later = null!;
    private Label _message = null!;
    private bool shownInSession;

    public PushNotificationPopup() => overlayType = OverlayTypes.block;

    public string DefaultMessage { get; private set; } = "";

    /// <summary>Shows another message; the next time it is the default again.</summary>
    public void Init(string message) => _message.Text = message;

    protected override void OnCreate()
    {
        base.OnCreate();
        // Must run before Init, or a special message would be kept as the default.
        DefaultMessage = _message.Text;
        _register.Clicked += () =>
        {
            _notifications.RegisterForPush();
            Close();
        };
        _later.Clicked += () => Close();
    }

    /// <summary>
    /// Reading this has an effect: once the first test is passed, the count goes up, even when the
    /// level is too low. With a count that starts at 0, occasions 1, 6 and 11 qualify, and the
    /// popup shows there only above level 2.
    /// </summary>
    public override bool shouldShow
    {
        get
        {
            if (!base.shouldShow || _notifications.isRegisteredForPN || shownInSession)
                return false;
            var asked = ++VelmoraPrefs.PvPNotificationAskCount;
            return asked % EveryNth == 1 && _localUser.iq > AboveLevel;
        }
    }

    protected internal override void OnCloseComplete()
    {
        base.OnCloseComplete();
        shownInSession = true;
        _message.Text = DefaultMessage;
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<PushNotificationPopup>(640, out var card);
        card.Put("Light", 175, 20, 300, 300).Add<Lamp>().Strength = 0.2f;
        card.Sprite("helpers/red-panda-pointing-right", 205, 40, 240, 300);
        popup._message = card.Text("Shall we call you\nwhen it's your turn?", TextStyle.Head, 40, 350, 570, 100, Align.Middle).Shrink(26);
        popup._register = card.AddButton("Yes, please", ButtonKind.Primary, 48, 504, 342, 88);
        popup._later = card.AddButton("Later", ButtonKind.Secondary, 406, 504, 196, 88);
        return popup.Node;
    }
}
