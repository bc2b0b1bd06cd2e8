/*
 * Receives the app's scope from VelmoraLoader once the required managers have reported completion.
 */
namespace Velmora;

public static class MainScene
{
    public static void Load(Scope app) { }
}
