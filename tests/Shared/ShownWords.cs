namespace Velmora.Tests;

/// <summary>Finds and taps parts of a screen by their text.</summary>
public static class ShownWords
{
    /// <summary>All texts that are visible below the node.</summary>
    public static IEnumerable<string> Texts(this Node below) =>
        below.FindChildren<Label>().Where(label => label.Node.OnInTree).Select(label => label.Text);

    /// <summary>Taps the button with this text, or the text itself if there is no such button.</summary>
    public static void Tap(this AppHost host, Node below, string words) =>
        host.Tap(
            below.FindChildren<RaisedButton>().FirstOrDefault(slab => slab.Node.OnInTree && slab.Text == words)?.Node
                ?? below.FindChildren<Label>().FirstOrDefault(label => label.Node.OnInTree && label.Text == words)?.Node
                ?? throw new InvalidOperationException($"Nothing says \"{words}\", only: {string.Join(" | ", below.Texts())}")
        );
}
