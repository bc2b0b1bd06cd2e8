/*
 * Shows a carousel, a text field, an open dropdown and a grid on one page, in the state they have
 * during use. Choices builds them from top to bottom at fixed places. Shrink sits on each card of
 * the carousel, where SnapScroller can call it with the card's distance from the centre.
 */
using System.Numerics;
using Engine;

namespace Velmora.Gallery;

/// <summary>Controls while they are being used.</summary>
internal static class ControlExhibits
{
    [Exhibit("kit/choices")]
    private static void Choices(Node page)
    {
        page.Ground();
        page.AddPageHead("Choices");
        var carousel = page.Put("Carousel", 0, 130, 750, 420);
        carousel.Add<TapArea>();
        var view = carousel.Add<SnapScroller>();
        view.Content = new Node("Panels", carousel);
        foreach (
            var (name, style) in new[] { ("One", Styles.Card), ("Two", Styles.OwnRow), ("Three", Styles.Paper), ("Four", Styles.Card) }
        )
        {
            var card = new Node(name, view.Content);
            card.Box.Size = new(440, 340);
            card.AddBox(style);
            card.Fill("Name").Write(name, TextStyle.Title, Align.Middle).Tone(style == Styles.Paper ? Look.Ink : Look.Cream);
            card.Add<Shrink>();
        }
        (view.Spacing, view.EndSpacing, view.Infinite, view.AutoAdvance) = (16, 16, true, true);
        // Setup comes after the cards and the settings, so that it finds both in place.
        view.Setup();

        var field = page.AddInput("Write something nice", 25, 580, 700, 160).Field;
        field.Text = "Two lines of text, and the caret stands where the last one ends.";
        field.Select();
        DropdownWidget
            .On(page.Put("Gender", 25, 770, 400, 72), "Gender*")
            .SetOptions(["prefer not to say", "female", "male"])
            .ShowOptions();
        // The height fits two rows exactly: 10 + 90 + 10 + 90 + 10 = 210. Six cells fit across the
        // 700, since a seventh would need 710.
        var grid = page.Put("Grid", 25, 1180, 700, 210);
        grid.AddBox(Styles.Well);
        var cells = grid.Add<Grid>();
        (cells.Cell, cells.Spacing, cells.Padding, cells.Align) = (new(90), new(10), 10, Corner.Upper);
        for (var i = 1; i <= 10; i++)
        {
            var cell = new Node($"{i}", grid);
            cell.AddBox(Styles.Row);
            cell.Fill("Number").Write($"{i}", TextStyle.Number, Align.Middle);
        }
    }

    /// <summary>Makes panels smaller when they are not in the middle.</summary>
    private sealed class Shrink : Component, IScrollSnapTransitionEffect
    {
        /// <summary>
        /// The 456 is one step of the carousel, a card of 440 plus the spacing of 16. A card in the
        /// middle keeps scale 1, one half a step away (228) gets 0.94, and from a full step on it
        /// stays at 0.88. Change the number together with the card width or the spacing.
        /// </summary>
        public void UpdateTransitionEffect(Vector2 displacementFromCenter, SnapScroller view) =>
            Node.Scale = new(1 - 0.12f * MathF.Min(1, MathF.Abs(displacementFromCenter.X) / 456));
    }
}
