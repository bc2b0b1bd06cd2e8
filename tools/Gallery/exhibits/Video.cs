/*
 * Shows a video by calling FairVideo.Play(true) and ignores what it returns.
 */
using Engine;

namespace Velmora.Gallery;

internal static class VideoExhibit
{
    [Exhibit("economy/video", After = 1.4)]
    private static void Video(Node page) => _ = FairVideo.Play(true);
}
