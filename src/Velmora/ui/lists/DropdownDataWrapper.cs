namespace Velmora;

/// <summary>Lets the dropdown on the same node use values of a type instead of option numbers.</summary>
public abstract class DropdownDataWrapper<T> : Component
    where T : struct
{
    private bool _hasInitedDropdown;

    protected DropdownWidget Dropdown { get; private set; } = null!;

    public T SelectedData
    {
        get => GetSelectedData();
        set
        {
            if (!_hasInitedDropdown)
                Dropdown.SetOptions(GenerateOptions());
            _hasInitedDropdown = true;
            SetSelectedData(value);
        }
    }

    protected abstract T GetSelectedData();
    protected abstract void SetSelectedData(T selectedData);
    protected abstract List<string> GenerateOptions();

    /// <summary>Finds the dropdown on the same node.</summary>
    protected virtual void Reset() => Dropdown = Node.Get<DropdownWidget>()!;

    protected override void Attached() => Reset();

    // The dropdown clears its options when it is hidden.
    protected override void OnHide() => _hasInitedDropdown = false;
}
