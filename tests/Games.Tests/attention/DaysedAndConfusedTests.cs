/*
 * Checks questions that name one day of the week and ask for another. The main test solves each
 * question from its words alone and compares the result with the stored answer and the days listed
 * beside it; the last one answers a question on a stage with unusual options.
 */
using System.Text.RegularExpressions;

namespace Games.Tests;

public sealed class DaysedAndConfusedTests : TestApp
{
    [CarefulPlayer("daysedandconfused", 3, 9)]
    private static Node Tap(IMiniGameController game) => ((MG_DaysedAndConfused)game).CorrectButton;

    [SeededPuzzle("daysedandconfused", "If 3 days ago was Sunday, what day is it today? 3", "8ec5317afdc6c838")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var questions = new DayQuestions(5, random);
        return Enumerable
            .Range(0, 8)
            .Select(_ => questions.Next())
            .Select(question => $"{question.Text.Replace('\n', ' ')} {question.Correct}");
    }

    /// <summary>Works out the answer from the text, like a player.</summary>
    [Theory]
    [InlineData(2)]
    [InlineData(5)]
    [InlineData(14)]
    public void The_answer_follows_from_the_words(int span)
    {
        var questions = new DayQuestions(span, Seeds.Random("week"));
        for (var i = 0; i < 3000; i++)
        {
            var question = questions.Next();
            var (premise, asked) = question.Text.Split(",\n") is [var first, var second] ? (first, second) : default;
            // Finds the day that the premise names, as an index into the week.
            var known = Array.FindIndex(DayQuestions.days, premise.Contains);
            // Today is the known day minus its distance, and the asked day is counted from there.
            // If 3 days ago was Sunday (0), today is 0 + 3 + 0 = 3.
            var answer = (known - Away(premise) + Away(asked)) % 7;
            // The remainder of a negative number is negative in C#, so a multiple of 7 is added
            // first: -2 becomes 19 and then 5.
            Assert.True((answer + 21) % 7 == question.Correct, question.Text);
            // Equal distances would make the premise give away the answer.
            Assert.NotEqual(Away(premise), Away(asked));
            Assert.Contains(question.Days, day => day.Day == known && Away(day.When.ToLower()) == Away(premise));
            Assert.Contains(question.Days, day => day.Day == question.Correct && Away(day.When.ToLower()) == Away(asked));
        }

        // Turns words into days from today, negative for the past. Wording without a known word or
        // a number makes int.Parse throw, so it fails the test.
        static int Away(string words)
        {
            if (words.Contains("yesterday"))
                return -1;
            if (words.Contains("tomorrow"))
                return 1;
            if (words.Contains("today"))
                return 0;
            var days = int.Parse(Regex.Match(words, "[0-9]+").Value);
            return words.Contains("ago") ? -days : days;
        }
    }

    [Theory]
    [InlineData("""{"x": 0, "timer": -1}""")]
    [InlineData("""{"x": 2000000000}""")]
    public void Invalid_options_give_questions_that_can_be_answered(string config)
    {
        using var stage = new Stage(Host, "daysedandconfused", config);
        Host.StepFor(0.6);
        stage.Tap(stage.Get<MG_DaysedAndConfused>().CorrectButton);
        stage.WaitForTurn();
        Assert.True(stage.Game.ScoreEarned > 0);
    }
}
