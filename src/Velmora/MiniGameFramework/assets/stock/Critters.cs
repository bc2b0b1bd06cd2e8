namespace Velmora;

/// <summary>Faces of animals.</summary>
public sealed class Critters()
    : PictureCollection(
        "Collection_Critters",
        "Critter",
        "critters",
        "frog",
        "pig",
        "cat",
        "fox",
        "bunny",
        "bear",
        "panda",
        "owl",
        "chick",
        "koala",
        "tiger",
        "mouse",
        "seal",
        "sheep"
    );
