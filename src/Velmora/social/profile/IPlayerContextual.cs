namespace Velmora;

/// <summary>A part of a profile page. The page passes its player to all parts.</summary>
public interface IPlayerContextual
{
    void ApplyContext(IPlayer player);
}
