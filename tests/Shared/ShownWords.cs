namespace Velmora.Tests;

/// <summary>Screens as their players see them: by their words.</summary>
public static class ShownWords
{
    /// <summary>Everything that can be read there.</summary>
    public static IEnumerable<string> Texts(this Node below) =>
        below.FindChildren<Label>().Where(label => label.Node.OnInTree).Select(label => label.Text);

    /// <summary>Taps the button that says it, or else the words themselves: they let taps through to what they stand on.</summary>
    public static void Tap(this AppHost host, Node below, string words) =>
        host.Tap(
            below.FindChildren<RaisedButton>().FirstOrDefault(slab => slab.Node.OnInTree && slab.Text == words)?.Node
                ?? below.FindChildren<Label>().FirstOrDefault(label => label.Node.OnInTree && label.Text == words)?.Node
                ?? throw new InvalidOperationException($"Nothing says \"{words}\", only: {string.Join(" | ", below.Texts())}")
        );
}
