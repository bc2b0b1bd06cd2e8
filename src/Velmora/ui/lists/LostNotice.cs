namespace Velmora;

/// <summary>Something that was asked for did not come: who is away, and a button to ask again.</summary>
public sealed class LostNotice : Component
{
    private Label _line = null!;

    protected override void OnShow() => _line.Text = Refusals.WhoIsAway + " Please try again.";

    /// <returns>"Try again"</returns>
    public static RaisedButton On(Node place, float height = 480)
    {
        var again = place.AddEmpty("critters/panda-sorry", "This got lost on the way", "", "Try again", height: height)!;
        place.Add<LostNotice>()._line = place.FindChildren<Label>(true)[1];
        return again;
    }
}
