namespace Velmora;

/// <summary>A level editor, whatever game it is for.</summary>
public abstract class GameLabBasePanel : AppPanel
{
    /// <summary>Which address of the game an uploaded picture becomes.</summary>
    public enum IconUploadAssignment
    {
        Icon = 0,
        Preview = 5,
        Both = 10,
    }

    /// <summary>Whether a level is ready for others, and if not, what would help.</summary>
    /// <param name="queryCallback">Gets 0 for the first button, 1 for the second.</param>
    public sealed record AllowActionResponse(
        bool isAllowed = true,
        string message = "",
        string buttonTitleOne = "",
        string buttonTitleTwo = "",
        Action<int>? queryCallback = null
    );

    public const string Full = "It is full: take something away first";

    public override string AnalyticsName => GetType().Name;
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    /// <summary>The game that is edited: a copy of the record that was given.</summary>
    public abstract MinigameDetails? LabGameDetails { get; set; }

    /// <summary>The parts that every editor has.</summary>
    public GameLabPanelControls Controls => field ??= Node.Get<GameLabPanelControls>()!;

    /// <summary>The stock picture of the template.</summary>
    public virtual string DefaultPreviewImageURL => LabGameDetails?.assetId + "Preview.png";
    public virtual bool ContainsCustomImageAsset => LabGameDetails?.ContainsCustomImageAsset == true;

    /// <summary>Where the player makes the pictures of the game. Called while the page is built.</summary>
    /// <param name="node">As wide as the screen.</param>
    public virtual GameIconCreatorBase BuildIconCreator(Node node) => GameIconCreator_Standard.On(node);

    public abstract void OnClick_Publish();
    public abstract void OnClick_Save();
    public abstract bool HasUnsavedChanges();

    /// <param name="saved">Called when the game is stored; not when that failed.</param>
    public abstract void Save(Action? saved);

    /// <summary>Plays the level as it stands.</summary>
    /// <param name="onPreviewComplete">Whether it was played to its end.</param>
    public abstract void PreviewGame(Action<bool>? onPreviewComplete = null);
}
