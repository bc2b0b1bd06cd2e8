namespace Velmora;

/// <summary>Everything that can be shown as the one overlay of a panel. Lower numbers have priority.</summary>
public enum OverlayTypes
{
    none = 0,
    block = 1,
    FTUE_Welcome = 2,
    FTUE_Explore = 3,
    FTUE_GenreSelected1 = 4,
    FTUE_GameSelected1 = 5,
    FTUE_GameCompleted1 = 6,
    FTUE_AcceptInvite = 7,
    FTUE_AcceptInviteToaster = 8,
    FTUE_GameCompleted2 = 9,
    FTUE_GameCompleted3 = 10,
    FTUE_OpponentChoice = 11,
    FTUE_GameCompleted4 = 12,
    FTUE_PongSelectGame = 13,
    FTUE_GenreSelected2 = 14,
    FTUE_Leagues = 45,
    FTUE_TutorialSwipePopup = 48,
    FTUE_Tournaments = 50,
    Popup_LandingPage = 75,
    Popup_LeaguesComplete = 100,
    Popup_TournamentComplete = 105,
    DailyBonusCalendar_panel = 110,
    Popup_LevelUp = 120,
    Popup_UnsavedLevel = 125,
    FTUE_UploadPhoto = 130,
    FTUE_UploadPhoto2 = 131,
    Toaster_PurchaseMinigame = 135,
    Popup_BrainPower = 140,
    Popup_StarterPack = 150,
    Popup_BundlePack = 160,
    Popup_FBConnect = 170,
    Popup_RateUs = 180,
    PlayerProfilePopup = 250,
    Hand_pointer = 1000,
}

public interface IDynamicDisplayElement
{
    bool shouldShow { get; }
}

/// <summary>An overlay of a panel. Only one is shown at a time.</summary>
public interface IConditionalOverlay : IDynamicDisplayElement
{
    OverlayTypes overlayType { get; }
    BasePanel? rootPanel { set; }

    /// <summary>Shows or hides the overlay. Returns the type of the panel's current overlay after that.</summary>
    OverlayTypes Display(bool visible);
}
