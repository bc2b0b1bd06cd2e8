namespace Velmora;

/// <summary>The player's groups in experiments. They come with the account details.</summary>
[Service]
public sealed class ExperimentManager(SignalBus signalBus) : RLConfig(signalBus)
{
    public const string EXPERIMENT_HOMESWAP = "HomePageSwap";
    public const string COHORT_HOMEPAGESWAP = "Swap";

    private readonly Dictionary<string, string> _experimentCohorts = [];

    public Dictionary<string, string> experimentList => new(_experimentCohorts);

    /// <summary>This player's home screen shows the games instead of the duels.</summary>
    public bool gamesAreHome => CheckExperimentCohort(EXPERIMENT_HOMESWAP, COHORT_HOMEPAGESWAP);

    public void SetPlayerExperimentCohorts(RLData? experimentData)
    {
        Json.FillWhatFits(experimentData?.JSON ?? "{}", _experimentCohorts);
        RLInitComplete();
    }

    public bool CheckExperimentCohort(string name, string checkGroup) => _experimentCohorts.GetValueOrDefault(name) == checkGroup;

    public override void Reset() => _experimentCohorts.Clear();
}
