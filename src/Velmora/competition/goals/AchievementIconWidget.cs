/*
 * Base of the goal pictures, with the factory that picks one of them by the goal's key. Create
 * makes the icon, gives it its place and size, and then calls Setup, which subclasses extend to
 * fill their own parts. Reset forgets the goal again, so an icon needs a new Setup before its next
 * use.
 */
namespace Velmora;

/// <summary>The picture of a goal.</summary>
public abstract class AchievementIconWidget : AbstractInjectableWidget
{
    public const float Side = 148;

    public AchievementManager.AchievementConfig? Achievement { get; private set; }

    /// <summary>
    /// Overrides call this first, because their later steps may read Achievement, for example to
    /// see whether the icon still belongs to the same goal.
    /// </summary>
    public virtual void Setup(AchievementManager.AchievementConfig achievement) => Achievement = achievement;

    public override void Reset() => Achievement = null;

    /// <summary>Creates the icon widget that fits the goal.</summary>
    [Service(InMainScene = true)]
    public sealed class Factory(
        AchievementIconWidget_Simple.Factory _simpleFactory,
        AchievementIconWidget_IncrementalTournament.Factory _tournamentFactory,
        AchievementIconWidget_IncrementalCompletePvp.Factory _completePvpFactory,
        AchievementIconWidget_IncrementalWinPvp.Factory _winPvpFactory,
        AchievementIconWidget_IncrementalReferrals.Factory _referralFactory,
        AchievementIconWidget_PlayGame.Factory _playGameFactory,
        AchievementIconWidget_PlayGenre.Factory _playGenreFactory
    )
    {
        public AchievementIconWidget Create(Node parent, AchievementManager.AchievementConfig achievement)
        {
            var icon = Make(parent, achievement.key);
            icon.Node.At(0, 0, Side, Side);
            icon.Setup(achievement);
            return icon;
        }

        /// <summary>
        /// Looks for parts of the key, with exact case, and takes the first match. "PVP_Win_10"
        /// gives the icon for won duels, and a key without a known part gives the simple badge.
        /// </summary>
        private AchievementIconWidget Make(Node parent, string key)
        {
            if (key.Contains("Games_CompletePVP") || key.Contains("PVP_Complete"))
                return _completePvpFactory.Create(parent);
            if (key.Contains("Games_WinPVP") || key.Contains("PVP_Win"))
                return _winPvpFactory.Create(parent);
            if (key.Contains("Games_CompleteTournaments"))
                return _tournamentFactory.Create(parent);
            if (key.Contains("Referral_Installs"))
                return _referralFactory.Create(parent);
            if (key.Contains("Minigame_Play"))
                return _playGameFactory.Create(parent);
            if (key.Contains("Play_Genre"))
                return _playGenreFactory.Create(parent);
            return _simpleFactory.Create(parent);
        }
    }

    /// <summary>
    /// Returns the component instead of the node, so that a subclass's Build can fill its private
    /// fields.
    /// </summary>
    protected static T On<T>(string name)
        where T : AchievementIconWidget, new()
    {
        var node = new Node(name);
        node.Box.Size = new(Side, Side);
        return node.Add<T>();
    }
}
