namespace Velmora;

/// <summary>Signals carry it already. Whoever lands the real one deletes this file.</summary>
public partial class ChatCompactMessage;
