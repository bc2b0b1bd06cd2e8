/*
 * Shows an emoji as a picture that can be tapped and shaken. On adds the parts to an existing
 * node, as the emoji bubble does, while Build makes a pooled button for the picker through the
 * same method. Setting attachedEmoji chooses the sprite, and NotifyOnClick connects a tap to its
 * user, who decides whether it shakes the picture or does something else.
 */
using R3;

namespace Velmora;

public sealed class EmojiButton : AbstractInjectableWidget
{
    [WidgetPool("EmojiButton", 6)]
    public sealed class Factory : WidgetFactory<EmojiButton>;

    private const float ShakeTime = 1;

    private ClickReaction _uiEventListener = null!;
    private Tween? _tweener;

    /// <summary>The picture that shakes when tapped.</summary>
    public SpritePicture EmojiImage { get; private set; } = null!;

    public ChatEmoji? attachedEmoji
    {
        get;
        set
        {
            // Null clears the emoji but leaves the last sprite in place, so assign a new emoji
            // before showing the button again.
            field = value;
            if (value != null)
                EmojiImage.Key = EmojiManager.SpriteOf(value.key);
        }
    }

    /// <summary>The callback is removed when the button returns to its pool.</summary>
    public void NotifyOnClick(Action<EmojiButton> callback)
    {
        // A named local function makes the delegates for adding and removing equal, so the removal
        // finds the handler. Two separate lambdas would not match.
        void Tapped() => callback(this);
        _uiEventListener.Clicked += Tapped;
        UntilRebound.Add(Disposable.Create(() => _uiEventListener.Clicked -= Tapped));
    }

    public void PlayRandomAnimation()
    {
        // Ignore taps during a shake, so that a second one doesn't start from a displaced picture.
        if (_tweener is { Running: true })
            return;
        var picture = EmojiImage.Node;
        _tweener = Random.Shared.Next(3) switch
        {
            0 => picture.PunchScale(0.1f, ShakeTime, 7),
            1 => picture.PunchAngle(40, ShakeTime, 5),
            _ => picture.Shake(ShakeTime, 10, 45),
        };
    }

    public void DoneAnimating() => _tweener?.Kill();

    public override void Reset()
    {
        attachedEmoji = null;
        DoneAnimating();
    }

    /// <summary>Builds the button. The whole node takes taps.</summary>
    /// <param name="share">Share of the node that the picture fills.</param>
    public static EmojiButton On(Node node, float share = 1)
    {
        var button = node.Add<EmojiButton>();
        var size = node.Box.Size;
        // The picture is a centred square based on the shorter side. The pooled button is 100 by
        // 102 with share 0.84, so the side is 84 and the offsets are 8 and 9.
        var side = MathF.Min(size.X, size.Y) * share;
        node.Add<TapArea>();
        button.EmojiImage = node.Sprite("", (size.X - side) / 2, (size.Y - side) / 2, side, side);
        button._uiEventListener = node.Add<ClickReaction>();
        (button._uiEventListener.Scaled, button._uiEventListener.PressScale) = (button.EmojiImage.Node, 1.3f);
        button._uiEventListener.ClickSound = "emoji";
        return button;
    }

    [Template("Injected/Widgets/EmojiButton")]
    private static Node Build()
    {
        var node = new Node("Emoji");
        node.Box.Size = new(100, 102);
        On(node, 0.84f);
        return node;
    }
}
