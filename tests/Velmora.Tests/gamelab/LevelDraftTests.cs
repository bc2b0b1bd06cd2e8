/*
 * Checks how a LevelDraft compares a puzzle level with the versions that were built, saved, tried
 * or pictured, and when it keeps a copy in the UnsavedLevel. The tests get drafts through Open,
 * edit them through Build and read the kept copy back through SizeOnDevice. xUnit creates the
 * class anew for each case, so cases do not share _unsaved. Drafts within one test do share it,
 * and that is how a second draft finds what the first one left.
 */
using Puzzle = Velmora.MG_JigsawPuzzle.JigsawPuzzleConfig;

namespace Velmora.Tests;

public sealed class LevelDraftTests : TestApp
{
    private readonly ILocalUser _player = Substitute.For<ILocalUser>();
    private readonly UnsavedLevel _unsaved;

    public LevelDraftTests()
    {
        // Equals the creatorId in the records below, so the player is the maker of each level.
        _player.velmoraID.Returns("ben");
        _unsaved = new(_player);
    }

    private LevelDraft<Puzzle> Open(MinigameDetails record)
    {
        var draft = new LevelDraft<Puzzle>(record, _unsaved);
        // Size 3 is set before MarkBuilt and so becomes the version that later edits are compared
        // with. Build(draft, 4) is then a change, and Build(draft, 3) takes it back.
        Build(draft, 3);
        draft.MarkBuilt();
        return draft;
    }

    private LevelDraft<Puzzle> OpenNew() => Open(new() { key = "mine", creatorId = "ben" });

    private static void Build(LevelDraft<Puzzle> draft, int size)
    {
        var config = draft.Config;
        config.puzzleDimensions = size;
        draft.Config = config;
    }

    /// <summary>
    /// The state must be set before MarkSaved, because the saved state decides whether the level
    /// still counts as completed afterwards.
    /// </summary>
    private static void Save(LevelDraft<Puzzle> draft, MinigameState state)
    {
        draft.Game.state = state;
        draft.MarkSaved(new() { key = "mine" });
    }

    /// <summary>
    /// Null when no level is kept.
    /// </summary>
    private int? SizeOnDevice => _unsaved.Game?.GetGameConfig<Puzzle>().puzzleDimensions;

    [Fact]
    public void A_draft_is_kept_on_the_device_only_while_it_has_unsaved_changes()
    {
        var draft = OpenNew();
        Assert.False(draft.Keep());
        Build(draft, 4);
        Assert.True(draft.Keep());
        // The same change is already kept, so the second call has nothing to do.
        Assert.False(draft.Keep());
        Assert.Equal(4, SizeOnDevice);
        Save(draft, MinigameState.Complete);
        Assert.False(draft.Keep());
        Assert.Null(SizeOnDevice);
        // A new title is enough to be kept again, even with the same puzzle size.
        draft.Game.title = "Towers";
        draft.Keep();
        // The copy counts as a game with changes, although its level is complete.
        Assert.Equal(("Towers", MinigameState.Modified), (_unsaved.Game!.title, _unsaved.Game.state));
    }

    [Theory]
    [InlineData(false, null)]
    [InlineData(true, 4)]
    public void Discarding_changes_keeps_an_older_draft_on_the_device(bool wasLeft, int? size)
    {
        if (wasLeft)
        {
            var earlier = OpenNew();
            Build(earlier, 4);
            earlier.LeaveForLater();
        }
        var draft = new LevelDraft<Puzzle>(_unsaved.Game ?? new() { key = "mine", creatorId = "ben" }, _unsaved);
        // Build is not called here, because size 3 would replace the size 4 that was left.
        draft.MarkBuilt();
        Assert.Equal((wasLeft, wasLeft), (draft.WasLeft, draft.IsAsLeft));
        Build(draft, 5);
        draft.Keep();
        Assert.Equal((5, false), (SizeOnDevice, draft.IsAsLeft));
        // Size 5 was already kept, so Discard has to put back size 4, or nothing if no draft was
        // left.
        draft.Discard();
        Assert.Equal(size, SizeOnDevice);
    }

    [Fact]
    public void Only_the_version_that_was_played_counts_as_complete()
    {
        var draft = OpenNew();
        draft.MarkTried(completed: true);
        draft.MarkPictured();
        Build(draft, 4);
        Assert.Equal((false, false, false), (draft.IsCompleted, draft.IsTried, draft.IsPictured));
        // The marks belong to the version with size 3, so they return with it instead of being
        // lost by the edit.
        Build(draft, 3);
        Assert.Equal((true, true, true), (draft.IsCompleted, draft.IsTried, draft.IsPictured));
        draft.MarkTried(completed: false);
        Assert.Equal((false, true), (draft.IsCompleted, draft.IsTried));
        Save(draft, MinigameState.Saved);
        Assert.False(draft.IsCompleted);
        Save(draft, MinigameState.Complete);
        // A new draft of a record with the state Complete counts as completed without a trial.
        Assert.True(draft.IsCompleted && Open(draft.Game).IsCompleted);
    }

    [Fact]
    public void A_draft_left_for_later_counts_as_changed_until_it_is_saved()
    {
        var draft = OpenNew();
        Assert.True(draft.IsUntouched);
        Build(draft, 4);
        Assert.False(draft.IsUntouched);
        draft.LeaveForLater();
        draft = new(_unsaved.Game!, _unsaved);
        draft.MarkBuilt();
        // Nothing was edited since this draft was opened, but the change from 3 to 4 is still
        // unsaved.
        Assert.False(draft.IsUntouched);
        Save(draft, MinigameState.Saved);
        Assert.True(draft.IsUntouched);
    }
}
