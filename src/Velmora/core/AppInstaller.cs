namespace Velmora;

/// <summary>Names everything that lives from one start (or reload) of the app to the next.</summary>
public static class AppInstaller
{
    public static void InstallBindings(Bindings app)
    {
        DeclareSignals(app);
        app.Single<IConfigLoader, ConfigLoader>();
        app.Single<Config>();
        app.Single<IService, NakamaService>();
        Log.Info($"{typeof(AppInstaller)} IService bound to NakamaService");
        app.Single<NakamaCallbackInvoker>();
        app.Single<Social>();
        app.Single<ClientAnalytics>();
        app.Single<MinigameDetailsQueue>();
        app.Single<MiniGameManager>();
        app.Single<AttributionManager>();
        app.Single<AchievementManager>();
        app.Single<IConnectionManager, NakamaConnectionManager>();
        Log.Warn($"{typeof(AppInstaller)} IConnectionManager bound to NakamaConnectionManager");
        app.Single<LocalUser>();
        app.Factory<Player.ProfileFactory>();
        app.Single<PlayerManager>();
        app.Single<Wallet>(eager: true);
        app.Single<IQXPManager>();
        app.Single<XPManager>();
        app.Factory<MinigameSurfacingPool.Factory>();
        app.Factory<GenreSurfacingPool.Factory>();
        app.Single<MinigameSurfacingManager>();
        app.Single<PingPongManager>();
        app.Single<LoginRewardManager>();
        app.Single<ISimpleKeyValueStore, PrefsKeyValueStore>();
        app.Single<Leagues>();
        app.Single<TournamentManager>();
        app.Single<ExperimentManager>();
        app.Single<Notifications>();
        app.Single<DebugLog>(eager: true);
    }

    private static void DeclareSignals(Bindings app)
    {
        app.Signal<LocalUserAccountSwitch>();
        app.Signal<LocalUserLevelUpSignal>();
        app.Signal<RewardedVideoAvailableSignal>();
        app.Signal<PlayAdSignal>();
        app.Signal<RewardedVideoSignal>();
        app.Signal<AdFinishedSignal>();
        app.Signal<PingPongGameUpdateSignal>();
        app.Signal<PingPongRelationshipUpdateSignal>();
        app.Signal<PingPongRelationshipAddedSignal>();
        app.Signal<PingPongRelationshipRemovedSignal>();
        app.Signal<PingPongUpdateSourceSignal>();
        app.Signal<PingPongWeeklyRewardClaimedSignal>();
        app.Signal<AppInitComplete>();
        app.Signal<FirstPanelShownSignal>();
        app.Signal<HoldBuffersSignal>();
        app.Signal<UnholdBuffersSignal>();
        app.Signal<GameLabCreateSourceSignal>();
        app.Signal<GameSelectionSourceSignal>();
        app.Signal<AnalyticsInitializedSignal>();
        app.Signal<ConversionDataSignal>();
        app.Signal<ViewedWelcomePageSignal>();
        app.Signal<LocalPlayerAttemptedGuestLoginSignal>();
        app.Signal<PlayerCurrencyUpdateSignal>();
        app.Signal<ProfileListSignal>();
        app.Signal<MinigameDetailsUpdate>();
        app.Signal<MinigameDetailsUpdateSignal>();
        app.Signal<PlayerMinigameInfoSignal>();
        app.Signal<InstantGameConfigsUpdate>();
        app.Signal<PlayerProfileUpdateSignal>();
        app.Signal<SelectedRandomPvpSignal>();
        app.Signal<SelectedPvpStartOptionSignal>();
        app.Signal<LocalPlayerClickedPvpRandomPlaySignal>();
        app.Signal<LocalPlayerStartedTutorialSignal>();
        app.Signal<LocalPlayerDismissedTutorialSignal>();
        app.Signal<LocalPlayerCompletedTutorialSignal>();
        app.Signal<LocalPlayerStartedRoundSignal>();
        app.Signal<ViewedPvpSummarySignal>();
        app.Signal<ViewedSagaLevelSummarySignal>();
        app.Signal<TransitionSignal>();
        app.Signal<AnimatedFlairSignal>();
        app.Signal<PanelWasPresentedSignal>();
        app.Signal<PanelClosedSignal>();
        app.Signal<OutOfCoinsPromptShownSignal>();
        app.Signal<OutOfGemsPromptShownSignal>();
        app.Signal<ChatSentSignal>();
        app.Signal<LocalUserTryGameSignal>();
        app.Signal<LocalUserSignUpWithGameSignal>();
        app.Signal<ViewedMiniGamePopupSignal>();
        app.Signal<LocalLeaguesDataUpdated>();
        app.Signal<LeagueWeekComplete>();
        app.Signal<ZingwellPauseSignal>();
        app.Signal<PurchaseIAPSignal>();
        app.Signal<MinigameListUpdateSignal>();
        app.Signal<ftueStepSignal>();
        app.Signal<DailyRewardClaimedSignal>();
        app.Signal<CommentsLoadedSignal>();
        app.Signal<LoadMoreCommentsSignal>();
        app.Signal<DynamicDetailsUpdatedSignal>();
        app.Signal<LoginContextSignal>();
        app.Signal<GameAssetPurchasedSignal>();
        app.Signal<AchievementUpdateSignal>();
        app.Signal<AchievementClaimedSignal>();
        app.Signal<ChatUpdateSignal>();
        app.Signal<ChatReceivedSignal>();
        app.Signal<ChatMessagesLoadedSignal>();
        app.Signal<ChatListLoadedSignal>();
        app.Signal<ChatGiftOpenedSignal>();
        app.Signal<ChatGiftPurchasedSignal>();
        app.Signal<AlertSignal>();
        app.Signal<LoadingSignal>();
        app.Signal<QueryAlertSignal>();
        app.Signal<ConfirmationPopupSignal>();
        app.Signal<WardrobeUpdatedSignal>();
        app.Signal<DecorationPurchasedSignal>();
        app.Signal<VideoUnlockProgressSignal>();
        app.Signal<VideoUnlockCooldownSignal>();
        app.Signal<ViewedStoreSignal>();
    }
}
