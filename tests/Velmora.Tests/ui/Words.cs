/*
 * Backs list tests with rows that record the calls they get, while plain fields set the selection
 * mode, filter and row factory that the overrides hand to the base list. FillPool sets Pool, and
 * until then GetItemFactory returns null.
 */
namespace Velmora.Tests;

/// <summary>A list with a word in each row.</summary>
internal sealed class Words : InfiniteList<string, Words.Word>
{
    public const float RowHeight = 50;

    public sealed class WordPool : WidgetFactory<Word>;

    public sealed class Word : InfiniteListItem<string>
    {
        public int Refreshes;
        /// <summary>
        /// Keeps the last call only. Before any call it reads (false, false), the same as after an
        /// unanimated deselect.
        /// </summary>
        public (bool On, bool Animated) Selected;

        public override void Refresh() => Refreshes++;

        public override void SetSelected(bool isSelected, bool animate) => Selected = (isSelected, animate);
    }

    public InfiniteListItemSelectionType Mode;
    public string Filter = "";
    public WordPool? Pool;
    protected override InfiniteListItemSelectionType SelectionType => Mode;

    protected override WidgetFactory<Word>? GetItemFactory() => Pool;

    /// <summary>
    /// The match is ordinal and case-sensitive: "ap" finds "grape" but not "Apple".
    /// </summary>
    protected override bool ItemMatchesFilter(string data) => data.Contains(Filter);

    protected override void InitLayoutElement(string data, InfiniteLayoutElement layoutElement) => layoutElement.minHeight = RowHeight;

    /// <summary>Creates the pool of rows. It ends with the scope.</summary>
    public Scope FillPool()
    {
        Templates.Register(
            "Word",
            () =>
            {
                var row = new Node("Word");
                row.Add<TapArea>();
                row.Add<Word>();
                return row;
            }
        );
        var scope = new Scope(null, bindings => bindings.Factory<WordPool>("Word"));
        // The caller owns the returned scope. Pool keeps its reference after that scope ends.
        Pool = scope.Get<WordPool>();
        return scope;
    }
}
