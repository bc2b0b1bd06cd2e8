using System.Diagnostics;
using Engine;
using SkiaSharp;
using Velmora;
using Velmora.Gallery;
using Velmora.Tests;

// Shows single screens, widgets, popups and games:
//   list                               lists all exhibits
//   show NAME [opengl]                 opens an exhibit in a window; "opengl" uses OpenGL even without graphics hardware
//   png NAME [FILE] [SCALE] [SECONDS]  saves a picture of it, this many seconds after it has loaded
//   film NAME [FILE] [SECONDS] [FROM]  saves twelve pictures of its motion, side by side
//   all [FOLDER] [FILTER]              saves a picture of each exhibit, and a sheet with all of them
//   read [FILTER]                      lists text that is too small or has too little contrast
//   names [FILTER] [KIND] [FOLDER]     lists what no longer fits with long or foreign names, or with large numbers
//   levels                             converts the drawn levels and writes them into the records of their games
return args switch
{
    ["list", ..] => List(),
    ["show", var name, ..] => Show(name, anyOpenGl: args is [.., "opengl"]),
    ["png", var name, ..] => Png(
        name,
        args.ElementAtOrDefault(2) ?? "out/gallery/" + name.Replace('/', '-') + ".png",
        float.Parse(args.ElementAtOrDefault(3) ?? "1"),
        double.Parse(args.ElementAtOrDefault(4) ?? "0")
    ),
    ["film", var name, ..] => Film(
        name,
        args.ElementAtOrDefault(2) ?? "out/gallery/" + name.Replace('/', '-') + "-film.png",
        double.Parse(args.ElementAtOrDefault(3) ?? "0.6"),
        double.Parse(args.ElementAtOrDefault(4) ?? "0")
    ),
    ["all", ..] => All(args.ElementAtOrDefault(1) ?? "out/gallery", args.ElementAtOrDefault(2) ?? ""),
    ["read", ..] => Read(args.ElementAtOrDefault(1) ?? ""),
    ["names", ..] => Names(args.ElementAtOrDefault(1) ?? "", args.ElementAtOrDefault(2), args.ElementAtOrDefault(3)),
    ["levels"] => WriteLevels(),
    _ => Help(),
};

static int WriteLevels()
{
    foreach (var drawing in Directory.EnumerateFiles("tools/Gallery/levels"))
    {
        Change(
            "minigamesInventory/" + Path.GetFileNameWithoutExtension(drawing),
            record => record["gameConfigs"] = new Newtonsoft.Json.Linq.JObject { ["Easy"] = Level(record, drawing) }
        );
    }

    // "racing-field" is the theme "field" of the template "racing".
    foreach (var drawing in Directory.EnumerateFiles("tools/Gallery/levels/themes"))
    {
        var name = Path.GetFileNameWithoutExtension(drawing).Split('-', 2);
        Change(
            "gamelab/" + name[0],
            record => record["themes"]!.First(theme => (string?)theme["id"] == name[1])["config"] = Level(record, drawing)
        );
    }
    return 0;

    static void Change(string name, Action<Newtonsoft.Json.Linq.JObject> change)
    {
        var file = $"content/records/{name}.json";
        var record = Newtonsoft.Json.Linq.JObject.Parse(File.ReadAllText(file));
        change(record);
        File.WriteAllText(file, record + "\n");
        Console.WriteLine(file);
    }

    static string Level(Newtonsoft.Json.Linq.JObject record, string drawing) =>
        DrawnLevelAttribute.Read((string)record["assetId"]!, File.ReadAllText(drawing));
}

static int Help()
{
    Console.WriteLine(
        "gallery list | show NAME [opengl] | png NAME [FILE] [SCALE] [SECONDS] | film NAME [FILE] [SECONDS] [FROM]"
            + " | all [FOLDER] [FILTER] | read [FILTER] | names [FILTER] [KIND] [FOLDER] | levels"
    );
    return 2;
}

static int List()
{
    foreach (var name in Exhibits.All.Keys)
        Console.WriteLine(name);
    return 0;
}

static AppHost Build(Exhibits.Entry entry)
{
    var host = new AppHost();
    CorvantaFrameworkInstaller.NameInlineSprites();
    // Reset the wallet, because it keeps its values from the previous exhibit.
    foreach (var currency in Wallet.Shown)
        (currency.PendingAmount, currency.LastServerValue) = (0, 0);
    var screen = new Node("Screen");
    screen.Box.Size = new(Look.Width, Look.Height);
    var page = screen.Fill("Page");
    entry.Build(page);
    // Give pictures that load on other threads a moment, so that they are there in the first frame.
    Thread.Sleep(50);
    return host;
}

static void Load(AppHost host)
{
    WaitForOthers(host);
    if (!EditorLoads())
        return;
    host.StepWhileWaiting(() => !EditorLoads());
    // The editor has opened. Wait for the animations that start now.
    host.StepFor(1.5);
    WaitForOthers(host);

    static bool EditorLoads() => App.Scenes.All<GameLabPanelControls>().Any(editor => editor.Node.Find("Blocker")!.On);
}

