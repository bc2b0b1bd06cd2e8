namespace Velmora.Tests;

public static class TestFolder
{
    /// <summary>The app still writes pictures and answers while it ends: such a file stays behind in the temporary folder.</summary>
    public static void Delete(string folder)
    {
        try
        {
            Directory.Delete(folder, recursive: true);
        }
        catch (IOException) { }
    }
}
