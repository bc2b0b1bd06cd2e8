using SkiaSharp;

namespace Velmora;

/// <summary>Saves a game, and handles what needs a saved game: duels, publishing and closing the editor.</summary>
public abstract partial class GameLabPanel<T>
{
    private const float ShortestSaving = 1;
    private const int Around = 100;

    private Error? _whyNoUpload;

    private const string NotSaved = "Your game could not be saved.";
    private const string NowItsOwn =
        "This game was changed or deleted on another device.\n\nWhat you have built here is saved as a game of its own.";
    private const string Changed = "You have made changes to your game.\n\n";

    // ---- saving

    public override void OnClick_Save() => Save(null);

    public override void Save(Action? saved)
    {
        UpdateConfig(false);
        SaveThen(saved);
    }

    /// <param name="next">Called after a successful save, unless the editor was closed or opened another game meanwhile.</param>
    /// <param name="silent">Hides "Saving..." as soon as the save is finished, without a minimum time.</param>
    private async void SaveThen(Action? next, bool silent = false)
    {
        if (_draft is not { } draft || !await App.Host.Promise(SaveUpdates(draft, silent)) || draft != _draft)
            return;
        ShowWhetherSaved();
        // Stay in the editor while a chosen picture is not uploaded yet. Leaving would lose it.
        if (!_gameInfoPanel.HasModifiedTextures)
            next?.Invoke();
    }

    /// <summary>Returns false and tells the player when the game could not be saved. The changes then stay in the editor.</summary>
    private async Task<bool> SaveUpdates(LevelDraft<T> draft, bool silent)
    {
        var game = draft.Game;
        Controls.Block("Saving...");
        _whyNoUpload = null;
        var picturesUploaded = await UploadPictures(game);
        var serverIsThere = picturesUploaded || await IsServerThere();
        var state = game.state;
        game.state = !RequiresPreview || draft.IsCompleted ? MinigameState.Complete : MinigameState.Saved;
        if (game.state == MinigameState.Complete && serverIsThere && !await UploadDefaultPictures(draft))
            (picturesUploaded, serverIsThere) = (false, await IsServerThere());

        var shortest = silent ? Task.CompletedTask : Task.Delay(TimeSpan.FromSeconds(ShortestSaving), App.Timers);
        Error? why = null;
        var stored = serverIsThere ? await _gameLabManager.SaveGame(game, reason => why = reason) : null;
        await shortest;
        if (stored == null)
        {
            game.state = state;
        }
        else
        {
            if (stored.key != game.key)
                _signalBus.Fire(new AlertSignal(NowItsOwn) { Mood = Mood.Glad });
            draft.MarkSaved(stored);
        }
        if (stored == null || !silent)
            Controls.Unblock();
        if (stored == null)
        {
            _signalBus.Fire(
                new AlertSignal(
                    Refusals.WhyNot(why, NotSaved + "\nIt is still here: please try again.", NotSaved),
                    referenceCallback: alert => alert.Explain(why)
                )
            );
        }
        else if (!picturesUploaded)
        {
            TellOfUploadError();
        }
        return stored != null;
    }

    /// <summary>
    /// Whether the server still answers after an upload has failed. On a slow connection the level may still fit through without its
    /// pictures.
    /// </summary>
    private async Task<bool> IsServerThere() => await _service.GetToken() != null;

    // ---- pictures of the game

    /// <summary>Uploads the pictures that the player has chosen. If that fails, they stay chosen for the next save.</summary>
    private async Task<bool> UploadPictures(MinigameDetails game)
    {
        var (icon, preview) = (_gameInfoPanel.ModifiedIconTexture, _gameInfoPanel.ModifiedPreviewTexture);
        var uploaded = await UploadBoth(game, icon, preview);
        if (!uploaded)
            return false;
        if (icon != null)
            game.iconIsChosen = true;
        if (preview != null)
            game.previewIsChosen = true;
        _gameInfoPanel.ClearModifiedTextures();
        return true;
    }