// Waits in real time until the other threads have had nothing to load for a while. Gives up after six seconds.
static void WaitForOthers(AppHost host)
{
    var (done, quiet) = (-1L, 0);
    for (var watch = Stopwatch.StartNew(); quiet < 20 && watch.Elapsed.TotalSeconds < 6; host.Step())
    {
        Thread.Sleep(15);
        var now = ThreadPool.CompletedWorkItemCount;
        quiet = now == done && !App.Content.Loads && ThreadPool.PendingWorkItemCount == 0 ? quiet + 1 : 0;
        done = now;
    }
}

static Exhibits.Entry? Find(string name)
{
    if (Exhibits.All.TryGetValue(name, out var entry))
        return entry;
    Console.Error.WriteLine($"There is no '{name}'. 'list' names what there is.");
    return null;
}

static int Show(string name, bool anyOpenGl)
{
    if (Find(name) is not { } entry)
        return 1;
    Exhibits.Live = true;
    using var host = Build(entry);
    new GameWindow(
        host,
        new WindowOptions
        {
            Title = name,
            Surround = "surround",
            Icon = "appicon",
            AnyOpenGl = anyOpenGl,
        }
    ).Run();
    return 0;
}

static int Png(string name, string file, float scale, double later = 0)
{
    if (Find(name) is not { } entry)
        return 1;
    using var host = Build(entry);
    host.StepFor(entry.After);
    Load(host);
    host.StepFor(later);
    Renderer.SavePng(file, scale);
    Console.WriteLine(file);
    return 0;
}

static int Film(string name, string file, double seconds, double from)
{
    const int pictures = 12,
        columns = 6,
        width = 300,
        height = 616,
        gap = 6;
    if (Find(name) is not { } entry)
        return 1;
    using var host = Build(entry);
    using var film = SKSurface.Create(new SKImageInfo(columns * (width + gap), pictures / columns * (height + gap)));
    if (from > 0)
    {
        Load(host);
        host.StepFor(from);
    }
    for (var i = 0; i < pictures; i++)
    {
        host.StepFor(seconds / pictures);
        Renderer.SavePng(file, 0.4f);
        using var picture = SKImage.FromEncodedData(file);
        film.Canvas.DrawImage(
            picture,
            i % columns * (width + gap),
            i / columns * (height + gap),
            new SKSamplingOptions(SKFilterMode.Linear)
        );
    }
    using var image = film.Snapshot();
    using var data = image.Encode(SKEncodedImageFormat.Png, 90);
    File.WriteAllBytes(file, data.ToArray());
    Console.WriteLine(file);
    return 0;
}

static int Read(string filter)
{
    foreach (var (name, entry) in Exhibits.All.Where(exhibit => exhibit.Key.Contains(filter)))
    {
        using var host = Build(entry);
        host.StepFor(entry.After);
        Load(host);
        foreach (var text in Legibility.Find())
            Console.WriteLine($"{name}: {text}");
    }
    return 0;
}

static int Names(string filter, string? only, string? folder)
{
    foreach (var (name, entry) in Exhibits.All.Where(exhibit => exhibit.Key.Contains(filter)))
    {
        var usual = Find(null).Select(found => found.Where).ToHashSet();
        foreach (var kind in OddNames.Kinds.Keys.Where(kind => only == null || kind == only))
        {
            foreach (var (_, what) in Find(kind).Where(found => !usual.Contains(found.Where)))
                Console.WriteLine($"{name}, {kind}: {what}");
        }

        List<(string Where, string What)> Find(string? kind)
        {
            OddNames.Use(kind);
            using var host = Build(entry);
            if (kind == OddNames.Counts)
                Wallet.Coins.LastServerValue = Wallet.Gems.LastServerValue = Wallet.Replays.LastServerValue = 9_999_999;
            host.StepFor(entry.After + 1);
            Load(host);
            if (kind != null && folder != null)
                Renderer.SavePng(Path.Combine(folder, $"{name.Replace('/', '-')}-{kind}.png"), 1);
            return [.. OddNames.Find().Distinct()];
        }
    }
    return 0;
}

static int All(string folder, string filter)
{
    const int columns = 6,
        width = 250,
        height = 514,
        gap = 12,
        title = 22;
    var names = Exhibits.All.Keys.Where(name => name.Contains(filter)).ToList();
    if (names.Count == 0)
        return 1;
    using var sheet = SKSurface.Create(
        new SKImageInfo(columns * (width + gap) + gap, (names.Count + columns - 1) / columns * (height + gap + title) + gap)
    );
    sheet.Canvas.Clear(new SKColor(30, 32, 60));
    using var font = new SKFont(Fonts.Get(Face.Bold), 13);
    using var ink = new SKPaint { Color = SKColors.White, IsAntialias = true };
    for (var i = 0; i < names.Count; i++)
    {
        var file = Path.Combine(folder, names[i].Replace('/', '-') + ".png");
        Png(names[i], file, 1);
        using var picture = SKImage.FromEncodedData(file);
        var x = gap + i % columns * (width + gap);
        var y = gap + i / columns * (height + gap + title);
        sheet.Canvas.DrawText(names[i], x, y + 14, SKTextAlign.Left, font, ink);
        sheet.Canvas.DrawImage(
            picture,
            new SKRect(x, y + title, x + width, y + title + height),
            new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear)
        );
    }
    using var image = sheet.Snapshot();
    using var data = image.Encode(SKEncodedImageFormat.Png, 90);
    File.WriteAllBytes(Path.Combine(folder, "sheet.png"), data.ToArray());
    return 0;
}
