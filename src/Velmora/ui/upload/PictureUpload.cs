namespace Velmora;

/// <summary>Brings the player's pictures to the picture host.</summary>
[Service]
public sealed class PictureUpload(WebClient _web, IService _service, ILocalUser _localUser)
{
    /// <summary>What the host says of a picture that it took.</summary>
    public sealed class Stored
    {
        public string url = "",
            version = "",
            public_id = "";

        /// <summary>The picture's name, without the folder it lies in.</summary>
        public string Id => public_id[(public_id.LastIndexOf('/') + 1)..];
    }

    /// <param name="preset">What the picture is for, as the host knows it.</param>
    /// <param name="fileName">Its ending tells the kind: png or jpg.</param>
    /// <returns>None when the host took no picture.</returns>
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
        Log.Error($"The picture host took no picture: {reply.Fault}");
        whyNot?.Invoke(WhyNot(reply));
        return null;
    }

    // What another host says is not meant for players.
    private static Error WhyNot(WebReply reply) =>
        ImageHost.IsGameServer && reply.Status is >= 400 and < 500 && RLObject.FromJson(reply.Body) is { } refusal
            ? Error.FromRLData(refusal)
            : Error.NoReply;
}
