namespace Engine;

/// <summary>Takes a press: the mouse shows a hand over it, or a beam where text is typed.</summary>
public interface IPressable
{
    bool Interactable => true;
}

/// <summary>Something that can be selected: by a press, by code or with Tab.</summary>
public interface IControl : IPressable;

/// <summary>What the mouse looks like.</summary>
public enum PointerLook
{
    Arrow,
    Hand,
    Beam,
}
