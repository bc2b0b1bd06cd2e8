using System.Diagnostics;

namespace Velmora.Play;

/// <summary>
/// Moves the pointer of a display and tells where windows are. It is one tool that stays open: on a busy machine the start of
/// a process takes a tenth of a second, and what was aimed at has moved on.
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

    /// <summary>Does what the line says, and returns once it is done.</summary>
    public List<string> Do(string line)
    {
        // The answer to the second question ends that to the first.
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
