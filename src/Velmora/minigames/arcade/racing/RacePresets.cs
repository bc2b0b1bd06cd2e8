namespace Velmora;

/// <summary>What players choose from: cars, roads and grounds.</summary>
internal static class RacePresets
{
    public static readonly IReadOnlyList<HeroPreset> Heroes =
    [
        Car("Strawberry", "Car001", "#ED555D", "#6BDEF9"), Car("Lemon", "Car001", Look.Gold, Look.Ink),
        Car("Kiwi", "Car001", "#58C35A", Look.Cream), Car("Racer", "Car002", Look.Coral, Look.Cream),
        Car("Night racer", "Car002", "#5B55D8", Look.Gold), Car("Bumper", "Car003", Look.Mint, Look.Coral),
        Car("Candy bumper", "Car003", "#FF8CC6", Look.Cream),
    ];

    public static readonly IReadOnlyList<CarRacingTrackPreset> Tracks =
        [Track("Asphalt", Racetrack.StockType), Track("Boards", "Boards"), Track("Night lights", "Lights")];

    public static readonly IReadOnlyList<CarRacingBackgroundPreset> Backgrounds =
        [Ground("Meadow", "CR_Tiled_Grass"), Ground("Beach", "CR_Tiled_Sand"), Ground("Evening", "CR_Tiled_Dusk")];

    private static HeroPreset Car(string name, string key, Rgba first, Rgba second) =>
        new() { name = name, key = "CarRacingHero_" + key, config = new() { tintColors = [first, second] } };

    private static CarRacingTrackPreset Track(string name, string type)
    {
        var swatch = "race/swatch-" + type.ToLowerInvariant();
        return new() { name = name, key = "Track_" + type, uiIcon = swatch, config = new() { trackType = type } };
    }

    private static CarRacingBackgroundPreset Ground(string name, string sprite) =>
        new() { name = name, key = sprite, uiIcon = sprite, config = new() { spriteKey = sprite } };

    // ---- scenery for beside the road

    [Template("CR_Tree_Round")] private static Node BuildRound() => PictureAsset.New("race/tree-round");
    [Template("CR_Tree_Blossom")] private static Node BuildBlossom() => PictureAsset.New("race/tree-blossom");
    [Template("CR_Tree_Pine")] private static Node BuildPine() => PictureAsset.New("race/tree-pine");
    [Template("CR_Tree_Palm")] private static Node BuildPalm() => PictureAsset.New("race/tree-palm");
    [Template("CR_Tent")] private static Node BuildTent() => PictureAsset.New("race/tent");
    [Template("CR_Grandstand")] private static Node BuildGrandstand() => PictureAsset.New("race/grandstand");
}
