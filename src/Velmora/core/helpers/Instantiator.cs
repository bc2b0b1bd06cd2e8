namespace Velmora;

/// <summary>Makes objects from templates and fills them from the scope it belongs to.</summary>
[Service(InMainScene = true)]
public sealed class Instantiator(Scope container)
{
    public Node? Instantiate(string template, Node? parent = null) => container.Instantiate(template, parent);

    /// <summary>The component of that class on the new object.</summary>
    public T? Instantiate<T>(string template, Node? parent = null)
        where T : class => Instantiate(template, parent)?.Get<T>();
}
