/*
 * Checks how Error turns server replies and refused calls into a type, a readable text and the
 * original JSON. FromRLData is fed with records whose details or message select the kind of error,
 * and FormNKApiResponseException with an exception of the Nakama client.
 */
namespace Velmora.Tests;

public class ErrorTests
{
    [Theory]
    [InlineData(
        """{"DETAILS":"UNRECOGNISED"}""",
        typeof(Error.InvalidNameOrPassword),
        "No player with that username/password combination found."
    )]
    [InlineData("""{"DETAILS":"LOCKED","USERNAME":"TAKEN"}""", typeof(Error.UsernameAlreadyTaken), "Email address is already in use.")]
    [InlineData("""{"DETAILS":"LOCKED"}""", typeof(Error.AccountLocked), "Account locked! Please reset your password and try again.")]
    [InlineData("""{"message":"request timeout"}""", typeof(Error.Timeout), "Request timed out")]
    [InlineData("""{"message":"A password needs 8 characters."}""", typeof(Error), "A password needs 8 characters.")]
    [InlineData("""{"message":7}""", typeof(Error), "Something went wrong. Please try again.")]
    [InlineData("{}", typeof(Error), "Something went wrong. Please try again.")]
    public void Error_records_become_errors(string json, Type kind, string text)
    {
        // A taken name takes precedence over LOCKED when both are present. A message that is not
        // text, such as 7, falls back to the general wording.
        var error = Error.FromRLData(RLObject.FromJson(json)!);
        Assert.Equal(kind, error.GetType());
        Assert.Equal(text, error.ToString());
        Assert.Equal(json, error.originalJSON);
    }

    [Fact]
    public void A_refused_call_shows_its_status_and_message()
    {
        // The status becomes the key as text, and the third argument does not appear in the JSON.
        var error = Error.FormNKApiResponseException(new Nakama.ApiResponseException(401, "Unauthorized", 16));
        Assert.Equal(("401", "Unauthorized"), (error.errorKey, error.readableDescription));
        Assert.Equal("""{"StatusCode":401,"Message":"Unauthorized"}""", error.originalJSON);
    }
}
