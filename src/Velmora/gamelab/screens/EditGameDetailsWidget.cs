using Engine;
using Material.Icons;
using SkiaSharp;

namespace Velmora;

/// <summary>Edits the icon, title and description of a player's game. The caller saves the draft.</summary>
public sealed class EditGameDetailsWidget : Component
{
    private const float FadeTime = 0.25f,
        IconSide = 172,
        DescriptionHeight = 132,
        Gap = 32;

    [Inject]
    private readonly Config _config = null!;

    private readonly List<OpacityGroup> _fadeControlGroups = [];
    private GamePicture _gameIcon = null!;
    private DraftField _title = null!,
        _description = null!;
    private MinigameDetails? _details;

    public string DraftTitle { get; private set; } = "";
    public string DraftDescription { get; private set; } = "";

    public event Action? Edited;

    /// <summary>The node of the icon, to which callers can add buttons.</summary>
    public Node Icon => _gameIcon.Node;

    /// <param name="title">An unsaved draft of the title to continue with. Null for the current title of the game.</param>
    public void Setup(MinigameDetails details, string? title = null, string? description = null)
    {
        _details = details;
        DraftTitle = title ?? details.title ?? "";
        DraftDescription = description ?? details.description ?? "";
        _title.Hint = details.ShownTitle;
        _title.WasLeft = _description.WasLeft = false;
        ShowTitle();
        _description.Show(DraftDescription);
        _gameIcon.Picture = null;
        _gameIcon.Art = MinigameArt.Icon(details, _config);
        _gameIcon.MadeBy("", MinigameArt.RoofOf(details));
    }

    /// <summary>Shows a new picture that was not uploaded yet. The caller owns it.</summary>
    public void SetIconTexture(SKImage texture) => _gameIcon.Picture = texture;

    /// <summary>Also fades out this control while the player edits a text.</summary>
    public void FadeToo(Node control) => _fadeControlGroups.Add(control.GetOrAdd<OpacityGroup>());

    /// <summary>Leaves the field empty for the default title, because the player did not choose it.</summary>
    private void ShowTitle() => _title.Show(_details is { HasDefaultTitle: true } && DraftTitle == _details.title ? "" : DraftTitle);

    private void EndEdit_Title(string title)
    {
        var changed = title.Length > 0 && title != DraftTitle;
        if (changed)
            DraftTitle = title;
        ShowTitle();
        if (!changed)
            return;
        _title.Check();
        Edited?.Invoke();
    }

    private void EndEdit_Description(string description)
    {
        _description.Show(description);
        var changed = description != DraftDescription;
        DraftDescription = description;
        if (description != (_details?.description ?? ""))
            _description.Check();
        if (changed)
            Edited?.Invoke();
    }

    private void FadeControls(Node? edited)
    {
        foreach (var group in _fadeControlGroups)
            group.FadeTo(edited == null || group.Node == edited ? 1 : 0.5f, FadeTime);
    }

    /// <summary>A text field with a warning and a check mark.</summary>
    private sealed class DraftField
    {
        private readonly InputBox _input;
        private readonly Glyph _checkmark;
        private readonly string? _missing;

        public DraftField(
            EditGameDetailsWidget widget,
            Node group,
            string hint,
            float y,
            float height,
            int limit,
            string? missing,
            Action<string> ended
        )
        {
            (Hint, _missing) = (hint, missing);
            var width = group.Box.Size.X;
            _input = group.AddInput(hint, 0, y, width, height);
            _input.Field.Limit = limit;
            _checkmark = _input.Node.Sign(MaterialIconKind.CheckBold, Look.MintText, width - 54, 18, 36);
            _checkmark.Node.On = false;
            // Keep the text clear of the check mark.
            _input.Field.Label.Node.Parent!.Box.InsetMax -= new System.Numerics.Vector2(36, 0);
            widget.FadeToo(group);
            _input.Field.Focused += focused =>
            {
                if (focused)
                    _checkmark.Node.On = false;
                else
                    WasLeft = true;
                Warn();
                widget.FadeControls(focused ? group : null);
                if (!focused)
                    ended(_input.Text.Trim());
            };
        }

        public string Hint { get; set; }

        /// <summary>Whether the player has left the field at least once. The warning about missing text is not shown before.</summary>
        public bool WasLeft { private get; set; }

        public void Show(string text)
        {
            _input.Field.SetSilently(text);
            _checkmark.Node.On = false;
            Warn();
        }

        public void Check()
        {
            _checkmark.Node.On = true;
            _checkmark.Node.Scale = new(0.4f);
            _checkmark.Node.ScaleTo(1, 0.3f).Ease(Ease.OutBack);
        }

        private void Warn()
        {
            var missing = _missing != null && WasLeft && _input.Text.Length == 0 && !_input.Field.HasFocus;
            _input.Field.Placeholder!.Text = missing ? _missing! : Hint;
            _input.Field.Placeholder.Color = missing ? Look.Coral : Look.Hint;
        }
    }

    /// <summary>As wide as the node. The height is 418 with labels above the fields, and 341 without.</summary>
    /// <param name="showWarnings">Whether an empty field shows a warning.</param>
    public static EditGameDetailsWidget On(Node node, bool names, bool showWarnings)
    {
        var width = node.Box.Size.X;
        var widget = node.Add<EditGameDetailsWidget>();
        var icon = node.Put("Icon", 0, 0, IconSide, IconSide);
        widget._gameIcon = GamePicture.On(icon, "");
        widget.FadeToo(icon);
        const float left = IconSide + Gap;
        var title = node.Put("Title", left, names ? -8 : -6, width - left, 120);
        var description = node.Put("Description", 0, names ? 212 : 209, width, names ? 206 : DescriptionHeight);
        if (names)
        {
            title.Text("Title", TextStyle.Label, 4, 0, 300, 30).Tone(Look.Mist);
            description.Text("Description", TextStyle.Label, 4, 0, 300, 30).Tone(Look.Mist);
        }
        var top = names ? 42 : 0;
        widget._title = new(
            widget,
            title,
            "Title",
            top,
            72,
            Limits.GameTitle.Typed,
            showWarnings ? "Missing title!" : null,
            widget.EndEdit_Title
        );
        widget._description = new(
            widget,
            description,
            "What is it about?",
            top,
            names ? 164 : DescriptionHeight,
            Limits.GameDescription.Typed,
            showWarnings ? "Missing description!" : null,
            widget.EndEdit_Description
        );
        return widget;
    }
}
