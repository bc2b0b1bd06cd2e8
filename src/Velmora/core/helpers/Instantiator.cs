namespace Velmora;

/// <summary>Creates objects from templates and injects services into them.</summary>
[Service(InMainScene = true)]
public sealed class Instantiator(Scope container)
{
    public Node? Instantiate(string template, Node? parent = null) => container.Instantiate(template, parent);

    /// <summary>Creates the object and returns its component of type <c>T</c>.</summary>
    public T? Instantiate<T>(string template, Node? parent = null)
        where T : class => Instantiate(template, parent)?.Get<T>();
}
