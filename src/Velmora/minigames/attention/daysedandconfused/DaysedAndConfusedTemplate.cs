/*
 * Builds the board for the weekday game: the calendar above, and below it one tile for each
 * weekday, with two small rings like those of the calendar. The controller gets both and later
 * finds the right tile by its index.
 */
namespace Velmora;

public sealed class DaysedAndConfusedTemplate : MinigameAssetLocation
{
    private const float AnswersTop = 800;

    private static readonly Rgba[] dayColors = ["#FF8FB8", "#FFD54F", "#A5E26A", "#6BDEF9", "#86A8FF", "#B99CFF", "#FFB3F3"];

    public override string key => "daysedandconfused";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_daysedandconfused();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_DaysedAndConfused>();
        game.calendar = CalendarFace.New(board, 30, 284, 690, 486);
        // The preview ends above the pins of the answers.
        board.EndPreview(AnswersTop - 44);
        game.Answers = board.AddAnswers(25, AnswersTop, Look.Content, GameBoard.Bottom - AnswersTop, DayQuestions.days.Length, 2, 40, 14);
        // Tiles, names and colours are matched by position. The order must stay that of
        // DayQuestions.days, because Question.Correct is used as an index into answerButtons. Zip
        // stops at the shortest list, so dayColors needs seven entries too.
        foreach (var ((tile, day), color) in game.answerButtons.Zip(DayQuestions.days).Zip(dayColors))
        {
            (tile.Text, tile.Color) = (day, color);
            // Small enough for "Wednesday".
            tile.Label.Size = 62;
            foreach (var at in (ReadOnlySpan<float>)[0.24f, 0.76f])
            {
                var holder = tile.Face.Fill("Extras");
                (holder.Box.AnchorMin, holder.Box.AnchorMax) = (new(at, 1), new(at, 1));
                CalendarFace.Ring(holder, 0, 18, 38, Shapes.Shade(color, 0.34f));
            }
        }
        return board;
    }
}

public sealed class ModPanelBuilder_daysedandconfused
    : BackgroundModPanelBuilder<MG_DaysedAndConfused.DaysedAndConfusedConfig, MG_DaysedAndConfused.IModData>;
