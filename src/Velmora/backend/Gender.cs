/*
 * Lists a player's gender choices; an unset field reads Unknown.
 */
namespace Velmora;

public enum Gender
{
    Unknown,
    Male,
    Female,
}
