/*
 * Supplies sixteen toy names in alphabetical order to the base constructor, which receives
 * everything that sets this collection apart.
 */
namespace Velmora;

public sealed class Toys()
    : PictureCollection(
        "Collection_Toys",
        "Toy",
        "toys",
        "ball",
        "balloon",
        "blocks",
        "boat",
        "drum",
        "duck",
        "kite",
        "puzzle",
        "robot",
        "rocket",
        "skateboard",
        "teddy",
        "top",
        "train",
        "trumpet",
        "yo-yo"
    );
