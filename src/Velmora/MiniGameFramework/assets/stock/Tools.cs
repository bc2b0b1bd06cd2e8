/*
 * Supplies a tool-themed picture collection entirely through base constructor arguments; the class
 * adds no behaviour itself.
 */
namespace Velmora;

public sealed class Tools()
    : PictureCollection(
        "Collection_Tools",
        "Tool",
        "tools",
        "brush",
        "drill",
        "hammer",
        "level",
        "pliers",
        "roller",
        "saw",
        "screwdriver",
        "shovel",
        "tape",
        "toolbox",
        "wrench"
    );
