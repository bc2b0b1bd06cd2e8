namespace Velmora;

/// <summary>A row of spectators. More of them come while the player does well, and the last ones leave after a mistake.</summary>
public sealed class Audience
{
    private readonly int _rightForMore;
    private readonly Spectator[][] _groups;
    private int _here = 1,
        _right;

    /// <param name="rightForMore">Number of correct answers before the next group comes.</param>
    /// <param name="groups">The groups in the order in which they come. The first is always present.</param>
    public Audience(int rightForMore, params Spectator[][] groups)
    {
        (_rightForMore, _groups) = (rightForMore, groups);
        foreach (var guest in groups.Skip(1).SelectMany(group => group))
            guest.Node.On = false;
    }

    public IEnumerable<Spectator> Here => _groups.Take(_here).SelectMany(group => group);

    public void Judge(bool isCorrect)
    {
        foreach (var guest in Here)
            guest.React(isCorrect);
        if (!isCorrect && _here > 1)
        {
            foreach (var guest in _groups[--_here])
                guest.Leave(IsRight(guest));
        }
        else if (isCorrect && ++_right % _rightForMore == 0 && _here < _groups.Length)
        {
            foreach (var guest in _groups[_here++])
                guest.Come(IsRight(guest));
        }
    }

    public void Hurry(bool late)
    {
        foreach (var guest in Here)
            guest.Hurry(late);
    }

    /// <summary>
    /// The spectator sits right of the first group. It then enters and leaves on the right, so that it does not cross the others.
    /// </summary>
    private bool IsRight(Spectator guest) => guest.Node.Box.Place.X > _groups[0][0].Node.Box.Place.X;
}
