/*
 * Shows a goal's genre, with a bundled badge if the content has one and otherwise with the icon
 * address from the surfacing manager. That second way waits for the genre list, so Setup can
 * return before the picture is chosen.
 */
namespace Velmora;

/// <summary>The picture of the genre that must be played.</summary>
public sealed class AchievementIconWidget_PlayGenre : AchievementIconWidget
{
    [WidgetPool("Achievements/AchievementIconWidget_PlayGenre", 1)]
    public new sealed class Factory : WidgetFactory<AchievementIconWidget_PlayGenre>;

    [Inject]
    private readonly MinigameSurfacingManager _surfacingManager = null!;

    private RemoteTexture _genreRemoteTexture = null!;

    public override async void Setup(AchievementManager.AchievementConfig achievement)
    {
        base.Setup(achievement);
        // Use our own badge if there is one, like for the other goals.
        var badge = "badges/" + achievement.details.genre;
        if (App.Content.Has(badge))
        {
            _genreRemoteTexture.url = badge;
            return;
        }
        var genres = await _surfacingManager.GetEnabledGenres();
        // During the wait the icon may have been reset or given another goal. Its picture must not
        // be overwritten then. A genre that is not in the list gives no picture.
        if (Achievement == achievement)
            _genreRemoteTexture.url = genres.Find(genre => genre.tag == achievement.details.genre)?.iconUrl;
    }

    public override void Reset()
    {
        _genreRemoteTexture.url = null;
        base.Reset();
    }

    [Template("Injected/Widgets/Achievements/AchievementIconWidget_PlayGenre")]
    private static Node Build()
    {
        var icon = On<AchievementIconWidget_PlayGenre>("AchievementIconWidget_PlayGenre");
        icon._genreRemoteTexture = icon.Node.Put("Genre", 0, 0, Side, Side).Add<RemoteTexture>();
        // The address is set only in Setup, and nothing here sets it again when the icon is shown.
        icon._genreRemoteTexture.ReleaseOnDisable = false;
        return icon.Node;
    }
}
