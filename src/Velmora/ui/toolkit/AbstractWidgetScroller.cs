using System.Numerics;

namespace Velmora;

/// <summary>A scroll view whose widgets are always rebuilt together.</summary>
public abstract class AbstractWidgetScroller : Component
{
    private readonly List<IDisposable> _widgets = [];
    private bool _executingLayout;

    [Inject]
    protected SignalBus _signalBus = null!;

    [Inject]
    protected ILocalUser _localUser = null!;

    public ScrollView _scroller { get; set; } = null!;
    public Label? _titleLBL { get; set; }

    /// <summary>The parent of the widgets.</summary>
    public Node _contentRoot { get; set; } = null!;

    /// <summary>True blocks scrolling during a tutorial.</summary>
    public bool ftueActive
    {
        get;
        set
        {
            field = value;
            _scroller.Enabled = !value;
        }
    }

    protected int widgetCount => _widgets.Count;

    protected void AddScrollerWidget(IDisposable widget) => _widgets.Add(widget);

    /// <summary>Builds the widgets. Returns whether to call <see cref="Reposition"/>.</summary>
    protected abstract bool Invalidate();

    public void Refresh()
    {
        if (_executingLayout)
            return;
        _executingLayout = true;
        try
        {
            foreach (var widget in _widgets)
                widget.Dispose();
            _widgets.Clear();
            if (Invalidate())
                Reposition();
        }
        finally
        {
            _executingLayout = false;
        }
    }

    /// <summary>Scrolls to the left end, or to the lower end.</summary>
    public void Reposition() => _scroller.Position = Vector2.Zero;
}
