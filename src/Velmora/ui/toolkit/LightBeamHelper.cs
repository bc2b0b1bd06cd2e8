namespace Velmora;

/// <summary>The measures a light beam was drawn with, for whoever draws it again.</summary>
public sealed class LightBeamHelper : Component
{
    public float _width = 112,
        _height = 612,
        _alpha;
}
