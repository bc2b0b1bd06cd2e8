namespace Velmora;

/// <summary>Uploads the player's pictures to the picture host.</summary>
[Service]
public sealed class PictureUpload(WebClient _web, IService _service, ILocalUser _localUser)
{
    /// <summary>The picture host's answer to an upload.</summary>
    public sealed class Stored
    {
        public string url = "",
            version = "",
            public_id = "";

        /// <summary>The picture's name without its folder.</summary>
        public string Id => public_id[(public_id.LastIndexOf('/') + 1)..];
    }

    /// <param name="preset">The host's name for the purpose of the picture.</param>
    /// <param name="fileName">Its extension gives the format: png or jpg.</param>
    /// <returns>Null when the upload failed.</returns>
    public async Task<Stored?> Send(string preset, string fileName, byte[] picture, Action<Error>? whyNot = null)
    {
        var token = ImageHost.IsGameServer ? await _service.GetToken() : "";
        if (token == null)
        {
            whyNot?.Invoke(Error.NoReply);
            return null;
        }
        var reply = await _web.PostForm(
            ImageHost.UploadAddress,
            [new("upload_preset", preset), new("context", $"zwid={_localUser.velmoraID}|stage={NakamaSettings.ApiStage}")],
            new WebFile("file", fileName, fileName.EndsWith(".png", StringComparison.Ordinal) ? "image/png" : "image/jpeg", picture),
            token == "" ? null : new Dictionary<string, string> { ["Authorization"] = $"Bearer {token}" }
        );
        var stored = new Stored();
        if (reply.Ok && Json.Fill(reply.Body, stored) && stored.url.Length > 0)
            return stored;
        Log.Error($"The picture host refused an upload: {reply.Fault}");
        whyNot?.Invoke(WhyNot(reply));
        return null;
    }

    // Only errors of the game server are meant for players, not those of other hosts.
    private static Error WhyNot(WebReply reply) =>
        ImageHost.IsGameServer && reply.Status is >= 400 and < 500 && RLObject.FromJson(reply.Body) is { } refusal
            ? Error.FromRLData(refusal)
            : Error.NoReply;
}
