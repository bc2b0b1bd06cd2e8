namespace Velmora;

/// <summary>A button that carries a number for its owner, such as the value of a coin.</summary>
public sealed class CoinButton : Component
{
    public Button? button { get; set; }
    public Label? label { get; set; }
    public SpritePicture? image { get; set; }
    public Graphic? graphic { get; set; }
    public int intTag { get; set; }
    public bool boolTag { get; set; }
    public string stringTag { get; set; } = "";
    public bool pulseOnClick { get; set; }

    protected override void OnStart()
    {
        if (pulseOnClick && button != null)
            button.Clicked += Pulse;
    }

    private void Pulse()
    {
        Tweens.Kill(Node);
        Node.Scale = new(1);
        Node.PunchScale(0.2f, 0.2f, 1, 0);
    }
}
