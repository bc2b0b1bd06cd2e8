/*
 * Fixes the JSON form of a mod's picture and card collection, which are declared as interfaces.
 * One test writes a mod, compares the exact text and reads it back into the concrete types; the
 * other reads a library entry directly as its own class.
 */
namespace Velmora.Tests;

public class ModJsonTests
{
    private sealed class Mod
    {
        public IModImage? image;
        public IModCardCollection? cards;
    }

    /// <summary>
    /// A second implementation of the interface, used to show that the written form does not depend
    /// on the concrete class.
    /// </summary>
    public sealed class LibraryCards : IModCardCollection
    {
        public string displayName { get; set; } = "";
        public string id { get; set; } = "";
        public string[]? fileNames { get; set; }
        public bool isCustom => true;
        public int size => fileNames?.Length ?? 0;
    }

    [Fact]
    public void Selected_pictures_and_cards_keep_their_stored_form()
    {
        var mod = new Mod
        {
            image = new ModImage { fileName = "cat" },
            cards = new LibraryCards { displayName = "Pets", id = "7" },
        };
        var json = Json.Write(mod);
        // Missing file names are written as an empty array, and the computed size is left out.
        Assert.Equal(
            """{"image":{"fileName":"cat","isCustom":false},"cards":{"displayName":"Pets","fileNames":[],"isCustom":true,"id":"7"}}""",
            json
        );

        // The unset cards vanish from the mod, but a null fileName inside the picture is written
        // out.
        Assert.Equal("""{"image":{"fileName":null,"isCustom":false}}""", Json.Write(new Mod { image = new ModImage() }));

        var read = Json.Read<Mod>(json)!;
        Assert.Equal("cat", Assert.IsType<ModImage>(read.image).fileName);
        // The cards come back as ModCardCollection, not as the LibraryCards that were written.
        Assert.Equal("Pets", Assert.IsType<ModCardCollection>(read.cards).displayName);
        // isCustom is required when a picture is read: without it the read throws and gives no
        // half-filled object.
        Assert.Throws<Newtonsoft.Json.JsonSerializationException>(() => Json.Read<Mod>("""{"image":{"fileName":"cat"}}"""));
    }

    [Fact]
    public void A_library_entry_is_read_completely()
    {
        var entry = Json.Read<LibraryCards>("""{"displayName":"Pets","id":"7","fileNames":["a","b"]}""")!;
        // The size of 2 is not in the JSON; it is counted from the file names.
        Assert.Equal(("Pets", 2), (entry.displayName, entry.size));
    }
}
