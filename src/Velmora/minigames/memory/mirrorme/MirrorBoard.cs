namespace Velmora;

/// <summary>The board of both mirror games: two halves of tiles with a mirror between them.</summary>
public sealed class MirrorBoard : Component
{
    private const int MostColumns = 4,
        MostRows = 8;
    private const float MistakesShown = 0.7f;
    private const float Top = 306,
        Height = 1200,
        Edge = 15,
        HalfWidth = 360,
        Inset = 14;

    private readonly List<MirrormeButton> _tiles = [];
    private MG_GridSizer _tilesGrid = null!;
    private Node _divider = null!,
        _gleam = null!;

    /// <summary>The dark grounds of the halves.</summary>
    internal Node leftHalf = null!,
        rightHalf = null!;

    /// <summary>Of both halves together.</summary>
    public int Columns { get; private set; }

    public int Rows { get; private set; }
    public float Cell => _tilesGrid.Grid.Cell.X;

    /// <summary>Row by row, from the left.</summary>
    public IReadOnlyList<MirrormeButton> Tiles => _tiles;

    /// <summary>Each tile of the left half with its mirror image.</summary>
    public IEnumerable<(MirrormeButton Left, MirrormeButton Right)> Pairs =>
        from row in Enumerable.Range(0, Rows)
        from column in Enumerable.Range(0, Columns / 2)
        select (_tiles[row * Columns + column], _tiles[(row + 1) * Columns - 1 - column]);

    /// <param name="ratio">Width over height of a tile; 0: they fill the board.</param>
    public static MirrorBoard On(Node board, float ratio)
    {
        var halves = board.Put("Halves", 0, Top, Look.Width, Height);
        var mirror = halves.Add<MirrorBoard>();
        mirror.leftHalf = Half(Edge);
        mirror.rightHalf = Half(Look.Width / 2);
        var tiles = halves.Put("Tiles", Edge + Inset, Inset, 2 * (HalfWidth - Inset), Height - 2 * Inset);
        mirror._tilesGrid = MG_GridSizer.On(tiles, ratio, spacing: 0.11f);
        mirror._divider = halves.Put("Mirror", Look.Width / 2 - 7, -14, 14, Height + 28);
        mirror
            ._divider.Dress(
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
            var half = halves.Put("Half", x, 0, HalfWidth, Height);
            half.Dress(new BoxStyle { Fill = Look.Ink.WithAlpha(0.26f), Corner = 52 }).Hits = false;
            return half;
        }
    }

    /// <summary>Moves the options of a round to a board that can be played: x columns and y rows in each half, z marked tiles.</summary>
    public static void Clamp(LegacyGameConfig config)
    {
        config.questions = Math.Max(config.questions, 1);
        config.timer = Math.Max(config.timer, 1);
        config.x = Math.Clamp(config.x, 1, MostColumns);
        config.y = Math.Clamp(config.y, 1, MostRows);
        config.z = Math.Clamp(config.z, 1, config.x * config.y);
    }

    /// <param name="leftReacts">Which half the player touches.</param>
    /// <param name="furnish">What the tiles of the game have in common.</param>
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

    /// <summary>A touched tile lights up with its mirror image while it is right.</summary>
    public void Light(MirrormeButton tile, bool isRight)
    {
        var (left, right) = Pairs.First(pair => pair.Left == tile || pair.Right == tile);
        left.Lit = right.Lit = isRight;
        if (!isRight)
            return;
        left.Node.PunchScale(0.1f, 0.3f, 1, 0);
        right.Node.PunchScale(0.1f, 0.3f, 1, 0);
    }

    /// <summary>Wrong tiles get coral corners; after a moment they turn and are right.</summary>
    public void ShowMistakes(List<MirrormeButton> wrong, Action<MirrormeButton> turn)
    {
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

    /// <summary>A light runs down the mirror.</summary>
    public void Gleam()
    {
        _gleam.On = true;
        _gleam.MoveYTo(-Height / 2, 0.5f).From(Height / 2).OnEnd(() => _gleam.On = false);
    }

    public void Flicker(bool on)
    {
        if (on)
            _divider.Breathe(true, 1.02f, 0.4f);
        else
            _divider.Breathe(false);
    }
}
