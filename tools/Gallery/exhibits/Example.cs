/*
 * Builds one complete screen from a list, a button and a popup. Build registers the templates,
 * opens a scope that can make rows, fills the page and gives the list 500 sample players. The
 * static Build of Friend makes an empty row, and Refresh writes one player into it. A tap on a row
 * and a click on the button both end in Wave, which puts a popup on the same page.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>A complete screen as an example: a list of any length, a button and a popup.</summary>
internal sealed class Example : InfiniteList<PlayerBoard.Entry, Example.Friend>
{
    protected override void InitLayoutElement(PlayerBoard.Entry data, InfiniteLayoutElement layoutElement) => layoutElement.minHeight = 100;

    [Exhibit("example")]
    private static void Build(Node page)
    {
        // The factory in the scope asks for "Gallery/Friend", the name in the Template attribute
        // of Friend.Build, so the two strings must match.
        Templates.RegisterAll(typeof(Example).Assembly);
        var scope = new Scope(null, bindings => bindings.Factory<Friend.Factory>("Gallery/Friend"));
        page.Ground();
        page.AddPageHead("Your friends", "Tap one to wave");
        var window = page.Put("Friends", 0, 120, Look.Width, 1280);
        window.AddScrollingColumn();
        scope.Add<Example>(window).Init(PlayerBoard.Players(500), friend => Wave(page, friend.Name));
        page.AddButton("Wave at everybody", ButtonKind.Primary, 25, Kit.MainTop, 700, 88).Clicked += () => Wave(page, "everybody");
    }

    private static void Wave(Node page, string name)
    {
        var popup = PopupFrame.Build(330, out var card);
        popup.SetParent(page, Keep.Local);
        card.Text($"You waved at {name}", TextStyle.Title, 40, 60, 570, 80, Align.Middle).Shrink(30);
        card.AddButton("Fine", ButtonKind.Primary, 48, 190, 554, 88).Clicked += popup.Destroy;
        // The card grows from half its size to full size in 0.4 seconds and overshoots a little
        // before it settles.
        card.ScaleTo(1, 0.4f).From(new(0.5f)).Ease(Ease.OutBack);
    }

    public sealed class Friend : InfiniteListItem<PlayerBoard.Entry>
    {
        public sealed class Factory : WidgetFactory<Friend>;

        private Avatar _face = null!;
        private Label _name = null!;

        [Template("Gallery/Friend")]
        private static Node Build()
        {
            var node = new Node("Friend");
            var row = node.AddRow("Row", 25, 0, 700, 88);
            var friend = node.Add<Friend>();
            // Face and name start empty because a template has no player yet.
            friend._face = Avatar.On(row.Put("Face", 16, 12, 64, 64), "");
            friend._name = row.Text("", TextStyle.Name, 100, 24, 500, 40).OneLine();
            node.Add<ClickReaction>();
            return node;
        }

        /// <summary>
        /// Reads Data without a null check, so the row must have its entry before this runs.
        /// </summary>
        public override void Refresh() => (_face.Picture, _name.Text) = (Data!.Face, Data.Name);
    }
}
