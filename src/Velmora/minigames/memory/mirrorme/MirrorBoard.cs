namespace Velmora;

public sealed class MirrorBoard : Component
{
    private const int MaxColumns = 4,
        MaxRows = 8;
    private const float MistakesShown = 0.7f;
    private const float Bottom = 1506,
        Edge = 15,
        HalfWidth = 360,
        Inset = 14;

    private static readonly BoxStyle Leaf = new()
    {
        Fill = "#2FA36B",
        Lip = 6,
        LipColor = "#1D7A4E",
        Corner = 11,
    };

    private readonly List<MirrormeButton> _tiles = [];
    private readonly List<Spectator> _onlookers = [];
    private MG_GridSizer _tilesGrid = null!;
    private Node _divider = null!,
        _gleam = null!;

    /// <summary>Dark backgrounds of the halves.</summary>
    internal Node leftHalf = null!,
        rightHalf = null!;

    /// <summary>Number of columns in both halves together.</summary>
    public int Columns { get; private set; }

    public int Rows { get; private set; }
    public float Cell => _tilesGrid.Grid.Cell.X;

    /// <summary>All tiles, row by row, from the left.</summary>
    public IReadOnlyList<MirrormeButton> Tiles => _tiles;

    /// <summary>Each tile of the left half and its mirror image.</summary>
    public IEnumerable<(MirrormeButton Left, MirrormeButton Right)> Pairs =>
        from row in Enumerable.Range(0, Rows)
        from column in Enumerable.Range(0, Columns / 2)
        select (_tiles[row * Columns + column], _tiles[(row + 1) * Columns - 1 - column]);

    /// <param name="ratio">Width of a tile divided by its height; 0 lets the tiles fill the board.</param>
    public static MirrorBoard On(Node board, float top, float ratio)
    {
        var height = Bottom - top;
        var halves = board.Put("Halves", 0, top, Look.Width, height);
        // The preview shows four of the six rows, enlarged, and nothing of the fifth.
        board.EndPreview(top - Inset + (height - 2 * Inset) * 4 / 6);
        var mirror = halves.Add<MirrorBoard>();
        mirror.leftHalf = Half(Edge);
        mirror.rightHalf = Half(Look.Width / 2);
        var tiles = halves.Put("Tiles", Edge + Inset, Inset, 2 * (HalfWidth - Inset), height - 2 * Inset);
        mirror._tilesGrid = MG_GridSizer.On(tiles, ratio, spacing: 0.11f);
        mirror._divider = halves.Put("Mirror", Look.Width / 2 - 7, -14, 14, height + 28);
        mirror
            ._divider.AddBox(
                new BoxStyle
                {
                    Fill = Rgba.White,
                    FillTo = "#BFE2FA",
                    Corner = 8,
                    Glow = new(0, 0, 26, Rgba.White.WithAlpha(0.6f)),
                }
            )
            .Hits = false;
        mirror._gleam = mirror._divider.Put("Gleam", -93, 0, 200, 200);
        mirror._gleam.Add<Lamp>().Strength = 0.9f;
        mirror._gleam.On = false;
        return mirror;

        Node Half(float x)
        {
            var half = halves.Put("Half", x, 0, HalfWidth, height);
            half.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.26f), Corner = 52 }).Hits = false;
            return half;
        }
    }

    /// <summary>
    /// Adds an animal that looks into the mirror from above its half, and its mirror image in the other half. Both react to the
    /// answers.
    /// </summary>
    /// <param name="hidden">Height of the part that is hidden behind a leaf; 0 if they sit on the board.</param>
    public void AddSpectators(string animal, string image, float side, float hidden)
    {
        Add(animal, 204);
        // Mirrored, because the light comes from the other side.
        Add(image, 386).Node.Scale = new(-1, 1);

        Spectator Add(string critter, float x)
        {
            // `above` is room to hop, and `leaf` the height of the leaf's upper edge.
            const float width = 160,
                above = 40,
                leaf = 12;
            var seen = 0.9f * side - hidden;
            var window = Node.Put("Window", x, -seen - above, width, seen + above + leaf);
            window.Add<Mask>();
            if (hidden > 0)
                Node.Put("Leaf", x + 4, 0, width - 8, 22).AddBox(Leaf).Hits = false;
            var onlooker = Spectator.New(window, critter, (width - side) / 2, above, side);
            _onlookers.Add(onlooker);
            return onlooker;
        }
    }

    public void Nod() => _onlookers.ForEach(onlooker => onlooker.Nod());

    public void Pity() => _onlookers.ForEach(onlooker => onlooker.Pity());

    /// <summary>Limits the options to a board that can be played: `x` columns and `y` rows in each half, and `z` marked tiles.</summary>
    public static void Clamp(LegacyGameConfig config)
    {
        config.questions = Math.Max(config.questions, 1);
        config.timer = Math.Max(config.timer, 1);
        config.x = Math.Clamp(config.x, 1, MaxColumns);
        config.y = Math.Clamp(config.y, 1, MaxRows);
        config.z = Math.Clamp(config.z, 1, config.x * config.y);
    }

    /// <param name="leftReacts">True if the player changes the left half, false for the right one.</param>
    /// <param name="furnish">Adds to each tile what this game shows on it.</param>
    public void Build(int columnsOfHalf, int rows, bool leftReacts, Action<MirrormeButton> furnish, Action<MirrormeButton> touched)
    {
        (Columns, Rows) = (2 * columnsOfHalf, rows);
        foreach (var tile in _tiles)
            tile.Node.Destroy();
        _tiles.Clear();
        for (var i = 0; i < Columns * Rows; i++)
        {
            var left = i % Columns < columnsOfHalf;
            var tile = MirrormeButton.New(_tilesGrid.Node, left);
            furnish(tile);
            tile.pressEnabled = left == leftReacts;
            tile.NotifyOnPointerDown(() => touched(tile));
            _tiles.Add(tile);
        }
        _tilesGrid.Init(Columns, Rows);
    }

    /// <summary>Lights up the tile and its mirror image, or switches their light off.</summary>
    public void Light(MirrormeButton tile, bool isRight)
    {
        var (left, right) = Pairs.First(pair => pair.Left == tile || pair.Right == tile);
        left.Lit = right.Lit = isRight;
        if (!isRight)
            return;
        left.Node.PunchScale(GameBoard.Swollen - 1, 0.3f, 1, 0);
        right.Node.PunchScale(GameBoard.Swollen - 1, 0.3f, 1, 0);
        Nod();
    }

    /// <summary>Marks wrong tiles with coral corners, then corrects them with `turn`.</summary>
    public void ShowMistakes(List<MirrormeButton> wrong, Action<MirrormeButton> turn)
    {
        Pity();
        foreach (var tile in wrong)
            tile.image.Node.On = true;
        CallLater(
            () =>
            {
                foreach (var tile in wrong)
                {
                    tile.image.Correct = true;
                    turn(tile);
                }
            },
            MistakesShown
        );
    }

    /// <summary>Celebrates a right answer: a light runs down the mirror.</summary>
    public void Gleam()
    {
        _onlookers.ForEach(onlooker => onlooker.Cheer());
        _gleam.On = true;
        var end = Node.Box.Size.Y / 2;
        _gleam.MoveYTo(-end, 0.5f).From(end).OnEnd(() => _gleam.On = false);
    }

    public void Flicker(bool on)
    {
        _onlookers.ForEach(onlooker => onlooker.Hurry(on));
        if (on)
            _divider.Breathe(true, 1.02f, 0.4f);
        else
            _divider.Breathe(false);
    }
}
