using Material.Icons;
using SkiaSharp;

namespace Velmora;

/// <summary>A file browser for pictures on this computer.</summary>
[Screen("Other")]
public sealed class PictureFilesPopup : Popup
{
    private const float Top = 116,
        Bottom = 30,
        MaxHeight = 1240;
    private const int MinRows = 2;
    private const double UntilItWaits = 0.2;

    private PictureFileList _list = null!;
    private Label _title = null!;
    private Node _nothing = null!,
        _loading = null!;
    private Latest _latest = null!;
    private RaisedButton _upButton = null!;
    private Action<string>? _onPicked;
    private Action? _onDenied;
    private string _folder = "";
    private float _height;

    private static string Start =>
        Environment.GetFolderPath(Environment.SpecialFolder.MyPictures) is { Length: > 0 } pictures && Directory.Exists(pictures)
            ? pictures
            : Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);

    /// <param name="onPicked">Receives the path of the file; empty when the player chose none.</param>
    /// <param name="onDenied">Called when the pictures may not be read.</param>
    public void Pick(Action<string> onPicked, Action onDenied)
    {
        (_onPicked, _onDenied, _height) = (onPicked, onDenied, 0);
        // The last folder may have been on a drive that is gone.
        Go(() => Directory.Exists(_folder) ? _folder : Start);
    }

    protected override void OnStart()
    {
        base.OnStart();
        _upButton.Clicked += () => Go(() => Path.GetDirectoryName(_folder) ?? (OperatingSystem.IsWindows() ? Drives : _folder));
    }

    // In place of a folder: the list of drives, on systems that have several.
    private const string Drives = "";

    /// <summary>Opens a folder. A network drive can take long to answer, and the player may open another folder meanwhile.</summary>
    private async void Go(Func<string> find)
    {
        var token = _latest.Begin();
        var finding = Task.Run(() =>
        {
            var folder = find();
            return (folder, Entries(folder));
        });
        // Most folders open at once, and a loading sign would only flicker.
        await Task.WhenAny(finding, Task.Delay(TimeSpan.FromSeconds(UntilItWaits), App.Timers));
        if (token.Stale)
            return;
        _loading.On = !finding.IsCompleted;
        _list.Node.On = _nothing.On = false;
        try
        {
            var (folder, entries) = await finding;
            if (!token.Stale)
                Show(folder, entries);
        }
        catch (Exception e) when (e is UnauthorizedAccessException or IOException)
        {
            Log.Warn($"A folder of pictures cannot be read: {e.Message}");
            if (!token.Stale)
                Finish(_onDenied);
        }
    }

    private static List<PictureFile> Entries(string folder)
    {
        if (folder == Drives)
        {
            var ready = DriveInfo.GetDrives().Where(drive => drive.IsReady);
            return [.. ready.Select(drive => new PictureFile(drive.RootDirectory.FullName, true))];
        }
        var visible = new DirectoryInfo(folder)
            .EnumerateFileSystemInfos()
            .Where(entry => !entry.Name.StartsWith('.') && !entry.Attributes.HasFlag(FileAttributes.Hidden))
            .ToList();
        return
        [
            .. visible
                .OfType<DirectoryInfo>()
                .OrderBy(entry => entry.Name, StringComparer.CurrentCultureIgnoreCase)
                .Select(entry => new PictureFile(entry.FullName, true)),
            .. visible
                .OfType<FileInfo>()
                .Where(file => PhotoFile.Is(file.Name))
                .OrderByDescending(file => file.LastWriteTimeUtc)
                .Select(file => new PictureFile(file.FullName, false)),
        ];
    }

    /// <summary>The name of a file or folder. A drive has none, so its path is used.</summary>
    internal static string NameOf(string path) => Path.GetFileName(path) is { Length: > 0 } name ? name : path;

    private void Show(string folder, List<PictureFile> entries)
    {
        _folder = folder;
        _title.Text = folder == Drives ? "Drives" : NameOf(folder);
        (_loading.On, _list.Node.On) = (false, true);
        _nothing.On = entries.Count == 0;
        Grow(HeightOf((entries.Count + PictureFileList.Columns - 1) / PictureFileList.Columns));
        _list.Init(entries, Choose);
        _list.ScrollRect!.Offset = default;
    }

    private static float HeightOf(int rows) => MathF.Min(MaxHeight, Top + Math.Max(MinRows, rows) * PictureFileList.RowStep + Bottom);

    /// <summary>
    /// Makes the popup as high as its rows need. It never shrinks while open: the button for the parent folder would move away from the
    /// finger.
    /// </summary>
    private void Grow(float height)
    {
        if (height <= _height)
            return;
        _height = height;
        _chrome.Node.Box.Size = _chrome.Node.Box.Size with { Y = height };
        _list.Node.At(25, Top, 600, height - Top - Bottom);
        _nothing.At(25, (height + Top - _nothing.Box.Size.Y) / 2, 600, _nothing.Box.Size.Y);
    }

    private void Choose(PictureFile file)
    {
        if (file.IsFolder)
        {
            Go(() => file.Path);
        }
        else
        {
            var picked = _onPicked;
            Finish(() => picked?.Invoke(file.Path));
        }
    }

    private void Finish(Action? then)
    {
        _onPicked = null;
        _onDenied = null;
        Close(true, then);
    }

    // For a popup that is closed without a choice.
    protected internal override void OnCloseComplete()
    {
        base.OnCloseComplete();
        var picked = _onPicked;
        _onPicked = null;
        picked?.Invoke("");
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<PictureFilesPopup>(MaxHeight, out var card);
        popup._openType = OpenType.Push;
        popup.AddClose();
        popup._upButton = card.AddIconButton(MaterialIconKind.ArrowUpBold, ButtonKind.Secondary, 32, 32, 64);
        popup._title = card.Text("", TextStyle.Head, 112, 36, 460, 56).OneLine();
        popup._list = PictureFileList.On(card.Put("Files", 25, Top, 600, MaxHeight - Top - Bottom));
        popup._nothing = card.Put("Nothing", 25, 360, 600, 356);
        popup._nothing.AddEmpty("critters/owl", "No pictures here", "The arrow at the top leads to the other folders.", height: 356);
        popup._loading = card.Put("Loading", 25, Top, 600, 400);
        popup._loading.AddLoading();
        popup._latest = new Latest(popup);
        popup.Grow(HeightOf(MinRows));
        return popup.Node;
    }
}

