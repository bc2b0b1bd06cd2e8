/*
 * Shows whether one player is followed and switches that state through ISocial. On builds the
 * button, hands it to the component and wires its click to Turn; setting Player then decides
 * visibility and draws the state through Refresh. While shown, the component also redraws on
 * OnFavoritesUpdated, so changes made elsewhere reach it.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Follows or unfollows a player. While following, it is green with a full star.</summary>
public sealed class FollowButton : Component
{
    [Inject]
    private readonly ISocial _social = null!;

    private RaisedButton _slab = null!;
    private IPlayer? _player;

    /// <summary>The button is hidden for the local player.</summary>
    public IPlayer? Player
    {
        set
        {
            _player = value;
            // Null fails this pattern too, so the button is also hidden when there is no player.
            Node.On = value is { isLocalPlayer: false };
            Refresh();
        }
    }

    protected override void OnShow()
    {
        // OnHide removes this handler again. The redraw that follows catches changes made while
        // the button was hidden.
        _social.OnFavoritesUpdated += Refresh;
        Refresh();
    }

    protected override void OnHide() => _social.OnFavoritesUpdated -= Refresh;

    private void Refresh()
    {
        // Without a player this returns before touching _slab, which On assigns only after adding
        // the component.
        if (_player == null)
            return;
        var followed = _player.isFavorite;
        _slab.Kind = followed ? ButtonKind.Positive : ButtonKind.Secondary;
        _slab.Text = followed ? "Following" : "Follow";
        _slab.Sign!.Kind = followed ? MaterialIconKind.Star : MaterialIconKind.StarOutline;
    }

    private void Turn()
    {
        if (_player is not { } player)
            return;
        if (player.isFavorite)
            _social.RemoveFavoritePlayerId(player.velmoraID);
        else
            _social.AddFavoritePlayerId(player.velmoraID);
        Refresh();
        _slab.Sign!.Node.PunchAngle(72, 0.3f, 2);
    }

    public static FollowButton On(Node parent, float x, float y, float width, float textSize = 28)
    {
        var slab = parent.AddButton("Follow", ButtonKind.Secondary, x, y, width, 72, MaterialIconKind.StarOutline);
        slab.Label!.Size = textSize;
        slab.Click.ClickSound = "toggle";
        var button = slab.Node.Add<FollowButton>();
        button._slab = slab;
        slab.Clicked += button.Turn;
        return button;
    }
}
