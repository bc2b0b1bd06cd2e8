namespace Engine;

/// <summary>Can be pressed. The mouse pointer becomes a hand over it, or a text cursor over a text field.</summary>
public interface IPressable
{
    bool Interactable => true;
}

/// <summary>Can be selected: by a press, by code or with Tab.</summary>
public interface IControl : IPressable;

/// <summary>Shape of the mouse pointer.</summary>
public enum PointerLook
{
    Arrow,
    Hand,
    Beam,
}
