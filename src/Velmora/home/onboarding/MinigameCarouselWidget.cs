using System.Numerics;

namespace Velmora;

/// <summary>A row of games that greets new players and advances automatically.</summary>
public sealed class MinigameCarouselWidget : Component
{
    /// <summary>Tag of these games in the catalogue.</summary>
    private const string Mark = "welcome";

    private const int First = 3;
    private const float Hint = 100,
        HintTime = 0.05f;

    [Inject]
    private readonly MinigameCarouselCard.Factory _minigameCardFactory = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly ISocial _social = null!;

    private SnapScroller _scrollSnap = null!;
    private bool _isSetup;

    private IEnumerable<string> _minigameKeys =>
        _miniGameManager.AvailableMiniGames.Where(game => game.genreTags.Contains(Mark)).Select(game => game.key);

    /// <summary>Builds the cards on the first call, and moves the row to its first card.</summary>
    public void Preload(Action? ready = null)
    {
        if (Node.OnInTree)
        {
            if (!_isSetup)
            {
                var keys = _minigameKeys.ToList();
                // Put the game of a friend's link in the middle and stop the row, because the greeting mentions it.
                if (_social.LoginContext?.MinigameKey is { Length: > 0 } linked)
                {
                    keys.Remove(linked);
                    keys.Insert(Math.Min(First, keys.Count), linked);
                    _scrollSnap.AutoAdvance = false;
                }
                foreach (var key in keys)
                    _minigameCardFactory.Create(_scrollSnap.Content).AssignKeyToCard(key);
                _scrollSnap.StartingPanel = First;
                _isSetup = true;
            }
            _scrollSnap.Setup();
            ShowThatItMoves();
        }
        ready?.Invoke();
    }

    private void ShowThatItMoves()
    {
        var speed = _scrollSnap.SnapSpeed;
        _scrollSnap.SnapSpeed = 0;
        var row = _scrollSnap.Content;
        var rest = row.Position.X;
        row.Position += new Vector2(Hint, 0);
        row.MoveXTo(rest, HintTime).Delay(HintTime).Ease(Ease.InOutQuad).OnEnd(() => _scrollSnap.SnapSpeed = speed);
    }

    protected override void OnHide()
    {
        if (_isSetup)
            Tweens.Complete(_scrollSnap.Content);
        _scrollSnap.Release();
    }

    /// <summary>Builds the row in the node's full width, with cards as high as the node.</summary>
    public static MinigameCarouselWidget On(Node node)
    {
        var carousel = node.Add<MinigameCarouselWidget>();
        node.Add<TapArea>();
        var row = carousel._scrollSnap = node.Add<SnapScroller>();
        row.Content = new Node("Row", node);
        var side = node.Box.Size.Y;
        (row.PanelSize, row.Infinite, row.AutoAdvance) = (new(side, side), true, true);
        row.Spacing = row.EndSpacing = MinigameCarouselCard.Spacing * side;
        return carousel;
    }
}

/// <summary>A game in the row: large in the middle, smaller and overlapping at the sides.</summary>
public sealed class MinigameCarouselCard : AbstractInjectableWidget, IScrollSnapTransitionEffect
{
    /// <summary>Distance between cards as a fraction of their width. Negative, because they overlap.</summary>
    public const float Spacing = -0.06f;

    private const float Side = 330,
        Shrink = 0.35f;

    [WidgetPool("Minigame/MinigameCard")]
    public sealed class Factory : WidgetFactory<MinigameCarouselCard>;

    private Node _content = null!;
    private OpacityGroup _shadow = null!;
    private MiniGameWidget _tile = null!;
    private string _minigameKey = "";

    /// <summary>Sets the game. Later calls keep the first key.</summary>
    public void AssignKeyToCard(string key)
    {
        if (_minigameKey.Length == 0)
            _minigameKey = key;
        _tile.MiniGameKey = _minigameKey;
    }

    // A tile forgets its game when it is hidden.
    protected override void OnShow()
    {
        if (_minigameKey.Length > 0)
            _tile.MiniGameKey = _minigameKey;
    }

    public bool IsNearestPanel { get; private set; }

    public void UpdateTransitionEffect(Vector2 displacementFromCenter, SnapScroller view)
    {
        var away = displacementFromCenter.X / (view.Viewport.Box.Size.X / 2);
        var scale = 1 - Shrink * MathF.Min(MathF.Abs(away), 1);
        var width = _content.Box.Size.X;
        _content.Scale = new(scale);
        _content.Box.Place = new((width - scale * width) / 1.25f * (away < 0 ? 1 : -1), 0);
        _shadow.Alpha = MathF.Max(0, 1 - 2 * MathF.Abs(away));
        var isNearest = view.Panels[view.NearestPanel] == Node;
        if (isNearest && !IsNearestPanel)
            Node.Index = int.MaxValue;
        IsNearestPanel = isNearest;
    }

    public override void Reset()
    {
        _minigameKey = "";
        _tile.Reset();
    }

    [Template("Injected/Widgets/Minigame/MinigameCard")]
    private static Node Build()
    {
        var node = new Node("MinigameCard");
        node.Box.Size = new(Side, Side);
        var card = node.Add<MinigameCarouselCard>();
        card._content = new Node("Content", node);
        card._content.Box.Size = new(Side, Side);
        var light = card._content.Put("Shadow", -Side * 0.3f, -Side * 0.3f, Side * 1.6f, Side * 1.6f);
        light.Add<Lamp>().Tone = Look.Gold;
        card._shadow = light.Add<OpacityGroup>();
        card._tile = MiniGameWidget.On<MiniGameWidget>(card._content.Put("Tile", 0, 0, Side, Side), Side, words: false);
        return node;
    }
}
