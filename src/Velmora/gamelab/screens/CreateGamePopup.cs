/*
 * Runs two pages in one popup, templates and themes, and a GroupNavController moves between them.
 * Choosing a template with themes leads to the second page, while one without themes enables the
 * create button on the first. Both ways end in CreateGame, which leaves the work to GameMaking and
 * passes OpenGameLabPanel as the follow-up. Arrange must run after each change of page or banner,
 * because positions and card height depend on both. The games for the banner are loaded once in
 * OnStart, and each showing draws one of them.
 */
using Material.Icons;

namespace Velmora;

/// <summary>
/// Creates a new game in two steps: the player chooses a template, and then a theme if the template has any. Also offers a game of
/// another player to remix.
/// </summary>
[Screen("GameLab")]
public sealed class CreateGamePopup : Popup
{
    private const int RemixableGames = 10,
        MaxRows = 3;
    private const float Height = 1312,
        Lists = 104,
        BannerHeight = 196,
        ButtonHeight = 96;

    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    [Inject]
    private readonly MinigameSurfacingManager _minigameSurfacingManager = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly GameMaking _making = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private readonly VelmoraRandom _random = new();
    private readonly List<string> _remixableGameKeys = [];
    private GroupNavController _navController = null!;
    private Node _templatesSection = null!,
        _themesSection = null!,
        _banner = null!;
    private GameTemplateList _templateList = null!;
    private CustomGameWidget _miniGameWidget = null!;
    private RaisedButton _createButton = null!;
    private GameLabTemplate? _selectedTemplate;

    /// <summary>The second step, where the player chooses a theme.</summary>
    public ThemeChooser Themes { get; private set; } = null!;

    protected override async void OnStart()
    {
        base.OnStart();
        var (games, _) = await _minigameSurfacingManager.GetMinigameSurfacingList(RemixableGamesListPanel.ListOf(null), RemixableGames, 0);
        // The player's own games are dropped after loading, so fewer than ten can remain, or none.
        // A game without details is kept, since its missing creator differs from the player.
        _remixableGameKeys.AddRange(games.Where(game => game.minigameDetails?.creatorId != _localUser.velmoraID).Select(game => game.key));
        // The popup may have been hidden while the list was loading. The keys are kept, and the
        // next OnShow draws the banner from them.
        if (ActiveAndEnabled)
            UpdateRemixGameBanner();
    }

    protected override void OnShow()
    {
        base.OnShow();
        // The popup may have been hidden on the themes page, so that page is left and switched off
        // before the templates appear.
        _navController.ClearCurrentGroup();
        _themesSection.On = false;
        ShowTemplatesGroup();
        UpdateRemixGameBanner();
    }

    protected override void OnHide()
    {
        base.OnHide();
        _templateList.ClearListData();
        // A later showing must not start with the template of the previous one.
        _selectedTemplate = null;
    }

    // ---- templates

    private void ShowTemplatesGroup()
    {
        _templateList.Init(_gameLabManager.GameLabTemplates, OnTemplateSelected);
        // The list has just been filled again, so the button waits for a new choice.
        _createButton.Interactable = false;
        // Navigation comes before Arrange, which reads the current group to decide the height.
        _navController.NavigateToGroup(_templatesSection, GroupNavController.NavDirection.Backward);
        Arrange();
    }

    /// <summary>Shows a random game of another player.</summary>
    private void UpdateRemixGameBanner()
    {
        // Without keys the banner is off and nothing is drawn, so the empty list is never indexed.
        _banner.On = _remixableGameKeys.Count > 0;
        if (_banner.On)
            _miniGameWidget.MiniGameKey = _remixableGameKeys[_random.Next(_remixableGameKeys.Count)];
        Arrange();
    }

    /// <summary>Makes the popup as high as the list of templates needs. The page with the themes always has the full height.</summary>
    private void Arrange()
    {
        var templates = _gameLabManager.GameLabTemplates;
        // Two cards make a row, and the count is rounded up. Five templates give (5 + 1) / 2 = 3
        // rows, so y is 104 + 3 * 266 + 12 = 914. No templates still take one row, and nine take
        // three instead of five.
        var y = Lists + Math.Clamp((templates.Count + 1) / 2, 1, MaxRows) * ChoiceCell.Step + 12;
        _templateList.Node.At(0, Lists, 650, y - Lists);
        if (_banner.On)
        {
            // From here y grows only by what is visible. For y = 914 the banner starts at 918 and
            // y becomes 1114. The button then starts at 1138 and y becomes 1234.
            _banner.At(32, y + 4, 586, BannerHeight);
            y += BannerHeight + 4;
        }
        // Templates with themes need no button here: the next page has one.
        _createButton.Node.On = templates.Exists(template => template.themes.Count == 0);
        if (_createButton.Node.On)
        {
            _createButton.Node.At(32, y + 24, 586, ButtonHeight);
            y += ButtonHeight + 24;
        }
        var card = _chrome.Node.Box;
        card.Size = new(card.Size.X, _navController.GetCurrentGroup() == _themesSection ? Height : y + PopupFrame.Edge);
    }

