namespace Velmora;

/// <summary>A part of a page about one player. The page tells all its parts whose page it is; each decides what it shows.</summary>
public interface IPlayerContextual
{
    void ApplyContext(IPlayer player);
}
