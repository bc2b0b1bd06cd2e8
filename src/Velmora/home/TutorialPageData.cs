/*
 * Holds one tutorial page; VideoPlayerPopup shows null texts as empty.
 */
namespace Velmora;

public sealed class TutorialPageData
{
    public int stepIndex;
    public string? title;
    public string? subtitle;
    public string? message;
    public string? imageUrl;
}
