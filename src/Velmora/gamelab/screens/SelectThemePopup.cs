namespace Velmora;

/// <summary>Applies another theme to the game in the editor.</summary>
[Screen("GameLab")]
public sealed class SelectThemePopup : Popup
{
    private ThemeChooser _chooser = null!;

    /// <param name="callback">Gets the chosen theme. Not called when the player closes the popup without choosing.</param>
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
