namespace Velmora;

/// <summary>Completes an address template with the content bucket of the current stage.</summary>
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
        // Only the bucket depends on the stage. The environment is always the same.
        return address.Replace("ENVIRONMENT_NAME", "production").Replace("BUCKET_ID", bucket);
    }
}
