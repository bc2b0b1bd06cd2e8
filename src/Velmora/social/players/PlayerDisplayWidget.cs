/*
 * Draws a player's avatar and places ornament pictures on anchor nodes around it. On builds the
 * face and four anchors in proportion to the node's width; a caller may add a fifth for the
 * background. UpdateUI empties the anchors, shows the face and calls AddOrnament for each worn key
 * and the background key. AddOrnament picks the anchor from the decoration's location and fills it
 * when the picture is delivered.
 */
namespace Velmora;

/// <summary>A player's face with its decorations.</summary>
public sealed class PlayerDisplayWidget : Component
{
    private const float DropTime = 0.25f;

    [Inject]
    private readonly DecorationsManager _decorationsManager = null!;

    /// <summary>
    /// Nodes that hold ornament pictures. Removal works through this list alone, so a new anchor
    /// must be added here to be emptied.
    /// </summary>
    private readonly List<Node> _anchors = [];
    private Avatar _face = null!;
    private Node _frame = null!,
        _top = null!,
        _left = null!,
        _right = null!;
    private Node? _backgroundAnchor;
    private IPlayer? _player;

    /// <summary>Takes effect with the next <see cref="UpdateUI"/>.</summary>
    public bool allowDecorations { get; set; } = true;

    /// <summary>Also show level and online status on the face.</summary>
    public bool Introduces { get; set; }

    public IPlayer? RepresentedPlayer
    {
        get => _player;
        set
        {
            // Setting the same player again does nothing. Call UpdateUI when that player's
            // wardrobe has changed.
            if (_player == value)
                return;
            _player = value;
            UpdateUI();
        }
    }

    /// <summary>Whether decorations need space above the face.</summary>
    public static bool IsDressed(IPlayer player) => player.wardrobe?.ornaments is { Count: > 0 };

    /// <summary>How far the face and its decorations extend from the centre, relative to the face's size.</summary>
    public (float Left, float Right, float Up) Reach
    {
        get
        {
            // The distances are measured from the centre, so a bare face reaches 0.5. With a frame
            // and a left ornament the result is Left 0.94, Right 0.74, Up 0.74.
            var worn = (_player?.wardrobe?.ornaments ?? []).Select(key => _decorationsManager.GetDecoration(key)?.mainLocation).ToHashSet();
            var around = worn.Contains(DecorationLocation.frame) ? 0.74f : 0.5f;
            return (
                worn.Contains(DecorationLocation.left) ? 0.94f : around,
                worn.Contains(DecorationLocation.right) ? 0.94f : around,
                worn.Contains(DecorationLocation.top) ? 1.13f : around
            );
        }
    }

    protected override void OnShow() => UpdateUI();

    public void UpdateUI()
    {
        // Runs before the checks below, so old ornaments also go when the player is null or
        // decorations are off.
        RemoveAllOrnaments();
        if (_player is not { } player)
            return;
        if (Introduces)
            _face.Introduce(player);
        else
            _face.Show(player);
        if (!allowDecorations || player.wardrobe is not { } wardrobe)
            return;
        foreach (var key in wardrobe.ornaments ?? [])
            AddOrnament(key, false);
        AddOrnament(wardrobe.bg, false);
    }

    /// <summary>Sets the node for the player's background. Without one the background is left out.</summary>
    public void SetBackgroundAnchor(Node anchor)
    {
        // The list must not keep the replaced anchor, or later removals would go on emptying a
        // node that the widget no longer uses.
        if (_backgroundAnchor != null)
            _anchors.Remove(_backgroundAnchor);
        _backgroundAnchor = anchor;
        _anchors.Add(anchor);
    }

    /// <param name="mirrorSide">Mirror it, for players who look in the other direction.</param>
    /// <param name="drop">Let it fall into place.</param>
    public void AddOrnament(string? key, bool mirrorSide, bool drop = false)
    {
        // A key without a known decoration is skipped.
        if (_decorationsManager.GetDecoration(key) is not { } decoration)
            return;
        // Mirroring swaps the sides and flips the picture: a left ornament goes to _right with a
        // horizontal scale of -1. Top, frame and background are not mirrored. A background without
        // its anchor gives null and is left out.
        var (anchor, turned) = decoration.mainLocation switch
        {
            DecorationLocation.top => (_top, false),
            DecorationLocation.frame => (_frame, false),
            DecorationLocation.left => (mirrorSide ? _right : _left, mirrorSide),
            DecorationLocation.right => (mirrorSide ? _left : _right, mirrorSide),
            DecorationLocation.background => (_backgroundAnchor, false),
            _ => (null, false),
        };
        if (anchor == null)
            return;
        decoration.Create(picture =>
        {
            if (picture == null)
                return;
            // Emptied only once the new picture is there, so a failed one leaves the old ornament
            // in place. An anchor thus holds one ornament, the last to arrive.
            Empty(anchor);
            var node = picture.transform;
            node.SetParent(anchor, Keep.Local);
            node.Box.Stretch();
            node.Scale = new(turned ? -1 : 1, 1);
            if (!drop)
                return;
            // A background fades in, as it has no place to fall to. Other ornaments shrink from
            // 1.5 times their final scale, which keeps the sign of a mirrored one: -1.5 to -1.
            if (anchor == _backgroundAnchor)
                node.Add<OpacityGroup>().FadeTo(1, DropTime).From(0);
            else
                node.ScaleTo(node.Scale, DropTime).From(node.Scale * 1.5f).Ease(Ease.OutBack);
        });
    }

    public void RemoveOrnament(string key)
    {
        foreach (var anchor in _anchors)
        {
            if (anchor.FindChild<DecorationPicture>(true)?.key == key)
                Empty(anchor);
        }
    }

    public void RemoveAllOrnaments() => _anchors.ForEach(Empty);

    private static void Empty(Node anchor)
    {
        // Loops over a copy, because destroying a child can change the collection being read.
        foreach (var child in anchor.Children.ToArray())
            child.Destroy();
    }

    /// <summary>Builds the widget. The node has the size of the face; decorations extend beyond it.</summary>
    public static PlayerDisplayWidget On(Node node)
    {
        // The anchors are computed from this width once, so the node needs its size before On is
        // called.
        var side = node.Box.Size.X;
        var widget = node.Add<PlayerDisplayWidget>();
        widget._face = Avatar.On(node, "");
        widget._frame = Anchor("Frame", -0.235f, -0.235f, 1.47f);
        widget._top = Anchor("Top", 0.14f, -0.63f, 0.72f);
        widget._right = Anchor("Right", 0.82f, 0.26f, 0.62f);
        widget._left = Anchor("Left", -0.44f, 0.26f, 0.62f);
        return widget;

        // Position and size are fractions of the face's side. The frame, for example, is centred:
        // -0.235 + 1.47 / 2 = 0.5.
        Node Anchor(string name, float x, float y, float size)
        {
            var anchor = node.Put(name, x * side, y * side, size * side, size * side);
            widget._anchors.Add(anchor);
            return anchor;
        }
    }
}
