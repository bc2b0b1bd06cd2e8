/*
 * Builds one string with a line for each label in the loaded scenes and keeps it in parsedData,
 * which each call of Parse replaces.
 */
using System.Globalization;
using System.Text;

namespace Velmora;

/// <summary>Lists all texts on the screen with their positions, for translators.</summary>
public sealed class SpitLabelsIntoTextFile : Component
{
    public string parsedData = "";

    public void Parse()
    {
        var data = new StringBuilder("Localization Data \n");
        foreach (var label in App.Scenes.All<Label>())
            data.Append(CultureInfo.InvariantCulture, $"{PathOf(label.Node)} : {label.Text}\n");
        parsedData = data.ToString();
    }

    /// <summary>
    /// Joins the names from the root down, for example "Screen.PanelCanvas.Title".
    /// </summary>
    private static string PathOf(Node node) => node.Parent == null ? node.Name : $"{PathOf(node.Parent)}.{node.Name}";
}
