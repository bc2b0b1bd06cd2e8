/*
 * Lists the divisions from the highest id down and marks where the player stands. OnShow draws the
 * cells and then centres the player's own; later data updates go through Redraw alone, so they
 * leave the scroll position as it is. Redraw calls Fill to rebuild the cells when their number
 * differs from the number of divisions, and otherwise only updates the existing ones. The
 * forceLeaguesPanelOnBack flag changes the header: it hides the home button and redirects back.
 */
using Material.Icons;

namespace Velmora;

/// <summary>All divisions, highest first. The page opens at the player's own division.</summary>
[Screen("Leagues")]
public sealed class LeaguesDivisionListPanel : AppPanel
{
    private const float Top = 112;

    [Inject]
    private readonly ILeagues _leagues = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly LeagueDivisionCell.DivisionCellFactory _divisionCellFactory = null!;

    private readonly List<LeagueDivisionCell> _activeCells = [];
    private ScrollView _scrollView = null!;
    private RaisedButton _homeButton = null!;
    private bool _forceBack;

    /// <summary>On the first visit the back button leads to the player's own league.</summary>
    public bool forceLeaguesPanelOnBack
    {
        get => _forceBack;
        set
        {
            _forceBack = value;
            // The caller sets the flag after pushing the panel, which may already be visible with
            // its home button drawn.
            if (ActiveAndEnabled)
                Redraw();
        }
    }

    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnShow()
    {
        _signalBus.Subscribe<LocalLeaguesDataUpdated>(Redraw).In(UntilHidden);
        Redraw();
        Centre();
    }

    private void Redraw()
    {
        _homeButton.Node.On = !_forceBack;
        var divisions = _leagues.DivisionInfoList.OrderByDescending(division => division.id).ToList();
        if (_activeCells.Count != divisions.Count)
            Fill(divisions);
        if (_leagues.LocalLeagueData is not { } own)
            return;
        foreach (var cell in _activeCells)
        {
            cell.RefreshMinigameWidget();
            // The player's picture goes on the own division only. The second argument is true for
            // divisions below it: in division 3 that means ids 0 to 2.
            cell.ShowPlayer(cell.Division!.id == own.division ? _localUser : null, cell.Division.id < own.division);
        }
    }

    private void Fill(List<Leagues.LeagueDivision> divisions)
    {
        foreach (var cell in _activeCells)
            cell.Dispose();
        _activeCells.Clear();
        // The content is as high as all steps plus 60, of which 20 lies above the first cell.
        // Centre repeats these numbers, so change them together.
        _scrollView.Content.Box.InsetMin = new(0, -(divisions.Count * LeagueDivisionCell.Step + 60));
        for (var i = 0; i < divisions.Count; i++)
        {
            var cell = _divisionCellFactory.Create(_scrollView.Content);
            cell.Node.At(Look.Margin, 20 + i * LeagueDivisionCell.Step, Look.Content, LeagueDivisionCell.Height);
            cell.PopulateCell(divisions[i], showSpacer: i > 0);
            cell.NotifyOnClick(OnCell);
            _activeCells.Add(cell);
        }
    }

    private void Centre()
    {
        // Without league data the id is compared with null, no cell matches, and the list stays
        // where it is.
        if (_activeCells.FindIndex(cell => cell.Division!.id == _leagues.LocalLeagueData?.division) is not (>= 0 and var own))
            return;
        // The middle of the own cell minus half the visible height, which is the screen without
        // the page head.
        var middle = 20 + own * LeagueDivisionCell.Step + LeagueDivisionCell.Height / 2 - (Look.Height - Top) / 2;
        _scrollView.StopGlide();
        // The upper limit is the content height minus the visible height. Math.Max keeps it from
        // falling below 0 for a short list, where Math.Clamp would throw.
        _scrollView.Offset = new(
            0,
            Math.Clamp(middle, 0, Math.Max(0, _activeCells.Count * LeagueDivisionCell.Step + 60 - Look.Height + Top))
        );
    }

    private void OnCell(LeagueDivisionCell cell)
    {
        // Without league data no cell counts as the player's own, so a tap opens the info popup.
        if (cell.Division!.id == _leagues.LocalLeagueData?.division)
            _displayManager.SetRootPanelGeneric<LeaguesMainPanel>();
        else
            _displayManager.OpenPopup<LeagueDivisionInfoPopup>().Init(cell.Division);
    }

    private void GoBack()
    {
        if (_forceBack)
            _displayManager.SwapGeneric<LeaguesMainPanel>();
        else
            _displayManager.Pop();
        // Cleared after use, so that the next back tap on this panel pops normally unless the flag
        // is set again.
        _forceBack = false;
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("LeaguesDivisionListPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<LeaguesDivisionListPanel>();
        panel._scrollView = page.Put("Divisions", 0, Top, Look.Width, Look.Height - Top).AddScrollView();
        page.AddPageHead("Leagues").Clicked += panel.GoBack;
        panel._homeButton = page.AddIconButton(MaterialIconKind.Home, ButtonKind.Secondary, 653, 24);
        panel._homeButton.Clicked += () => panel._displayManager.GoHome();
        LandingPageWidget.On(
            page,
            "Leagues",
            "icons/crown",
            "Welcome to the leagues",
            "Every game you play brings points. Whoever has most at the end of the week rises."
        );
        return page;
    }
}
