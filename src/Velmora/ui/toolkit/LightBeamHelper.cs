namespace Velmora;

/// <summary>The original measures of a light beam, for code that draws it again.</summary>
public sealed class LightBeamHelper : Component
{
    public float _width = 112,
        _height = 612,
        _alpha;
}
