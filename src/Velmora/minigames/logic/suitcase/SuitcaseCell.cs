/*
 * Shows one place in a suitcase as a cream box with a fruit layer and a dashed outline for cells
 * that can be chosen. The same cell serves both baskets: it acts as an answer only once a click
 * listener is registered. Clear brings it back to an empty, interactive state before each
 * question, and SetIcon, ToggleIcon and IsInteractive then shape it.
 */
namespace Velmora;

/// <summary>A cell of a suitcase, with or without a fruit.</summary>
public sealed class SuitcaseCell : Component
{
    private const float FruitScale = 1.05f;

    private Node _border = null!,
        _open = null!;
    private ClickReaction _button = null!;
    /// <summary>
    /// Set once by RegisterClickListener. Without it the outline stays hidden, even while the
    /// button is interactive.
    /// </summary>
    private bool _asked;

    public static SuitcaseCell New(Node parent, string name, float side)
    {
        var node = new Node(name, parent);
        node.Box.Size = new(side);
        var cell = node.Add<SuitcaseCell>();
        node.AddBox(new BoxStyle { Fill = Look.Cream, Corner = side * 0.2f });
        cell._open = node.Fill("Open", side * 0.09f);
        cell
            ._open.AddBox(
                new BoxStyle
                {
                    Fill = Rgba.Clear,
                    Corner = side * 0.14f,
                    Border = side * 0.035f,
                    BorderColor = Look.Violet.WithAlpha(0.6f),
                    Dashed = true,
                }
            )
            .Hits = false;
        cell._border = node.Fill("Fruit");
        cell._button = node.Add<ClickReaction>();
        cell._button.Scaled = node;
        cell.Clear();
        return cell;
    }

    /// <summary>True if the cell can be tapped as an answer.</summary>
    public bool IsInteractive
    {
        get => _button.Interactable;
        set
        {
            _button.Interactable = value;
            // The outline is refreshed only here, so a newly registered listener shows up at the
            // next assignment, for instance through Clear.
            _open.On = value && _asked;
        }
    }

    public void RegisterClickListener(Action callback)
    {
        _asked = true;
        _button.Clicked += callback;
    }

    public void Clear()
    {
        // Tweens must stop before the scale is reset, or a running one would overwrite it.
        Tweens.KillAll(Node);
        Tweens.KillAll(_border);
        Node.Scale = System.Numerics.Vector2.One;
        GameItems.Clear(_border);
        ToggleIcon(true);
        IsInteractive = true;
    }

    public void SetIcon(GameItems items, int fruit) => _ = items.Show(_border, fruit, card: false);

    public void ToggleIcon(bool show) => _border.On = show;

    /// <summary>
    /// Grows from zero scale, so a hidden icon can be popped as well without being revealed.
    /// </summary>
    public void Pop(float delay, float seconds) => _border.ScaleTo(FruitScale, seconds).From(default).Ease(Ease.OutBack).Delay(delay);

    /// <summary>Shows the fruit in its right cell.</summary>
    public void HighlightIcon(float seconds)
    {
        ToggleIcon(true);
        _open.On = false;
        // Ends an unfinished Pop, which would otherwise drive the same scale.
        Tweens.Kill(_border);
        _border.ScaleTo(FruitScale, seconds).From(default).Ease(Ease.OutElastic);
    }
}
