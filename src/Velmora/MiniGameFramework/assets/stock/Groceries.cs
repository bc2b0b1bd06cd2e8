/*
 * Turns ten sprite names into presets and templates through the base class, for example
 * groceries/milk into Grocery_Milk.
 */
namespace Velmora;

public sealed class Groceries()
    : PictureCollection(
        "Collection_Grocery",
        "Grocery",
        "groceries",
        "roll",
        "milk",
        "tomato",
        "cheese",
        "fish",
        "jam",
        "bread",
        "carrot",
        "eggs",
        "honey"
    );
