/*
 * Builds the same small board twice, changes the picture on one of them before a BoardView is
 * taken, and checks whether DifferenceTo reports a difference. Each row of Changes gives a label
 * for the failure message, the change, and whether the two views must still count as the same.
 */
using System.Numerics;

namespace Games.Tests;

/// <summary>Proves that <see cref="BoardView"/> finds the differences that matter and ignores the others.</summary>
public sealed class BoardViewTests : TestApp
{
    public static TheoryData<string, Action<SpritePicture>, bool> Changes =>
        new()
        {
            { "nothing", _ => { }, true },
            { "another picture", picture => picture.Key = "sheep/stand-gold", false },
            { "another colour", picture => picture.Color = Look.Coral, false },
            { "another place", picture => picture.Node.Position += new Vector2(0, 40), false },
            { "one more", picture => picture.Node.Parent!.Put("More", 0, 0, 50, 50).Write("7", TextStyle.Hero, Align.Middle), false },
            { "it moves", picture => picture.Node.MoveTo(new Vector2(70, 90), 3), true },
            { "it fades and leans", picture => (picture.Color, picture.Node.Angle) = (picture.Color.WithAlpha(0.5f), 8), true },
            { "a cloud", picture => Cloud(picture.Node.Parent!), true },
        };

    private static void Cloud(Node board)
    {
        // Unlike the node of "one more", this one carries a Decoration, so the row expects no
        // difference although a sprite is added to the board.
        var cloud = board.Put("Cloud", 0, 0, 50, 50);
        cloud.Add<Decoration>();
        cloud.Sprite("sheep/stand", 0, 0, 50, 50);
    }

    [Theory, MemberData(nameof(Changes), DisableDiscoveryEnumeration = true)]
    public void Only_differences_that_matter_to_both_players_are_found(string what, Action<SpritePicture> change, bool same)
    {
        // The first view is of the unchanged board, so null from DifferenceTo means that the
        // change was ignored.
        var (one, two) = (See(_ => { }), See(change));
        Assert.True(one.DifferenceTo(two) is null == same, what);
    }

    private BoardView See(Action<SpritePicture> change)
    {
        var board = new Node("Board");
        board.Box.Size = new(Look.Width, Look.Height);
        var picture = board.Put("Sheep", 100, 100, 200, 200).Add<SpritePicture>();
        picture.Key = "sheep/stand";
        change(picture);
        var view = BoardView.Watch(Host, board, () => true);
        // The board is gone before the views are compared, so the comparison rests on what the
        // view holds by now.
        board.DestroyNow();
        return view;
    }
}
