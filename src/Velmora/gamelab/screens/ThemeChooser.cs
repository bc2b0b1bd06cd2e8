/*
 * Lets the player look through the themes of a template, try them and choose one. Setup fills the
 * list and selects the first theme, and a selection updates the title and the description. The
 * main button closes the popup and passes the theme to the callback; a preview leaves for a round
 * and afterwards rebuilds the same choice in CreateGamePopup. Hiding clears the list and the
 * callback, so Setup has to run again before the next use.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A list of the themes of a template, with a description and a button for the selected one.</summary>
public sealed class ThemeChooser : Component
{
    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private GameThemeList _themeList = null!;
    private RaisedButton _selectThemeButton = null!;
    private Label _titleLabel = null!,
        _descriptionLabel = null!;
    private GameLabTemplate? _template;
    private Action<GameLabTemplateTheme>? _callback;
    private Popup _popup = null!;

    public void Setup(string templateKey, string mainButtonText, Action<GameLabTemplateTheme> callback)
    {
        (_selectThemeButton.Text, _callback) = (mainButtonText, callback);
        _template = _gameLabManager.GetTemplate(templateKey);
        // Without the template there is nothing to choose from, so the popup closes and the
        // callback is not called.
        if (_template == null)
        {
            _popup.Close();
            return;
        }
        _themeList.Init(_template.themes, null, OnThemeSelected);
        _themeList.previewGameCallback = OnClick_Preview;
        // Comes after Init, which gives the list its themes and the handler that fills the labels.
        // A template without themes leaves nothing selected.
        if (_template.themes is [var first, ..])
            _themeList.SelectItem(first, animate: false);
    }

    public void SelectTheme(GameLabTemplateTheme theme) => _themeList.SelectItem(theme, animate: false);

    private void OnThemeSelected(List<GameLabTemplateTheme> themes)
    {
        // An empty selection keeps the texts that are shown.
        if (themes is not [var theme, ..])
            return;
        (_titleLabel.Text, _descriptionLabel.Text) = (theme.name, theme.description);
    }

    private void OnClick_Select()
    {
        // Read both before closing: OnHide empties the list and sets _callback to null, and the
        // choice would be lost.
        var (callback, theme) = (_callback, _themeList.SelectedData.FirstOrDefault());
        _popup.Close();
        if (theme != null)
            callback?.Invoke(theme);
    }

    /// <summary>
    /// Starts a round of the theme. Afterwards the popup for new games opens with the same theme, button text and callback.
    /// </summary>
    private void OnClick_Preview(GameLabTemplateTheme theme)
    {
        // Copies key and callback into locals. The round ends long after this, when OnHide may
        // have cleared the field.
        if (_template is not { assetId: var key } || _callback is not { } callback)
            return;
        // Trying a theme also selects it, so the list and the texts match what is played.
        SelectTheme(theme);
        var words = _selectThemeButton.Text;
        _displayManager.PushGeneric<BrowseModeGameController>(
            false,
            host =>
            {
                host!.customConfigJson = theme.ConfigJson;
                host.SetPlacement("GameLabPreviewTemplate");
                host.Run(
                    key,
                    () =>
                    {
                        var popup = _displayManager.OpenPopup<CreateGamePopup>(animate: false);
                        popup.ShowThemesGroup(_gameLabManager.GetTemplate(key));
                        // The order matters: Setup selects the first theme, so the tried one has
                        // to be selected after it.
                        popup.Themes.Setup(key, words, callback);
                        popup.Themes.SelectTheme(theme);
                    }
                );
            }
        );
    }

    protected override void OnHide()
    {
        _themeList.ClearListData();
        _callback = null;
    }

    /// <param name="node">As wide as the popup and 1046 high.</param>
    public static ThemeChooser On(Node node, Popup popup)
    {
        var chooser = node.Add<ThemeChooser>();
        chooser._popup = popup;
        // Three rows of cells are visible; further themes are reached by scrolling.
        chooser._themeList = GameThemeList.On(node.Put("Themes", 0, 0, 650, 3 * ChoiceCell.Step));
        chooser._titleLabel = node.Text("", TextStyle.Head, 36, 818, 560, 48).OneLine();
        chooser._descriptionLabel = node.Text("", TextStyle.Body, 36, 866, 578, 72).Tone(Look.Mist).FromTop();
        chooser._selectThemeButton = node.AddButton("Create Game", ButtonKind.Primary, 32, 956, 586, 96, MaterialIconKind.Pencil);
        chooser._selectThemeButton.Clicked += chooser.OnClick_Select;
        return chooser;
    }
}
