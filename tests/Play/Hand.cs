using System.Diagnostics;

namespace Velmora.Play;

/// <summary>
/// Moves the pointer of a display and reads the positions of windows. Keeps one process open: starting one for each action takes up to a
/// tenth of a second, in which a target can move away.
/// </summary>
internal sealed class Hand : IDisposable
{
    private readonly Process _tool;

    public Hand(string display)
    {
        var start = new ProcessStartInfo("stdbuf", ["-oL", "xdotool", "-"])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        };
        start.Environment["DISPLAY"] = display;
        _tool = Process.Start(start)!;
        _tool.BeginErrorReadLine();
    }

    /// <summary>Runs one command and returns its output when it has finished.</summary>
    public List<string> Do(string line)
    {
        // The output of this second command marks the end of the first one's output.
        _tool.StandardInput.Write(line + "\ngetmouselocation\n");
        _tool.StandardInput.Flush();
        var answer = new List<string>();
        while (_tool.StandardOutput.ReadLine() is { } said)
        {
            if (said.StartsWith("x:"))
                return answer;
            answer.Add(said);
        }
        throw new Disappointment("The window is gone");
    }

    public void Dispose()
    {
        _tool.StandardInput.Dispose();
        _tool.WaitForExit();
        _tool.Dispose();
    }
}
