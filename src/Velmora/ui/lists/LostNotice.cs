namespace Velmora;

/// <summary>
/// An error message for a failed request, with a button to retry. It says whether the server or the player's connection is down.
/// </summary>
public sealed class LostNotice : Component
{
    private Label _line = null!;

    protected override void OnShow() => _line.Text = Refusals.WhoIsAway + " Please try again.";

    /// <returns>The button to retry.</returns>
    public static RaisedButton On(Node place, float height = 480)
    {
        var again = place.AddEmpty("critters/panda-sorry", "This got lost on the way", "", "Try again", height: height)!;
        place.Add<LostNotice>()._line = place.FindChildren<Label>(true)[1];
        return again;
    }
}
