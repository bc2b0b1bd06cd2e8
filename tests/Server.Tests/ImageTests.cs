using System.Net;
using System.Net.Http.Headers;
using System.Text.Json.Nodes;

namespace Server.Tests;

public class ImageTests
{
    private static MultipartFormDataContent Form(byte[] bytes)
    {
        var file = new ByteArrayContent(bytes) { Headers = { ContentType = new MediaTypeHeaderValue("image/jpeg") } };
        return new() { { new StringContent("zingwell_upload"), "upload_preset" }, { file, "file", "../../user.jpg" } };
    }

    [Fact]
    public async Task An_uploaded_picture_is_served_under_a_name_of_its_own()
    {
        await using var server = await TestServer.Start();
        using var web = new HttpClient { BaseAddress = server.Address };
        byte[] picture = [0xFF, 0xD8, 0xFF, 0xE0, .. new byte[2_000_000]];
        var reply = JsonNode.Parse(await (await web.PostAsync("/v1_1/zingwell/upload", Form(picture))).Content.ReadAsStringAsync())!;
        var address = new Uri((string)reply["url"]!);
        Assert.Equal("images.invalid", address.Host);
        Assert.Contains($"/v{reply["version"]}/", address.AbsolutePath);
        Assert.EndsWith((string)reply["public_id"]! + ".jpg", address.AbsolutePath);
        foreach (var path in (string[])[address.AbsolutePath, address.AbsolutePath.Replace("upload/", "upload/w_256/")])
        {
            var got = await web.GetAsync(path);
            Assert.Equal("image/jpeg", got.Content.Headers.ContentType!.MediaType);
            Assert.Equal(picture, await got.Content.ReadAsByteArrayAsync());
        }
        Assert.Equal(HttpStatusCode.NotFound, (await web.GetAsync("/zingwell/image/upload/..%2F..%2Fserver.key")).StatusCode);
    }

    [Fact]
    public async Task What_is_no_picture_or_too_large_is_refused()
    {
        await using var server = await TestServer.Start();
        using var web = new HttpClient { BaseAddress = server.Address };
        Assert.Equal(HttpStatusCode.BadRequest, (await web.PostAsync("/v1_1/zingwell/upload", Form("<script>"u8.ToArray()))).StatusCode);
        Assert.Equal(HttpStatusCode.BadRequest, (await web.PostAsync("/v1_1/zingwell/upload", new StringContent("{}"))).StatusCode);
        try
        {
            Assert.False(
                (await web.PostAsync("/v1_1/zingwell/upload", Form([0xFF, 0xD8, 0xFF, .. new byte[9_000_000]]))).IsSuccessStatusCode
            );
        }
        catch (HttpRequestException)
        {
            // The server hung up while the picture was still being sent.
        }
        Assert.False(Directory.Exists(Path.Combine(server.Folder, "data", "images")));
    }
}
