/*
 * Checks what Node.Clone copies, shares and leaves behind. Card holds node references in several
 * kinds of members and logs its hooks in Seen, so a test can compare source and copy member by
 * member. References into the cloned subtree must lead to the copy's nodes, while those leading
 * outside must stay as they are. The graphic test compares pixels of source and copy instead.
 */
using System.Numerics;
using SkiaSharp;

namespace Engine.Tests;

public sealed class CloneTests : IDisposable
{
    private readonly AppHost _host = new();

    public void Dispose() => _host.Dispose();

    private sealed class Service;

    /// <summary>
    /// Puts a node reference inside a record inside an array, two levels below the component's own
    /// member.
    /// </summary>
    private sealed record Row(string Text, Node Place);

    private sealed class Card : Component
    {
        public readonly List<string> Seen = [];
        public readonly List<Node> Marks = [];
        public readonly Dictionary<string, Node> ByName = [];
        private (Node Node, int Times) _pair;
        private Tween? _turning;

        [Inject]
        public readonly Service Service = null!;
        public string Word { get; set; } = "none";
        public Node? Face { get; set; }
        public Node? Board { get; set; }
        public Row[] Rows { get; set; } = [];
        public event Action? Told;

        /// <summary>
        /// Fills a private tuple and starts a one-second turn, whose tween the copy must not
        /// receive.
        /// </summary>
        public void Pair(Node node, int times) => (_pair, _turning) = ((node, times), node.TurnTo(90, 1));

        public (Node Node, int Times) Paired => _pair;

        public void StopTurning() => _turning?.Kill();

        public void Tell() => Told?.Invoke();

        /// <summary>
        /// Logs the word and whether injection came first, so "create ace True" proves that both
        /// were ready before this hook.
        /// </summary>
        protected override void OnCreate() => Seen.Add($"create {Word} {Service != null}");

        protected override void OnShow() => Seen.Add("show");
    }

    [Fact]
    public void A_clone_copies_its_subtree_and_shares_everything_outside()
    {
        using var scope = new Scope(null, bindings => bindings.Single<Service>());
        var board = new Node("board");
        var card = new Node("card", board) { Angle = 30, Tag = "ace" };
        card.Box.Size = new(200, 300);
        card.Box.Place = new(40, 50);
        var face = new Node("face", card) { On = false };
        // A margin of 10 on each side leaves 180x280 of the card's 200x300, which the copied face
        // must have as well.
        face.Box.Stretch(10);
        var from = scope.Add<Card>(card);
        (from.Word, from.Face, from.Board, from.Rows) = ("ace", face, board, [new("in", face), new("out", board)]);
        from.Marks.Add(face);
        from.ByName["face"] = face;
        from.Pair(face, 3);
        var told = 0;
        from.Told += () => told++;

        var copy = card.Clone(board);
        var to = copy.Get<Card>()!;
        var newFace = copy.Find("face")!;
        Assert.Equal(("card", "ace", 30f, new Vector2(40, 50)), (copy.Name, copy.Tag, copy.Angle, copy.Box.Place));
        Assert.Equal((new Vector2(180, 280), false), (newFace.Box.Size, newFace.On));
        Assert.All([to.Face, to.Marks.Single(), to.ByName["face"], to.Paired.Node, to.Rows[0].Place], node => Assert.Same(newFace, node));
        Assert.Same(board, to.Board);
        Assert.Same(board, to.Rows[1].Place);
        // Redirecting the copy's rows must not change the record that the source holds.
        Assert.Same(face, from.Rows[0].Place);
        Assert.Same(from.Service, to.Service);
        // Only the last two entries are compared, so any earlier ones in the list do not matter.
        Assert.Equal(["create ace True", "show"], to.Seen.TakeLast(2));

        // Listeners and running tweens are not copied, and the lists are separate.
        to.Tell();
        // If the copy held the source's tween, this would stop it and face would not reach 90
        // degrees below.
        to.StopTurning();
        to.Marks.Clear();
        Assert.Equal(0, told);
        Assert.Single(from.Marks);
        // Longer than the turn's one second, so the source's tween has ended.
        _host.StepFor(1.1);
        Assert.Equal((90f, 0f), (face.Angle, newFace.Angle));
    }

    [Fact]
    public void Hooks_of_a_cloned_hidden_template_run_after_its_activation()
    {
        using var scope = new Scope(null, bindings => bindings.Single<Service>());
        var template = new Node("template") { On = false };
        scope.Add<Card>(template);
        var copy = template.Clone();
        var card = copy.Get<Card>()!;
        Assert.Empty(card.Seen);
        // Set before the first activation, so OnCreate must already see "two".
        card.Word = "two";
        copy.On = true;
        Assert.Equal(["create two True", "show"], card.Seen);
        Assert.Null(copy.Parent);
    }

    [Fact]
    public void A_cloned_graphic_looks_the_same_and_changes_independently()
    {
        var screen = new Node("screen");
        screen.Box.Size = new(40, 20);
        var shape = new Node("shape", screen);
        shape.Box.Size = new(20, 20);
        shape.Box.Place = new(-10, 0);
        shape.Add<Shape>().Outline = Shape.Polygon(new(0, 0), new(1, 0), new(1, 1), new(0, 1));
        shape.Get<Shape>()!.Color = "#FF0000";
        using var red = SKImage.FromPixelCopy(new SKImageInfo(1, 1, SKColorType.Rgba8888), [255, 0, 0, 255]);
        var photo = new Node("photo", shape);
        photo.Box.Stretch(5);
        photo.Add<TexturePicture>().Image = red;
        (photo.Get<TexturePicture>()!.Color, photo.Get<TexturePicture>()!.Window) = ("#FF00FF", new(-1, -1, 3, 3));
        // Draws once before cloning, so the copy is made from a graphic that has already been on
        // screen.
        using (Picture.Of(screen, 40, 20)) { }

        var copy = shape.Clone(screen);
        copy.Box.Place = new(10, 0);
        using var both = SKBitmap.FromImage(Picture.Of(screen, 40, 20));
        // The shapes fill the left and right 20 pixels, so each pixel is compared with the one 20
        // further right: first the border, then the photo in the middle.
        Assert.Equal((both.GetPixel(2, 10), both.GetPixel(10, 10)), (both.GetPixel(22, 10), both.GetPixel(30, 10)));
        Assert.Equal(SKColors.Red, both.GetPixel(22, 10));

        copy.Get<Shape>()!.Outline = Shape.Polygon(new(0, 0), new(0.1f, 0), new(0, 0.1f));
        using var changed = SKBitmap.FromImage(Picture.Of(screen, 40, 20));
        // Row 16 is below the photo, which ends at 15, and outside the copy's new 2-pixel
        // triangle. The source must still be opaque there.
        Assert.Equal((255, 0), (changed.GetPixel(2, 16).Alpha, changed.GetPixel(22, 16).Alpha));
    }
}
