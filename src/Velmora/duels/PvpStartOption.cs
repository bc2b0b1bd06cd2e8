/*
 * Names the ways to start a duel, numbered from 0.
 */
namespace Velmora;

public enum PvpStartOption
{
    Friends,
    SmartMatch,
    Community,
    FtueCoach,
}
