namespace Velmora;

/// <summary>Behaviour of an item on the slope. One event of the round starts it, another one may end it.</summary>
public interface IObstacleBehaviour
{
    /// <summary>The item comes into view, the skier hits it, or the skier has passed it.</summary>
    enum ActivationTrigger
    {
        None,
        OnAwake,
        OnHit,
        OnReached,
    }

    bool Enabled { get; set; }

    /// <param name="worldExtent">Width of the slope.</param>
    void Initialize(DownhillSkiingHero hero, float worldExtent);

    void RunBehaviour(ActivationTrigger trigger);
    void StopBehaviour();

    /// <summary>Called when the skier restarts after a fall.</summary>
    void ResetBehaviour();

    Type GetConfigType();
    string GetConfigJson();
}

/// <typeparam name="T">Settings that players may change.</typeparam>
public abstract class AObstacleBehaviour<T> : ConfigurableComponent<T>, IObstacleBehaviour
    where T : MinigameAssetConfig, new()
{
    [Inject]
    protected readonly ConfigurableMinigameAssetManager _assetManager = null!;

    [Inject]
    protected readonly IMiniGameSoundManager _soundManager = null!;

    public IObstacleBehaviour.ActivationTrigger activationTrigger = IObstacleBehaviour.ActivationTrigger.OnAwake;
    public IObstacleBehaviour.ActivationTrigger interruptionTrigger;
    public bool stopBehaviourOnReset;

    /// <summary>Null in the editor.</summary>
    protected DownhillSkiingHero? _hero;
    protected float _worldExtent;

    public bool IsRunning { get; private set; }

    public void Initialize(DownhillSkiingHero hero, float worldExtent) => (_hero, _worldExtent) = (hero, worldExtent);

    public void RunBehaviour(IObstacleBehaviour.ActivationTrigger trigger)
    {
        if (trigger == activationTrigger)
        {
            IsRunning = true;
            OnRunBehaviour(trigger);
        }
        else if (IsRunning && trigger == interruptionTrigger)
        {
            StopBehaviour();
        }
    }

    public void StopBehaviour()
    {
        if (IsRunning)
            OnStopBehaviour();
        IsRunning = false;
    }

    public void ResetBehaviour()
    {
        if (stopBehaviourOnReset)
            StopBehaviour();
        OnResetBehaviour();
    }

    public Type GetConfigType() => typeof(T);

    public string GetConfigJson() => ConfigurableMinigameAssetManager.GetConfigJson(config ??= new());

    public override Task ProcessConfig()
    {
        config ??= new();
        return Task.CompletedTask;
    }

    protected abstract void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger);

    protected virtual void OnStopBehaviour() { }

    protected virtual void OnResetBehaviour() { }

    protected override void OnShow() => StopBehaviour();

    protected override void OnHide() => StopBehaviour();
}

/// <summary>A behaviour without settings.</summary>
public abstract class AObstacleBehaviour : AObstacleBehaviour<AObstacleBehaviour.Config>
{
    public sealed class Config : MinigameAssetConfig;
}
