/*
 * Shows a scrolling leaderboard of generated players. On prepares a node and adds the board to it,
 * Players makes the entries, and the caller passes these to Init. A PlayerRow displays one entry:
 * Refresh writes its texts, medal and portrait, while selection and pressing are kept as two
 * flags. Refresh, SetSelected and the Held handler all end in Dress, which picks the background
 * from those flags and the entry.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>A leaderboard with any number of invented players.</summary>
internal sealed class PlayerBoard : InfiniteList<PlayerBoard.Entry, PlayerBoard.PlayerRow>
{
    /// <summary>
    /// The ground of a row is 80 high, so 92 leaves a gap of 12 to the next row.
    /// </summary>
    public const float RowHeight = 92;

    /// <summary>
    /// The order matters to Players, which picks faces by index, and the last digit of a robot's
    /// name selects its display name.
    /// </summary>
    public static readonly string[] Faces =
    [
        "amara",
        "diego",
        "emma",
        "hana",
        "harpreet",
        "iris",
        "jonas",
        "kofi",
        "lena",
        "leo",
        "malik",
        "mei",
        "nils",
        "noor",
        "olga",
        "pablo",
        "priya",
        "ruth",
        "sam",
        "tala",
        "tariq",
        "walter",
        "yuki",
        "zola",
        "robot-1000",
        "robot-1003",
        "robot-1006",
        "robot-1009",
    ];
    private static readonly string[] RobotNames = ["Pip", "Bolt", "Gizmo", "Widget"];

    public sealed record Entry(int Rank, string Face, string Name, int Score, bool You)
    {
        public bool Robot => Face.StartsWith("robot");
    }

    /// <summary>Whether an entry is shown.</summary>
    public Func<Entry, bool> Filter { get; set; } = static _ => true;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.SingleOrNone;

    protected override bool ItemMatchesFilter(Entry data) => Filter(data);

    protected override void InitLayoutElement(Entry data, InfiniteLayoutElement layoutElement) => layoutElement.minHeight = RowHeight;

    /// <summary>Turns the node into a leaderboard. The scope creates its rows.</summary>
    public static PlayerBoard On(Node node, Scope scope)
    {
        node.AddScrollingColumn(padding: new(0, 0, 12, 24));
        return scope.Add<PlayerBoard>(node);
    }

    /// <summary>
    /// Yields entries in rank order, lazily. The fixed seed makes each pass over the sequence give
    /// the same players.
    /// </summary>
    public static IEnumerable<Entry> Players(int count)
    {
        var random = new Random(7);
        // Each player loses 1 to 8 points against the one before, so scores fall strictly with
        // rank. Starting at nine per player keeps them positive: with 10 players the start is 90
        // and the last score is at least 10.
        var score = count * 9;
        for (var i = 0; i < count; i++)
        {
            // There are 28 faces, and 11 shares no factor with 28, so each block of 28 players
            // uses every face once in a mixed order: 0, 11, 22, 5 and so on. The later term shifts
            // each new block by 5, so player 28 gets face 5 rather than 0 again.
            var face = Faces[(i * 11 + i / Faces.Length * 5) % Faces.Length];
            // The last digit divided by 3 is the index of the robot name: robot-1006 gives 6 / 3 =
            // 2, "Gizmo". Other faces become names with a capital, such as "Amara".
            var name = face.StartsWith("robot") ? RobotNames[(face[^1] - '0') / 3] : char.ToUpperInvariant(face[0]) + face[1..];
            score -= random.Next(1, 9);
            yield return new(
                i + 1,
                "avatars/" + face,
                i == 6 ? "You"
                    : i < Faces.Length ? name
                    : name + " " + random.Next(2, 99),
                score,
                i == 6
            );
        }
    }

    public sealed class PlayerRow : InfiniteListItem<Entry>
    {
        public sealed class Factory : WidgetFactory<PlayerRow>;

        private static readonly BoxStyle[] Medals = [Medal(Look.Gold), Medal(Look.Silver), Medal(Look.Bronze)];
        private static readonly BoxStyle None = Medal(Rgba.Clear),
            Chosen = Styles.Selected(Styles.Row),
            OwnChosen = Styles.Selected(Styles.OwnRow);
        private static readonly BoxStyle Pressed = Styles.Row with { Fill = Look.PickerCell };

        private Box _ground = null!,
            _medal = null!;
        private Label _rank = null!,
            _name = null!,
            _score = null!;
        private Avatar _face = null!;
        private bool _selected,
            _held;

        private static BoxStyle Medal(Rgba color) => new() { Fill = color, Corner = 12 };

        [Template("Gallery/PlayerRow")]
        private static Node Build()
        {
            var node = new Node("PlayerRow");
            var ground = node.Put("Ground", Look.Margin, 0, Look.Content, 80);
            var row = node.Add<PlayerRow>();
            row._ground = ground.AddBox(Styles.Row);
            row._medal = ground.Put("Medal", 20, 19, 42, 42).AddBox(None);
            row._rank = ground.Text("", TextStyle.Name, 6, 20, 70, 40, Align.Middle).Shrink(20);
            row._rank.Wrap = false;
            row._face = Avatar.On(ground.Put("Face", 84, 12, 56, 56), "");
            row._name = ground.Text("", TextStyle.Name, 158, 22, 330, 36).OneLine();
            row._score = ground.Text("", TextStyle.Number, 500, 16, 180, 48, Align.End).OneLine();
            var click = node.Add<ClickReaction>();
            click.PulseOnClick = false;
            // The lambda captures this row, so a press changes the flag and background of this row
            // alone.
            click.Held += held =>
            {
                row._held = held;
                row.Dress();
            };
            return node;
        }

        public override void Refresh()
        {
            var entry = Data!;
            _rank.Text = entry.Rank.ToString();
            // Ranks start at 1, so rank 1 reads Medals[0]. Other rows get the transparent style,
            // which clears a medal left by an earlier entry.
            _medal.Style = entry.Rank <= 3 ? Medals[entry.Rank - 1] : None;
            _rank.Color =
                entry.Rank <= 3 ? Look.Ink
                : entry.You ? Look.Cream
                : Look.Mist;
            _face.Picture = entry.Face;
            _name.Text = entry.Name;
            _score.Text = entry.Score.ToString("N0");
            Dress();
        }

        public override void SetSelected(bool isSelected, bool animate)
        {
            _selected = isSelected;
            Dress();
        }

        /// <summary>
        /// The first matching case wins: selection comes before the player's own row, and the
        /// pressed look appears only where neither applies. Data can be null before the first entry
        /// arrives; You then counts as not true.
        /// </summary>
        private void Dress() =>
            _ground.Style = (Data?.You, _selected) switch
            {
                (true, true) => OwnChosen,
                (_, true) => Chosen,
                (true, _) => Styles.OwnRow,
                _ => _held ? Pressed : Styles.Row,
            };
    }
}
