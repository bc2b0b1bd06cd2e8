using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>A carousel of stock portraits. The one in the middle is selected.</summary>
public sealed class BrowseStockPhotoWidget : Component, IDrag
{
    private const float Step = 536,
        SlideTime = 0.5f,
        ShortestSwipe = 5;

    [Inject]
    private readonly Config _config = null!;

    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    private readonly List<Avatar> _textureContainers = [];
    private bool _sliding;
    private int _index = -1;

    /// <summary>Content keys of the portraits.</summary>
    public List<string> profileStockIcons { get; } = [];

    /// <summary>URL of the selected portrait, or null before the first one is shown.</summary>
    public string? selectedURL => _index < 0 ? null : GetStockPhotoURL(_index);

    private int Middle => (_textureContainers.Count - 1) / 2;

    protected override void OnShow()
    {
        _index = -1;
        _sliding = false;
        ShowNextStockPhoto(1);
    }

    public void OnDrag(PointerEvent e)
    {
        var movement = e.Delta;
        if (movement.Length() < ShortestSwipe || MathF.Abs(movement.X) < MathF.Abs(movement.Y) / 2)
            return;
        ShowNextStockPhoto(movement.X > 0 ? -1 : 1);
    }

    public void ShowNextStockPhoto(int dir)
    {
        if (_sliding || profileStockIcons.Count == 0)
            return;
        _soundManager?.PlayOneShot("photoSlide");
        if (_index < 0)
            _index = Random.Shared.Next(profileStockIcons.Count);
        for (var i = 0; i < _textureContainers.Count; i++)
            SlidePhoto(_textureContainers[i], _index + i - Middle, dir, i == Middle);
        _index = Wrap(_index + dir);
    }

    private void SlidePhoto(Avatar container, int photoIndex, int dir, bool selected)
    {
        _sliding = true;
        var node = container.Node;
        var group = node.Get<OpacityGroup>()!;
        Tweens.KillAll(node);
        group.Alpha = 0.5f;
        node.Scale = new(0.8f);
        container.Picture = profileStockIcons[Wrap(photoIndex + dir)];
        node.Position = new(Step * dir, 0);
        node.MoveXTo(0, SlideTime).Ease(Ease.Out(Ease.Elastic(0.3f, 0.5f))).OnEnd(() => _sliding = false);
        if (!selected)
            return;
        node.ScaleTo(1, 0.3f);
        group.FadeTo(1, 0.3f);
    }

    private int Wrap(int index) => (index % profileStockIcons.Count + profileStockIcons.Count) % profileStockIcons.Count;

    public string GetStockPhotoURL(int id) => _config.StockPhotoURL(profileStockIcons[Wrap(id)]);

    /// <summary>Builds three portraits side by side. The outer two are partly hidden.</summary>
    public static BrowseStockPhotoWidget On(Node node)
    {
        node.Add<TapArea>();
        var widget = node.Add<BrowseStockPhotoWidget>();
        const float side = 560;
        var size = node.Box.Size;
        for (var i = 0; i < 3; i++)
        {
            var photo = node.Put("Photo", (size.X - side) / 2 + (i - 1) * Step, (size.Y - side) / 2, side, side);
            photo.Add<TapArea>();
            var (tap, offset) = (photo.Add<ClickReaction>(), i - 1);
            (tap.Scaled, tap.PulseOnClick, tap.ClickSound) = (photo, false, "");
            // Slide an inner node: a button stops the animations of its own node when it appears.
            var slide = photo.Fill("Slide");
            slide.Add<OpacityGroup>();
            widget._textureContainers.Add(Avatar.On(slide, "avatars/default-player"));
            tap.Clicked += () =>
            {
                if (offset != 0)
                    widget.ShowNextStockPhoto(offset);
            };
        }
        node.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Light, 11, size.Y / 2 - 36).Clicked += () =>
            widget.ShowNextStockPhoto(-1);
        node.AddIconButton(MaterialIconKind.ChevronRight, ButtonKind.Light, size.X - 83, size.Y / 2 - 36).Clicked += () =>
            widget.ShowNextStockPhoto(1);
        return widget;
    }
}
