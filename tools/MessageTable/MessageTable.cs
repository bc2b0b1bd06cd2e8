/*
 * Generates one source file, Messages.g.cs, from all message tables. Initialize collects the files
 * and runs Read on each; Read splits rows into cells and passes them to a single Writer, which
 * appends text to several builders. When the files are done, Writer.ToString puts the builders
 * into the frame of the final file. Since all files share the Writer, generated class names have
 * to be unique across the tables.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Text;

namespace Velmora.Tools;

/// <summary>
/// Turns the *.messages files of a project into classes, so that the protocol is written down once. One row is one
/// message: its kind, its name, then its attributes as name:kind. The file server.messages says which kinds there are.
/// </summary>
[Generator]
public sealed class MessageTable : IIncrementalGenerator
{
    /// <summary>
    /// The only diagnostic; its text is filled in for each row. As an error it fails the build,
    /// while the remaining rows are still read.
    /// </summary>
    private static readonly DiagnosticDescriptor BadRow = new(
        "MSG001",
        "Unknown row in a message table",
        "{0}",
        "Messages",
        DiagnosticSeverity.Error,
        true
    );

    public void Initialize(IncrementalGeneratorInitializationContext context) =>
        context.RegisterSourceOutput(
            context.AdditionalTextsProvider.Where(static file => file.Path.EndsWith(".messages")).Collect(),
            static (output, files) =>
            {
                // A new Writer for each run, so no text is carried over from an earlier one.
                var writer = new Writer();
                foreach (var file in files)
                    Read(file, writer, output);
                output.AddSource("Messages.g.cs", writer.ToString());
            }
        );

    private static void Read(AdditionalText file, Writer writer, SourceProductionContext output)
    {
        foreach (var line in file.GetText(output.CancellationToken)!.Lines)
        {
            // Blank rows and rows that start with # are skipped. The trim lets both be indented.
            var row = line.ToString().Trim();
            if (row.Length == 0 || row[0] == '#')
                continue;
            // Empty entries are dropped, so columns may be lined up with several spaces.
            var cells = row.Split(new[] { ' ' }, StringSplitOptions.RemoveEmptyEntries);
            try
            {
                // ToList parses every attribute before Add starts, so a row with a bad attribute
                // leaves no half-written class. A row without a name fails at cells[1] and is
                // reported too.
                writer.Add(cells[0], cells[1], cells.Skip(2).Select(c => new Attribute(c)).ToList());
            }
            catch (Exception e) when (e is FormatException or IndexOutOfRangeException)
            {
                // Line numbers count from 0 here, as LinePosition expects. The columns span the
                // length of the trimmed row.
                var columns = new LinePositionSpan(new(line.LineNumber, 0), new(line.LineNumber, row.Length));
                output.ReportDiagnostic(Diagnostic.Create(BadRow, Location.Create(file.Path, line.Span, columns), $"{e.Message}: {row}"));
            }
        }
    }

    private sealed class Writer
    {
        /// <summary>
        /// One row can add to several places of the output, so each place has its own builder: the
        /// classes, the arms of Create, the arms of KindOf, the calls in RegisterStandard and the
        /// enum members.
        /// </summary>
        private readonly StringBuilder _classes = new(),
            _heard = new(),
            _kinds = new(),
            _standard = new(),
            _names = new();

        public void Add(string kind, string name, List<Attribute> attributes)
        {
            switch (kind)
            {
                // An event row yields two requests from the same attributes, one of them for
                // challenges. Event only reads the list, so it can be used twice.
                case "event":
                    Event("LogEventRequest_" + name, "EventRequest", name, attributes);
                    Event("LogChallengeEventRequest_" + name, "ChallengeEventRequest", name, attributes);
                    break;
                case "event-only":
                    Event("LogEventRequest_" + name, "EventRequest", name, attributes);
                    break;
                case "request":
                    // The first attribute gives the reply class through its name. It is removed so
                    // that Setters makes no property for it.
                    var reply = attributes[0].Name;
                    attributes.RemoveAt(0);
                    Standard(name, reply, attributes);
                    break;
                case "push":
                case "push-unheard":
                    // Registration sits in a static constructor, so it happens when the class is
                    // first used.
                    Message(
                        "ScriptMessage_" + name,
                        "ScriptMessage",
                        "new ",
                        $"static ScriptMessage_{name}() => Register(\".ScriptMessage_{name}\", Create);"
                    );
                    // The unheard kinds get a class, but no enum member and no arms, so
                    // PushedMessages does not deliver them.
                    if (kind == "push")
                        Heard(name, "ScriptMessage_" + name, $"(\"ScriptMessage\", \"{name}\")");
                    break;
                case "message":
                case "message-unheard":
                    // Unlike a script message, this one registers through a method that
                    // RegisterStandard calls.
                    Message(name, "RLMessage", "", $"public static void RegisterMessageType() => Register(\".{name}\", Create);");
                    _standard.Append($"        {name}.RegisterMessageType();\n");
                    if (kind == "message")
                        Heard(name, name, $"(\"{name}\", _)");
                    break;
                case "board":
                    Board(name, attributes);
                    break;
                case "name":
                    // Adds an enum member without a class, so PushedMessages.Create returns null
                    // for it.
                    _names.Append($"    {name},\n");
                    break;
                default:
                    // Read catches this and reports it at the row.
                    throw new FormatException($"'{kind}' is no kind of message");
            }
        }

        /// <summary>
        /// The row "event buy item:text" gives LogEventRequest_buy and
        /// LogChallengeEventRequest_buy, each with Set_item and a property Item.
        /// </summary>
        private void Event(string type, string parent, string name, List<Attribute> attributes)
        {
            _classes.Append($"public sealed class {type}() : {parent}<{type}>(\"{name}\")\n{{\n");
            Setters(type, attributes, name => "Set_" + name);
            _classes.Append("}\n\n");
        }

        /// <summary>
        /// The class is partial, so other code can add members to it. Its setters have no
        /// underscore: item becomes SetItem.
        /// </summary>
        private void Standard(string type, string reply, List<Attribute> attributes)
        {
            _classes.Append(
                $$"""
                public sealed partial class {{type}} : RLTypedRequest<{{type}}, {{reply}}>
                {
                    public {{type}}() : base("{{type}}") { }
                    public override {{reply}} BuildResponse(RLObject reply) => new(reply);

                """
            );
            Setters(type, attributes, name => "Set" + Upper(name));
            _classes.Append("}\n\n");
        }

        /// <summary>
        /// Writes one entry class, then a request and a response for each of the two ways to read a
        /// board. Both responses use the same entry class.
        /// </summary>
        private void Board(string name, List<Attribute> fields)
        {
            var entry = "_LeaderboardEntry_" + name;
            _classes.Append($"public sealed partial class {entry}(RLData record) : LeaderboardDataResponse._LeaderboardData(record)\n{{\n");
            // A hyphen is not allowed in a C# name, so best-time becomes the property best_time,
            // while the key that is read stays "best-time". Trimming before adding the question
            // mark turns both long and string? into a single nullable form.
            foreach (var f in fields)
                _classes.Append($"    public {f.Type.TrimEnd('?')}? {f.Name.Replace('-', '_')} => response.Get{f.Reader}(\"{f.Name}\");\n");
            _classes.Append("}\n\n");
            foreach (
                var (request, reply) in new[]
                {
                    ("LeaderboardDataRequest", "LeaderboardDataResponse"),
                    ("AroundMeLeaderboardRequest", "AroundMeLeaderboardResponse"),
                }
            )
            {
                _classes.Append(
                    $$"""
                    public sealed class {{request}}_{{name}}() : {{request}}Of<{{request}}_{{name}}, {{reply}}_{{name}}>("{{name}}")
                    {
                        public override {{reply}}_{{name}} BuildResponse(RLObject reply) => new(reply);
                    }

                    public sealed class {{reply}}_{{name}}(RLData reply) : {{reply}}(reply)
                    {
                        public RLEnumerable<{{entry}}> Data_{{name}} => Entries("data", r => new {{entry}}(r));
                        public RLEnumerable<{{entry}}> First_{{name}} => Entries("first", r => new {{entry}}(r));
                        public RLEnumerable<{{entry}}> Last_{{name}} => Entries("last", r => new {{entry}}(r));
                    }


                    """
                );
            }
        }

        /// <summary>
        /// Writes a setter and a getter for each attribute. For score:number and the setter
        /// SetScore these are SetScore(long value), which calls AddNumber("score", value), and
        /// long? Score, which calls GetNumber("score"). The setter returns the request type, so
        /// calls can be chained.
        /// </summary>
        private void Setters(string type, List<Attribute> attributes, Func<string, string> setter)
        {
            foreach (var a in attributes)
            {
                _classes.Append($"    public {type} {setter(a.Name)}({a.Type} value) => With(r => r.{a.Adder}(\"{a.Name}\", value));\n");
                _classes.Append($"    public {a.Getter} => request.Get{a.Reader}(\"{a.Name}\");\n");
            }
        }

        /// <summary>
        /// The hides text is either "new " or nothing. It goes before Listener and Create, where
        /// "new" tells the compiler that they hide inherited members on purpose.
        /// </summary>
        private void Message(string type, string parent, string hides, string registration) =>
            _classes.Append(
                $$"""
                public sealed class {{type}}(RLData record) : {{parent}}(record)
                {
                    {{registration}}
                    public static {{hides}}System.Action<{{type}}>? Listener { get; set; }
                    public static {{hides}}{{type}} Create(RLData record) => new(record);

                    /// <summary>Calls the handler for each such message until the result is disposed.</summary>
                    public static System.IDisposable Subscribe(System.Action<{{type}}> handler)
                    {
                        Listener += handler;
                        return R3.Disposable.Create(() => Listener -= handler);
                    }

                    public override void NotifyListeners() => Tell(Listener, this);
                }


                """
            );

        /// <summary>
        /// Adds the three entries that have to stay in step: the enum member, the arm that creates
        /// the message and the arm that recognises it. A push row named Gift matches
        /// ("ScriptMessage", "Gift"), while a message row matches its type with any extCode.
        /// </summary>
        private void Heard(string name, string type, string pattern)
        {
            _names.Append($"    {name},\n");
            _heard.Append($"        MessageName.{name} => new {type}(record),\n");
            _kinds.Append($"        {pattern} => MessageName.{name},\n");
        }

        /// <summary>
        /// Inserted text is not indented again, so the builders hold their own indentation and end
        /// each entry with a line break. The default arms follow the inserted ones, because a
        /// switch arm after a catch-all does not compile.
        /// </summary>
        public override string ToString() =>
            $$"""
                #nullable enable
                namespace Velmora;

                {{_classes}}
                /// <summary>The kinds of pushed messages.</summary>
                public enum MessageName
                {
                {{_names}}}

                public static class PushedMessages
                {
                    /// <summary>The message of a kind, or null when that kind is not delivered.</summary>
                    public static RLMessage? Create(MessageName kind, RLData record) => kind switch
                    {
                {{_heard}}        _ => null,
                    };

                    /// <summary>The kind of a pushed record, or null when it is not delivered.</summary>
                    public static MessageName? KindOf(string? type, string? extCode) => (type, extCode) switch
                    {
                {{_kinds}}        _ => null,
                    };

                    internal static void RegisterStandard()
                    {
                {{_standard}}    }
                }
                """;
    }

    /// <summary>
    /// The invariant culture keeps generated names the same on every machine; a Turkish one would
    /// turn i into a dotted capital. An empty name throws IndexOutOfRangeException, which Read
    /// reports.
    /// </summary>
    private static string Upper(string name) => char.ToUpperInvariant(name[0]) + name.Substring(1);

    /// <summary>
    /// Inside MessageTable this name hides System.Attribute.
    /// </summary>
    private sealed class Attribute
    {
        public readonly string Name,
            Type,
            Adder;

        /// <summary>Reads the attribute back: "string? Action", then "String".</summary>
        public readonly string Getter,
            Reader;

        public Attribute(string cell)
        {
            var parts = cell.Split(':');
            // A cell without a colon fails at parts[1] below with an IndexOutOfRangeException, so
            // Read reports the row.
            Name = parts[0];
            (Type, Reader) = parts[1] switch
            {
                "text" => ("string?", "String"),
                "number" => ("long", "Number"),
                "record" => ("RLData", "Object"),
                "texts" => ("System.Collections.Generic.IList<string>", "StringList"),
                "flag" => ("bool", "Boolean"),
                "reply" => ("", ""),
                var other => throw new FormatException($"'{other}' is no kind of attribute"),
            };
            Adder = "Add" + Reader;
            // The getter is nullable whatever the type, so text gives "string?" and number gives
            // "long?" in front of the name.
            Getter = $"{Type.TrimEnd('?')}? {Upper(Name)}";
        }
    }
}
