/*
 * Checks WebClient without a network: Server passes each request to a function given by the test,
 * which answers, waits or throws. The client turns the outcome into a WebReply, and the tests
 * compare its status, body and fault or the content that was sent. The proxy test needs no client
 * and asks OutsideProxy directly.
 */
using System.Net;

namespace Engine.Tests;

public sealed class WebTests
{
    private sealed class Server(Func<HttpRequestMessage, CancellationToken, Task<HttpResponseMessage>> answer) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken token) =>
            answer(request, token);
    }

    [Fact]
    public async Task Every_call_gives_one_reply()
    {
        var server = new Server(
            async (request, token) =>
            {
                if (request.RequestUri!.AbsolutePath == "/down")
                    throw new HttpRequestException("no route");
                // Waits until the client's timeout cancels the token; if the token were not passed
                // on, the call would hang.
                if (request.RequestUri.AbsolutePath == "/slow")
                    await Task.Delay(Timeout.Infinite, token);
                return new(request.RequestUri.AbsolutePath == "/" ? HttpStatusCode.OK : HttpStatusCode.NotFound)
                {
                    Content = new StringContent("body"),
                };
            }
        );
        using var web = new WebClient(server);
        using var impatient = new WebClient(server, TimeSpan.FromMilliseconds(50));
        Assert.Equal((200, "body", ""), Parts(await web.GetText("http://host/")));
        // A reply with an error status keeps its body beside the fault. When no reply arrives,
        // status is 0 and the body is empty.
        Assert.Equal((404, "body", "404 Not Found"), Parts(await web.GetText("http://host/gone")));
        Assert.Equal((0, "", "no route"), Parts(await web.GetText("http://host/down")));
        Assert.Equal((0, "", "Request timeout"), Parts(await impatient.GetText("http://host/slow")));
        // The handler would answer this path with 404, so status 0 shows that the address is
        // turned down before sending.
        Assert.Equal((0, "", "not a web address"), Parts(await web.GetText("file:///etc/hostname")));

        static (int, string, string) Parts(WebReply reply) => (reply.Status, reply.Body, reply.Fault);
    }

    [Fact]
    public async Task A_large_upload_gets_a_longer_timeout()
    {
        var server = new Server(
            async (_, token) =>
            {
                // 300 ms is past the 50 ms limit, which must still hold for 9 bytes, while 300,000
                // bytes must stretch it beyond 300 ms.
                await Task.Delay(300, token);
                return new(HttpStatusCode.OK);
            }
        );
        using var web = new WebClient(server, TimeSpan.FromMilliseconds(50));
        Assert.Equal("Request timeout", (await web.PostForm("https://host/", [], new("file", "a.png", "image/png", new byte[9]))).Fault);
        Assert.True((await web.PostForm("https://host/", [], new("file", "a.png", "image/png", new byte[300_000]))).Ok);
    }

    [Fact]
    public async Task A_form_holds_its_fields_in_order_and_then_the_file()
    {
        var sent = "";
        using var web = new WebClient(
            new Server(
                async (request, _) =>
                {
                    sent = await request.Content!.ReadAsStringAsync();
                    return new(HttpStatusCode.OK);
                }
            )
        );
        await web.PostForm(
            "https://host/upload",
            [new("z", "1"), new("a", "2")],
            new("file", "a\"b.png", "image/png", "PIXELS"u8.ToArray())
        );
        // Listed in the order expected in the body: z before a shows that fields are not sorted,
        // and the file's content type precedes its name. The quote in the file name is written as
        // %22.
        var places = new[] { "name=\"z\"", "name=\"a\"", "image/png", "name=\"file\"; filename=\"a%22b.png\"", "PIXELS" }
            .Select(part => sent.IndexOf(part))
            .ToArray();
        // Needed beside the order check, because a missing first part gives -1 and would still be
        // in ascending order.
        Assert.DoesNotContain(-1, places);
        Assert.Equal(places.Order(), places);
    }

    /// <summary>
    /// Loopback, private and link-local addresses and a host name without a dot count as local;
    /// GetProxy then returns null, which means a direct connection.
    /// </summary>
    [Theory]
    [InlineData("http://localhost:7350", false)]
    [InlineData("http://192.168.1.5:7350", false)]
    [InlineData("http://[fe80::1]:7350", false)]
    [InlineData("http://teachers-pc:7350", false)]
    [InlineData("https://192.0.2.1", true)]
    [InlineData("https://play.example.com", true)]
    public void Local_addresses_bypass_the_proxy(string address, bool outside)
    {
        var proxy = new Uri("http://proxy.example.com:3128");
        Assert.Equal(outside ? proxy : null, new OutsideProxy(new WebProxy(proxy)).GetProxy(new(address)));
    }
}
