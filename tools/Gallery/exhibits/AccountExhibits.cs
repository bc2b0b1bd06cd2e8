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

    [Exhibit("kit/flags")]
    private static void Flags(Node page)
    {
        page.Ground();
        int i = 0;
        foreach (string country in Flag.Countries)
        {
            page.Put(country, 14 + i % 10 * 73, 14 + i / 10 * 63, 66, 44).Add<Flag>().Country = country;
            i++;
        }
    }
}
