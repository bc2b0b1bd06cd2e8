using Velmora.Bench;

// What is measured: "scene" the drawing, "open" the frame in which a screen appears, "lists" scrolling through 10,000 rows, "pickers"
// through hundreds of live previews, "games" every minigame in play, or those named behind it, "visit" every tap of a new player,
// "start" the way to the first usable screen (needs a display), "reload" memory after ten reloads, "server" the game server, "pieces"
// cutting up a picture, "world" bodies and trails, "drawer" and "editor" a level editor, that one with 500 things in it.
switch (args)
{
    case ["scene"]: SceneBench.Run(); break;
    case ["lists"]:
        ListBench.Run();
        ListBench.RunDuels();
        break;
    case ["pickers"]: PickerBench.Run(); break;
    case ["open"]: OpenBench.Run(); break;
    case ["start"]: StartBench.Run(); break;
    case ["reload"]: ReloadBench.Run(); break;
    case ["games", .. var keys]: GamesBench.Run(keys); break;
    case ["visit"]: VisitBench.Run(); break;
    case ["pieces"]: PiecesBench.Run(); break;
    case ["world"]: WorldBench.Run(); break;
    case ["drawer"]: DrawerBench.Run(); break;
    case ["editor"]: EditorBench.Run(); break;
    case ["server"]: await ServerBench.Run(); break;
    default:
        Console.WriteLine("bench scene | open | lists | pickers | games | visit | start | reload | server | pieces | world | drawer | editor");
        break;
}
