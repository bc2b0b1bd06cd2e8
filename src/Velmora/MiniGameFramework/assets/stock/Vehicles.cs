/*
 * Supplies a vehicle-themed picture collection by passing fixed strings to its base class.
 */
namespace Velmora;

/// <summary>
/// Arguments are positional, so a new vehicle belongs after the first three strings.
/// </summary>
public sealed class Vehicles()
    : PictureCollection(
        "Collection_Vehicles",
        "Vehicle",
        "vehicles",
        "bicycle",
        "bus",
        "car",
        "excavator",
        "fire-engine",
        "helicopter",
        "plane",
        "scooter",
        "ship",
        "submarine",
        "tractor",
        "truck"
    );
