using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>The powers that the player has collected, with the latest one on top. A tap loads one.</summary>
public sealed class BubbleShooterPowersDisplay : Component
{
    private const float Width = 124,
        Pitch = 118,
        Margin = 10,
        AddDelay = 1,
        Grow = 0.2f;

    /// <summary>Kinds of powers that can be shot.</summary>
    private static readonly string[] Kinds =
    [
        BubbleObjectBomb.Key,
        BubbleObjectRainbow.Key,
        BubbleObjectFireBall.Key,
        BubbleObjectColorEliminator.Key,
    ];

    private sealed class Section
    {
        public required Node Node;
        public required Label Badge;
        public int Count;
    }

    private readonly Dictionary<BubbleObjectType, Section> _sections = [];
    private readonly List<Section> _shown = [];
    private Node _background = null!;
    private bool _isOver;

    internal Action<BubbleObjectType, string>? Picked { get; set; }

    public int PowersToUse => _sections.Values.Sum(section => section.Count);

    /// <summary>Node that loads such a power when it is tapped. Tests and the gallery use it.</summary>
    internal Node SectionOf(BubbleObjectType type) => _sections[type].Node;

    /// <summary>Adds a collected power or removes a loaded one. Other kinds are ignored.</summary>
    public void UpdateVisualPowerQueue(BubbleObjectType type, bool addToQueue)
    {
        if (!_sections.TryGetValue(type, out var section))
            return;
        // Count it at once, because the level may end before the power arrives.
        section.Count += addToQueue ? 1 : -1;
        if (addToQueue)
            CallLater(() => Show(section, true), AddDelay);
        else
            Show(section, false);
    }

    private void Show(Section section, bool added)
    {
        // Ignore a power that arrives after the end of the level.
        if (_isOver)
            return;
        if (added || section.Count == 0)
            _shown.Remove(section);
        if (added && section.Count > 0)
            _shown.Insert(0, section);
        section.Badge.Count(section.Count);
        section.Node.On = section.Count > 0;
        if (section.Node.On)
        {
            Tweens.Complete(section.Node);
            section.Node.PunchScale(0.1f, 0.3f);
        }
        for (var i = 0; i < _shown.Count; i++)
            _shown[i].Node.MoveYTo(HeightOf(_shown.Count - 1 - i), Grow);
        _background.On = _shown.Count > 0;
        _background.GrowTo(new(Width, _shown.Count * Pitch + Margin), Grow);
    }

    /// <summary>Reminds the player of unused powers.</summary>
    public void Beckon()
    {
        foreach (var section in _shown)
        {
            Tweens.Complete(section.Node);
            section.Node.PunchScale(0.25f, 0.6f, 2, 0.5f);
        }
    }

    /// <summary>Sends the remaining powers to the shooter after a win.</summary>
    public void EndOfLevelRemovePowers(Vector2 shooterPos)
    {
        _isOver = true;
        _background.On = false;
        foreach (var (i, section) in _shown.Index())
        {
            var node = section.Node;
            node.MoveWorldTo(shooterPos, 0.5f).Delay((i + 1) * 0.1f).OnEnd(() => node.On = false);
        }
        _shown.Clear();
    }

    /// <summary>Height of a section, counted from the lowest one.</summary>
    private static float HeightOf(int place) => Margin / 2 + (place + 0.5f) * Pitch;

    internal static BubbleShooterPowersDisplay Build(Node board)
    {
        var node = new Node("Powers", board);
        node.Box.Pin(0, 0);
        (node.Box.Size, node.Box.Place) = (new(Width, Pitch), new(20, 40));
        var display = node.Add<BubbleShooterPowersDisplay>();
        var ground = display._background = new Node("Ground", node) { On = false };
        ground.Box.Pin(0, 0);
        ground.Box.Size = new(Width, 0);
        ground.AddBox(Styles.Capsule with { Corner = 34 }).Hits = false;
        foreach (var key in Kinds)
        {
            var power = new Node(key, node) { On = false };
            (power.Box.Size, power.Position) = (new(100), new(Width / 2, HeightOf(0)));
            power.Add<TapArea>();
            BubbleArt.On(power.Fill("Bubble")).Color = MG_BubbleShooter.PowerWhiteColor;
            power.Fill("Sign").Picture(BubbleArt.SignOf(key));
            var type = BubbleArt.TypeOf(key);
            var section = display._sections[type] = new Section { Node = power, Badge = power.AddBadge("0", 70, 70) };
            power.Add<ClickReaction>().Clicked += () =>
            {
                if (section.Count > 0)
                    display.Picked?.Invoke(type, key);
            };
        }
        return display;
    }
}
