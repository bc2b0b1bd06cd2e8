namespace Velmora.Tests;

public static class TestFolder
{
    /// <summary>Deletes a folder. A file that the closing app is still writing is left in the temporary folder without an error.</summary>
    public static void Delete(string folder)
    {
        try
        {
            Directory.Delete(folder, recursive: true);
        }
        catch (IOException) { }
    }
}