    /// <summary>Uploads automatic pictures of the current level for a complete game, where the player has chosen none.</summary>
    private async Task<bool> UploadDefaultPictures(LevelDraft<T> draft)
    {
        var game = draft.Game;
        var noIcon = IsStock(game.iconUrl) || game.iconIsChosen == false && !draft.IsPictured;
        var noPreview =
            string.IsNullOrEmpty(game.previewImageUrl)
            || game.previewImageUrl == DefaultPreviewImageURL
            || game.previewIsChosen == false && !draft.IsPictured;
        if (!noIcon && !noPreview)
            return true;
        var made = new TaskCompletionSource<(SKImage?, SKImage?)>();
        _gameInfoPanel.GetDefaultTextures((icon, preview) => made.SetResult((icon, preview)));
        var (icon, preview) = await made.Task;
        // The level has changed since the last trial round, so take a new picture of it.
        if ((preview == null || !draft.IsTried) && PictureOfLevel() is { } picture)
            (icon, preview) = (GameIconCreatorBase.GenerateCroppedTexture(picture), picture.screenshotTexture);
        (icon, preview) = (noIcon ? icon : null, noPreview ? preview : null);
        if (!await UploadBoth(game, icon, preview))
            return false;
        if (icon != null)
            game.iconIsChosen = false;
        if (preview != null)
            game.previewIsChosen = false;
        if (icon != null || preview != null)
            draft.MarkPictured();
        return true;

        bool IsStock(string? picture) =>
            game.assetId is { } template && picture?.Contains(template, StringComparison.OrdinalIgnoreCase) == true;
    }

    /// <summary>A picture of the level as it is now, for games that can be complete without a trial round. Null by default.</summary>
    protected virtual MinigameScreenshot? PictureOfLevel() => null;

    private async Task<bool> UploadBoth(MinigameDetails game, SKImage? icon, SKImage? preview)
    {
        var uploads = new List<Task<bool>>();
        var use = icon == preview ? IconUploadAssignment.Both : IconUploadAssignment.Icon;
        if (icon != null)
            uploads.Add(UploadAndSetIcon(game, icon, use));
        if (preview != null && preview != icon)
            uploads.Add(UploadAndSetIcon(game, preview, IconUploadAssignment.Preview));
        return (await Task.WhenAll(uploads)).All(uploaded => uploaded);
    }

    /// <summary>Returns false when the upload failed. The game then keeps its old picture.</summary>
    protected virtual async Task<bool> UploadAndSetIcon(MinigameDetails game, SKImage picture, IconUploadAssignment assignment)
    {
        var (file, ending) = await Task.Run(() => PhotoFile.Encode(picture));
        var stored = await _pictureUpload.Send(HardConfig.Current.iconUploadPreset, game.key + ending, file, why => _whyNoUpload = why);
        if (stored == null)
            return false;
        if (assignment != IconUploadAssignment.Preview)
            game.iconUrl = stored.Id + ".png";
        if (assignment != IconUploadAssignment.Icon)
            game.previewImageUrl = stored.Id + ".png";
        return true;
    }

    private void TellOfUploadError() =>
        _signalBus.Fire(
            new QueryAlertSignal(
                Refusals.WhyNot(_whyNoUpload, "Upload error.\nTry again later", "Upload error."),
                "Close",
                "",
                _ =>
                {
                    if (_displayManager.CurrentPanel == this && !HasUnsavedChanges())
                        ExitPanel();
                },
                popup => popup.Explain(_whyNoUpload)
            )
        );

    // ---- duels