public sealed record PictureFile(string Path, bool IsFolder);

public sealed class PictureFileList : InfiniteList<PictureFile, PictureFileItem>
{
    public const int Columns = 3;
    public const float RowStep = PictureFileItem.Height + Gap;
    private const float Gap = 12;

    public static PictureFileList On(Node node)
    {
        var grid = node.AddScrolling<InfiniteGridLayoutGroup>();
        grid.cellSize = new(PictureFileItem.Side, PictureFileItem.Height);
        grid.spacing = new(Gap, Gap);
        grid.padding = new(10, 10, 4, 20);
        return node.Add<PictureFileList>();
    }
}

/// <summary>A folder, or a picture as thumbnail.</summary>
public sealed class PictureFileItem : InfiniteListItem<PictureFile>
{
    public const float Side = 184,
        Height = 224;
    private const int Pixels = 256;

    /// <summary>
    /// Only one at a time: decoding a photo may take a quarter of a gigabyte, and a page of them would run out of memory.
    /// </summary>
    private static readonly SemaphoreSlim Reading = new(1);

    [WidgetPool("Other/PictureFile")]
    public sealed class Factory : WidgetFactory<PictureFileItem>;

    private TexturePicture _picture = null!;
    private Glyph _sign = null!;
    private Label _name = null!;
    private Latest _latest = null!;

    public override async void Refresh()
    {
        Drop();
        if (Data is not var (path, folder))
            return;
        _name.Text = PictureFilesPopup.NameOf(path);
        _sign.Kind = folder ? MaterialIconKind.Folder : MaterialIconKind.Image;
        _sign.Color = folder ? Look.Gold : Look.Cream;
        if (folder)
            return;
        var token = _latest.Begin();
        await Reading.WaitAsync();
        SKImage? image = null;
        try
        {
            // The player may have scrolled past this picture while it waited.
            if (!token.Stale)
                image = await Task.Run(() => PhotoFile.Load(path, Pixels));
        }
        finally
        {
            Reading.Release();
        }
        if (token.Stale)
            image?.Dispose();
        else
            _picture.Image = image;
    }

    private void Drop()
    {
        _latest.Dispose();
        var shown = _picture.Image;
        _picture.Image = null;
        shown?.Dispose();
    }

    public override void Reset()
    {
        base.Reset();
        Drop();
    }

    [Template("Injected/Widgets/Other/PictureFile")]
    private static Node Build()
    {
        var node = new Node("PictureFile");
        node.Box.Size = new(Side, Height);
        // The name below the picture can be tapped too.
        node.Add<TapArea>();
        var item = node.Add<PictureFileItem>();
        item._latest = new Latest(item);
        var cell = node.Put("Cell", 0, 0, Side, Side);
        cell.AddBox(Styles.OwnRow);
        item._sign = cell.Sign(MaterialIconKind.Image, Look.Cream, 52, 52, 80);
        var window = cell.Fill("Window");
        window.Add<Mask>().Corner = 24;
        item._picture = window.Fill("Picture").Add<TexturePicture>();
        (item._picture.Cover, item._picture.Hits) = (true, false);
        item._name = node.Text("", TextStyle.Small, 4, Side + 6, Side - 8, 28, Align.Middle).OneLine();
        return node;
    }
}
