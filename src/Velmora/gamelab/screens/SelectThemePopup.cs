namespace Velmora;

/// <summary>Gives a game that is being edited another look.</summary>
[Screen("GameLab")]
public sealed class SelectThemePopup : Popup
{
    private ThemeChooser _chooser = null!;

    /// <param name="callback">Gets the chosen theme; not called when there was none.</param>
    public void Setup(string templateKey, string mainButtonText, Action<GameLabTemplateTheme> callback) =>
        _chooser.Setup(templateKey, mainButtonText, callback);

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<SelectThemePopup>(1204, out var card);
        card.Text("Pick a theme", TextStyle.Title.At(52), 36, 32, 520, 60).OneLine();
        popup._chooser = ThemeChooser.On(card.Put("Themes", 0, 104, 650, 1060), popup);
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
