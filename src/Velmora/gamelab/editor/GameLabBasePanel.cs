namespace Velmora;

/// <summary>A level editor for any game.</summary>
public abstract class GameLabBasePanel : AppPanel
{
    /// <summary>Whether an uploaded picture becomes the icon of the game, its preview, or both.</summary>
    public enum IconUploadAssignment
    {
        Icon = 0,
        Preview = 5,
        Both = 10,
    }

    /// <summary>Whether a level is ready for duels or publishing. If not, the message and buttons tell the player what to do.</summary>
    /// <param name="queryCallback">Gets 0 for the first button and 1 for the second.</param>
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

    /// <summary>The game that is open in the editor. Setting it makes a copy of the given record.</summary>
    public abstract MinigameDetails? LabGameDetails { get; set; }

    /// <summary>The controls that all editors share.</summary>
    public GameLabPanelControls Controls => field ??= Node.Get<GameLabPanelControls>()!;

    /// <summary>The stock picture of the template.</summary>
    public virtual string DefaultPreviewImageURL => LabGameDetails?.assetId + "Preview.png";
    public virtual bool ContainsCustomImageAsset => LabGameDetails?.ContainsCustomImageAsset == true;

    /// <summary>Builds the page where the player makes the icon and preview of the game.</summary>
    /// <param name="node">As wide as the screen.</param>
    public virtual GameIconCreatorBase BuildIconCreator(Node node) => GameIconCreator_Standard.On(node);

    public abstract void OnClick_Publish();
    public abstract void OnClick_Save();
    public abstract bool HasUnsavedChanges();

    /// <param name="saved">Called after the game was stored. Not called when saving fails.</param>
    public abstract void Save(Action? saved);

    /// <summary>Starts a trial round of the level with its unsaved changes.</summary>
    /// <param name="onPreviewComplete">Gets whether the round was played to its end.</param>
    public abstract void PreviewGame(Action<bool>? onPreviewComplete = null);
}
