namespace Velmora;

[Screen("Store")]
public sealed class DecorationEditorPanel : AppPanel;