    private void OnTemplateSelected(GameLabTemplate template)
    {
        _createButton.Interactable = template.themes.Count == 0;
        if (template.themes.Count == 0)
            return;
        // Set before ShowThemesGroup(null), which keeps the template that is stored here.
        _selectedTemplate = template;
        ShowThemesGroup(null);
        // The callback captures this template, so creating the game does not depend on
        // _selectedTemplate at that time.
        Themes.Setup(template.assetId, "Create Game", theme => CreateGame(template, theme));
    }

    /// <param name="template">Null for the template that the player has selected in this popup.</param>
    public void ShowThemesGroup(GameLabTemplate? template)
    {
        _selectedTemplate = template ?? _selectedTemplate;
        _navController.NavigateToGroup(_themesSection, GroupNavController.NavDirection.Forward);
        Arrange();
    }

    // ---- creating the game

    private void CreateGamePressed()
    {
        // Nothing happens while no template is selected. The template is copied to a local before
        // Close, because OnHide clears the list.
        if (_templateList.SelectedData is not [var template, ..])
            return;
        Close();
        CreateGame(template, null);
    }

    private void CreateGame(GameLabTemplate template, GameLabTemplateTheme? theme) =>
        _making.Make(
            async whyNot =>
            {
                // The result can be null, and then no theme is applied and null goes back to Make.
                // whyNot is passed on so that the manager can give a reason.
                var game = await _gameLabManager.CreateGame(template.assetId, whyNot);
                if (theme != null)
                    game?.ApplyTheme(theme);
                return game;
            },
            _making.OpenGameLabPanel
        );

    private void ShowRemixableGames() => _displayManager.PushGeneric<RemixableGamesListPanel>().ShowRemixableList(_selectedTemplate);

    private void ShowBannerGame()
    {
        // A tap does nothing while the banner has no key or its game is locked.
        if (_miniGameWidget.MiniGameKey is { } key && !_miniGameManager.IsLocked(key))
            _displayManager.PushGeneric<GameDetailsPanel>().Setup(key, MiniGameContext.Lab);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<CreateGamePopup>(Height, out var card);
        var window = card.Fill("Pages");
        window.Add<Mask>().Corner = 44;
        popup._navController = window.Add<GroupNavController>();

        var kinds = popup._templatesSection = window.Fill("Templates");
        kinds.Text("What will you make?", TextStyle.Title.At(52), 36, 32, 520, 60).Shrink(36).OneLine();
        // The places of the list, the banner and the create button are only starting values, which
        // Arrange replaces.
        popup._templateList = GameTemplateList.On(kinds.Put("Kinds", 0, Lists, 650, MaxRows * ChoiceCell.Step));
        var banner = popup._banner = kinds.AddRow("Remix", 32, 928, 586, BannerHeight, own: true);
        banner.Text("Or start from", TextStyle.Label.At(22), 200, 34, 320, 30);
        popup._miniGameWidget = CustomGameWidget.On(
            banner.Put("Game", 22, 24, 148, 148),
            148,
            banner.Text("", TextStyle.Head, 200, 66, 320, 48).Shrink(28).OneLine(),
            banner.Text("", TextStyle.Label.At(22), 200, 120, 320, 30).OneLine()
        );
        banner.Sign(MaterialIconKind.ChevronRight, Look.Cream, 526, 76, 44);
        banner.Add<ClickReaction>().Clicked += popup.ShowBannerGame;
        popup._createButton = kinds.AddButton("Create Game", ButtonKind.Primary, 32, 1164, 586, ButtonHeight, MaterialIconKind.Pencil);
        popup._createButton.Clicked += popup.CreateGamePressed;

        var themes = popup._themesSection = window.Fill("Themes");
        themes.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, 28, 30, 64).Clicked += popup.ShowTemplatesGroup;
        themes.Text("Pick a theme", TextStyle.Title.At(52), 112, 32, 450, 60).OneLine();
        // The chooser ends at 104 + 1060 = 1164, just above the remix button at 1176. That button
        // ends at 1264, which leaves 48 of the full height of 1312.
        popup.Themes = ThemeChooser.On(themes.Put("Chooser", 0, Lists, 650, 1060), popup);
        themes.AddButton("Remix a game", ButtonKind.Secondary, 32, 1176, 586, 88, MaterialIconKind.ShuffleVariant).Clicked +=
            popup.ShowRemixableGames;
        themes.On = false;
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
