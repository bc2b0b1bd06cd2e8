namespace Velmora;

/// <summary>Ways to reach a player, the same from everywhere; and the way to keep one away.</summary>
[Service(InMainScene = true)]
public sealed class PlayerContact(DisplayManager displayManager, ChatManager chatManager, ILocalUser localUser)
{
    public void Chat(IPlayer? player)
    {
        // The level that was just reached is celebrated first.
        if (!localUser.newIQ)
            Open(player, null);
    }

    public void Gift(IPlayer? player) => Open(player, chat => chat.OpenEmojiToaster(openEmoji: false));

    public void Share(IPlayer player, MinigameDetails game) => Open(player, chat => chat.ShareMiniGameInChat(game));

    /// <param name="arrived">Runs when the conversation is there.</param>
    private void Open(IPlayer? player, Action<ChatPanel>? arrived)
    {
        if (IsChatAvailable(player))
            displayManager.PushGeneric<ChatPanel>(completion: chat => arrived?.Invoke(chat!)).SetChatTarget(player!.velmoraID);
    }

    public void Block(IPlayer? player)
    {
        if (player != null)
            displayManager.OpenAbove<ChatBlockerPopup>().Player = player;
    }

    /// <summary>Says why when it is not.</summary>
    public bool IsChatAvailable(IPlayer? player)
    {
        if (player == null)
            return false;
        if (player.isBot)
            displayManager.OpenAbove<BotsNoChatPopup>().Bot = player;
        else if (player.IsChatGeneralBlocked)
            Block(player);
        else if (!chatManager.IsChatAvailable)
            displayManager.OpenAbove<ChatUnavailablePopup>();
        else
            return true;
        return false;
    }
}
