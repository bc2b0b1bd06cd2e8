namespace Velmora;

/// <summary>One address serves all stages: it leaves open in which bucket the published content lies.</summary>
public static class AddressableDynamicURL
{
    public static string PREVIEW_CCD_BUCKET => HardConfig.Current.previewBucket;
    public static string LIVE_CCD_BUCKET => HardConfig.Current.liveBucket;

    public static string ModifyURLByEnvironment(string address)
    {
        if (!address.StartsWith("http", StringComparison.Ordinal))
            return address;
        var bucket = NakamaSettings.ApiStage is NakamaSettings.previewStage or NakamaSettings.localStage
            ? PREVIEW_CCD_BUCKET
            : LIVE_CCD_BUCKET;
        // The buckets tell the stages apart; the environment is the same for both.
        return address.Replace("ENVIRONMENT_NAME", "production").Replace("BUCKET_ID", bucket);
    }
}