    public void OnClick_StartDuel()
    {
        if (_gameLabDetails is not { } game)
            return;
        if (MeetsDuelRequirements() is { isAllowed: false } refusal)
        {
            _signalBus.Fire(
                new QueryAlertSignal(
                    refusal.message,
                    refusal.buttonTitleOne,
                    refusal.buttonTitleTwo,
                    refusal.queryCallback,
                    popup => popup.SetDismissable()
                )
            );
            return;
        }
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "GameLab" });
        _displayManager.PushGeneric<PvpGameConfigPanel>().MiniGameKey = game.key;
    }

    /// <summary>An override checks its own level first and then calls the base.</summary>
    protected virtual AllowActionResponse MeetsDuelRequirements() =>
        HasUnsavedChanges() ? SaveFirst("<b>Save</b> your game to enable Matches.", OnClick_StartDuel) : new();

    private AllowActionResponse SaveFirst(string help, Action next) =>
        new(
            false,
            Changed + help,
            "Save",
            "Cancel",
            response =>
            {
                if (response == 0)
                    SaveThen(next);
            }
        );

    // ---- publishing

    public override void OnClick_Publish()
    {
        if (_draft == null)
            return;
        if (MeetsPublishRequirements() is { isAllowed: false } refusal)
        {
            _displayManager
                .OpenPopup<GameLabAlertPopup>()
                .Init(refusal.message, refusal.buttonTitleOne, refusal.buttonTitleTwo, refusal.queryCallback);
            return;
        }
        _workspace.OpenToolPanel(_gameInfoPanel);
        Frames.EndOfNext(_gameInfoPanel.OpenPublishGroup);
    }

    /// <summary>An override checks its own level first and then calls the base.</summary>
    protected virtual AllowActionResponse MeetsPublishRequirements()
    {
        var unsaved = HasUnsavedChanges();
        var draft = _draft!;
        if (!RequiresPreview || draft.IsCompleted || draft.Game.state == MinigameState.Complete)
            return unsaved ? SaveFirst("<b>Save</b> your game to enable Publishing.", OnClick_Publish) : new();
        LogDifference(draft.Level);
        return new(
            false,
            Changed + "<b>Play</b> & <b>Save</b> your game to enable Publishing.",
            "Play & Save",
            "Cancel",
            response =>
            {
                if (response != 0)
                    return;
                PreviewGame(completed =>
                {
                    if (completed)
                        Run(SaveWhenSetUp(OnClick_Publish));
                });
            }
        );
    }

    private IEnumerator<Wait> SaveWhenSetUp(Action next)
    {
        yield return Wait.Until(() => _setupComplete);
        Save(next);
    }

    private void LogDifference(string config)
    {
        if (_completedConfig.Length == 0)
        {
            Log.Info("No Completed Config!!!");
            return;
        }
        var at = config.AsSpan().CommonPrefixLength(_completedConfig);
        var (from, to) = (Math.Max(0, at - Around), Math.Min(at + Around, Math.Min(config.Length, _completedConfig.Length)));
        Log.Info($"Configs don't match!!! Detecting differences\nConfigA: {config[from..to]}\nConfigB: {_completedConfig[from..to]}");
    }

    // ---- leaving

    private void ConfirmAndExit(Action exit)
    {
        // Don't ask about a level whose setup failed, or one that was left for later and not changed now.
        if (!_setupComplete || HasUnsavedChanges() && IsAsLeft)
            KeepAndLeave();
        else if (HasUnsavedChanges())
            _displayManager.OpenPopup<SaveChangesPopup>().Init(() => SaveThen(exit), KeepAndLeave, exit);
        // The player completed the level after the last save, so store the game as complete.
        else if (_completedConfig.Length > 0 && _gameLabDetails is { state: not MinigameState.Complete })
            SaveThen(exit, silent: true);
        else
            exit();
    }

    /// <summary>Whether the game was left for later and has not changed since. Completing a trial round counts as a change.</summary>
    private bool IsAsLeft =>
        _draft is { IsAsLeft: true } draft && !_gameInfoPanel.HasModifiedTextures && !(RequiresPreview && draft.IsCompleted);

    private void ExitPanel()
    {
        _draft?.Discard();
        Leave();
    }

    // Keep the draft on this device. The player may have to delete another game first, and can do that only outside the editor.
    private void KeepAndLeave()
    {
        UpdateConfig(false);
        _draft?.LeaveForLater();
        Leave();
    }

    private void Leave()
    {
        _draft = null;
        _gameInfoPanel.DestroyTextureOptions();
        _displayManager.Pop();
    }
}
