/*
 * Lets the player type words into a two-column scrolling grid and reports each edit with the
 * word's index. The list owns one StringBuilder per word, and a field only displays the one it is
 * bound to. Typing changes that builder in place, then the item calls the list, which finds the
 * index by the builder's identity and informs the game.
 */
using System.Text;

namespace Velmora;

/// <summary>
/// Text fields for the words of a word game. The text is stored in the list's data, because fields are reused while scrolling.
/// </summary>
public sealed class WordInputList : InfiniteList<StringBuilder, WordInputListItem>
{
    private string _placeholderText = "";
    private Action<int, StringBuilder>? _onWordValueChanged;

    /// <param name="placeholderText">Shown in empty fields.</param>
    /// <param name="onWordValueChanged">Called at each change with the index of the word, starting at 0, and its text.</param>
    public void Init(int wordCount, string placeholderText, Action<int, StringBuilder> onWordValueChanged) =>
        Init(Enumerable.Repeat("", wordCount), placeholderText, onWordValueChanged);

    /// <param name="words">The initial words.</param>
    public void Init(IEnumerable<string> words, string placeholderText, Action<int, StringBuilder> onWordValueChanged)
    {
        (_placeholderText, _onWordValueChanged) = (placeholderText, onWordValueChanged);
        // Each word needs a builder of its own, even if the texts are equal, since the builder's
        // identity tells the words apart.
        Init(words.Select(word => new StringBuilder(word)));
    }

    /// <summary>
    /// Runs for each item that is bound to a word. The callback must be set again here because the
    /// item's Reset removes it.
    /// </summary>
    protected override void InitListItem(WordInputListItem listItem, StringBuilder data)
    {
        listItem.SetPlaceholderText(_placeholderText);
        listItem.SetDataChangedCallback(OnWordChanged);
        base.InitListItem(listItem, data);
    }

    /// <summary>
    /// Compares references, not text, because several words can be equal. With three empty words,
    /// typing in the second one reports index 1; a text comparison could match another word that
    /// reads the same.
    /// </summary>
    private void OnWordChanged(StringBuilder word) =>
        _onWordValueChanged?.Invoke(Data!.FindIndex(known => ReferenceEquals(known, word)), word);

    public override void Reset()
    {
        // Removed first, so that a change raised during the rest of the reset no longer reaches
        // the game.
        _onWordValueChanged = null;
        base.Reset();
        ClearListData();
    }

    [Template(ModWidgetKeys.WORD_INPUT_LIST)]
    private static Node Build()
    {
        var node = new Node("WordInputList");
        var grid = node.AddScrolling<InfiniteGridLayoutGroup>();
        (grid.constraint, grid.constraintCount) = (InfiniteGridLayoutGroup.Constraint.FixedColumnCount, 2);
        (grid.cellSize, grid.spacing) = (WordInputListItem.Size, new(16, 28));
        grid.padding = new((int)Look.Margin, (int)Look.Margin, 12, 24);
        node.Add<WordInputList>();
        return node;
    }
}

public sealed class WordInputListItem : InfiniteListItem<StringBuilder>
{
    [WidgetPool("ModPanel/WordInputListItem", 10)]
    public sealed class Factory : WidgetFactory<WordInputListItem>;

    public static readonly System.Numerics.Vector2 Size = new(342, 124);

    /// <summary>
    /// Maximum length of a word, applied as the limit of the input field.
    /// </summary>
    private const int Longest = 12;

    private InputField _inputField = null!;
    private Action<StringBuilder>? _onDataChanged;

    public void SetPlaceholderText(string text) => _inputField.Placeholder!.Text = text;

    public void SetDataChangedCallback(Action<StringBuilder>? callback) => _onDataChanged = callback;

    /// <summary>
    /// Goes from data to field only. The silent setter is used because Changed leads to OnTyped,
    /// which would report a word that was merely scrolled into view.
    /// </summary>
    public override void Refresh() => _inputField.SetSilently(Data!.ToString());

    private void OnTyped(string text)
    {
        // An item that is not bound to a word has nowhere to store the text.
        if (Data is not { } word)
            return;
        // Keeps the same builder and replaces its content. A new instance would be unknown to the
        // list, and the lookup in OnWordChanged would return -1.
        word.Clear().Append(text);
        _onDataChanged?.Invoke(word);
    }

    public override void Reset()
    {
        _onDataChanged = null;
        base.Reset();
    }

    [Template("Injected/Widgets/ModPanel/WordInputListItem")]
    private static Node Build()
    {
        var node = new Node("Word");
        node.Box.Size = Size;
        var item = node.Add<WordInputListItem>();
        item._inputField = node.AddInput("", 0, 0, Size.X, Size.Y).Field;
        item._inputField.Limit = Longest;
        item._inputField.Label!.Size = item._inputField.Placeholder!.Size = 30;
        item._inputField.Changed += item.OnTyped;
        return node;
    }
}
