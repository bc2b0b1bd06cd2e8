/*
 * Implements two selectable lists on top of InfiniteList: portraits with a single choice, and
 * words with several. Each list injects a factory for its own Cell type and returns it from
 * GetItemFactory. A cell's node is made by its static Build template, which stores the parts that
 * change later; Refresh then fills them from Data, and SetSelected restyles them.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>A grid of portraits from which one can be selected.</summary>
internal sealed class FacePicker : InfiniteList<string, FacePicker.Cell>
{
    [Inject]
    private readonly Cell.Factory _cells = null!;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    protected override WidgetFactory<Cell> GetItemFactory() => _cells;

    public sealed class Cell : InfiniteListItem<string>
    {
        public sealed class Factory : WidgetFactory<Cell>;

        private static readonly BoxStyle Plain = Styles.Row with { Fill = Look.PickerCell },
            Chosen = Styles.Selected(Styles.Row with { Fill = Look.SelectedCell });

        private Box _ground = null!;
        private Avatar _face = null!;

        [Template("Gallery/FaceCell")]
        private static Node Build()
        {
            var node = new Node("FaceCell");
            // The cell is 128 wide and high, so the 96 portrait placed at 16, 16 has a margin of
            // 16 on all sides.
            node.Box.Size = new(128);
            var cell = node.Add<Cell>();
            cell._ground = node.AddBox(Plain);
            cell._face = Avatar.On(node.Put("Face", 16, 16, 96, 96), "");
            node.Add<ClickReaction>();
            return node;
        }

        public override void Refresh() => _face.Picture = Data!;

        public override void SetSelected(bool isSelected, bool animate) => _ground.Style = isSelected ? Chosen : Plain;
    }
}

/// <summary>Words of different lengths. Any number of them can be selected.</summary>
internal sealed class WordPicker : InfiniteList<string, WordPicker.Cell>
{
    [Inject]
    private readonly Cell.Factory _cells = null!;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Multiple;

    protected override WidgetFactory<Cell> GetItemFactory() => _cells;

    /// <summary>
    /// Words differ in width, so the size of each entry is worked out from its text. The text has
    /// to be set before Measure. A word measuring 83.2 is rounded up to 84 and gets 44 for the
    /// space at its sides, which makes 128; the height is fixed at 56.
    /// </summary>
    protected override void InitLayoutElement(string data, InfiniteLayoutElement layoutElement)
    {
        // Measure all words with one label that is not on the screen.
        var words = Templates.Sample<Cell>("Gallery/WordCell")!.Words;
        words.Text = data;
        (layoutElement.preferredWidth, layoutElement.preferredHeight) = (MathF.Ceiling(words.Measure().X) + 44, 56);
    }

    public sealed class Cell : InfiniteListItem<string>
    {
        public sealed class Factory : WidgetFactory<Cell>;

        private Box _ground = null!;

        public Label Words { get; private set; } = null!;

        [Template("Gallery/WordCell")]
        private static Node Build()
        {
            var node = new Node("WordCell");
            var cell = node.Add<Cell>();
            cell._ground = node.AddBox(Styles.SubTabOff);
            cell.Words = node.Fill("Words").Write("", TextStyle.Strong, Align.Middle);
            // Without wrapping, the sample cell measures a word as one line, which the fixed
            // height of 56 relies on.
            cell.Words.Wrap = false;
            node.Add<ClickReaction>();
            return node;
        }

        public override void Refresh() => Words.Text = Data!;

        /// <summary>
        /// The background and the text colour change together, so that the words keep their
        /// contrast in both states.
        /// </summary>
        public override void SetSelected(bool isSelected, bool animate)
        {
            _ground.Style = isSelected ? Styles.SubTabOn : Styles.SubTabOff;
            Words.Color = isSelected ? Look.Ink : Look.Cream;
        }
    }
}
