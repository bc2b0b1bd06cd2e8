using Engine;
using Material.Icons;
using Velmora;

var host = new AppHost();
var root = new Node("root"); root.Box.Size = new(750, 1540);
root.Add<Box>().Style = new BoxStyle { Fill = Look.Night8, FillTo = Look.Night9 };
Node At(string n, float x, float y, float w, float h, Node? p = null) { var k = new Node(n, p ?? root); k.Box.Pin(0, 1); k.Box.Size = new(w, h); k.Box.Place = new(x, -y); return k; }
At("logo", 100, 40, 550, 200).Add<SpritePicture>().Key = "logo";
var b = At("b", 25, 300, 700, 88);
b.Add<Box>().Style = new BoxStyle { Fill = Look.Gold, Lip = 8, LipColor = Look.GoldLip, Corner = 24, TopLight = 3, Shadow = new(0, 8, 14, new Rgba(8/255f,10/255f,40/255f,0.34f)) };
var l = At("l", 0, 0, 700, 80, b).Add<Label>(); l.Text = "Play, AVATAR “wow” 漢字 😀"; l.Face = Face.ExtraBold; l.Size = 36; l.Color = Look.Ink; l.Across = Align.Middle;
var t = At("t", 25, 420, 500, 300).Add<Label>(); t.Rich = true; t.Down = Align.Start; t.Text = "Pop the <b>stripes</b>, save the <color=#FFC53D>basket</color> for last. The <u>gold row</u> hides three <size=150%>surprises</size>!\nx<voffset=.4em><size=60%>2</size></voffset> <mspace=.6em>1117</mspace> <unknown> foo<b>bar</b>baz foo<b>bar</b>baz verylongwordwithoutanyspacesthatmustbecutsomewhereplease"; t.Color = Look.Cream;
var a = At("a", 40, 800, 342, 272); a.Add<Box>().Style = new BoxStyle { Fill = Look.Night6, FillTo = Look.Night7, Corner = 32, Shadow = new(0, 10, 20, new Rgba(8/255f,10/255f,40/255f,0.42f)) };
At("tile", 420, 800, 168, 168).Add<SpritePicture>().Key = "tiles/reflex";
At("missing", 600, 800, 100, 100).Add<SpritePicture>().Key = "nope";
At("g", 420, 1000, 64, 64).Add<Glyph>().Kind = MaterialIconKind.SwordCross;
var av = At("av", 600, 1000, 98, 98); av.Angle = 10; av.Add<SpritePicture>().Key = "avatars/mei";
if (args[0] == "window") { var w = new GameWindow(host, new WindowOptions { Title = "Velmora", Surround = "surround", Icon = "appicon", Software = args.Length > 1 }); host.Timers.After(3, () => Console.WriteLine("first " + w.FirstFrame + " frames " + host.Clock.Frame)); host.Timers.After(6, w.Close); w.Run(); return; }
host.Step();
Renderer.SavePng(args[0], 1);
