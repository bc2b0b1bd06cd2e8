using Engine;

namespace Velmora.Gallery;

/// <summary>Account screens in the middle of what they do.</summary>
internal static class AccountExhibits
{
    [Exhibit("account/portraits", After = 2)]
    private static void Portraits(Node page)
    {
        var panel = ScreenStage.Open().SetRootPanelGeneric<ChangePhotoPanel>(animate: false);
        panel.ShowStockPhotoBrowser(true);
    }

    [Exhibit("account/new-profile", After = 3.4)]
    private static void NewProfile(Node page)
    {
        VelmoraPrefs.Store = new MemoryPreferences();
        Wallet.Coins.LastServerValue = 250;
        Wallet.Gems.LastServerValue = 20;
        ScreenStage.Open().SetRootPanelGeneric<CreateProfilePanel>(animate: false);
    }
}
