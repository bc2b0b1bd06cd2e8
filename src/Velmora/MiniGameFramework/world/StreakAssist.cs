namespace Velmora;

/// <summary>
/// Picks items at random by weight and avoids repetitions: the picked item loses weight and all others gain some. The caller
/// passes the random numbers, so that both players of a duel get the same items.
/// </summary>
public sealed class StreakAssist : Component
{
    /// <param name="gameItem">The game's own object for this item.</param>
    public sealed class Item(object gameItem, int weight, int maxWeight)
    {
        public object GameItem => gameItem;

        /// <summary>Current weight. It may fall below 0.</summary>
        public int Weight { get; set; } = weight;
        public int MaxWeight => maxWeight;

        /// <summary>The item can be picked. Others still gain weight.</summary>
        public bool ValidOption { get; set; } = true;
    }

    private List<Item> _items = [];
    private int _decrease = 50,
        _increase = 20;
    private Item? _defaultItem;

    public IEnumerable<Item> ValidItems => _items.Where(item => item.ValidOption);

    /// <param name="defaultItem">Picked if no item has any weight left. Null keeps the previous default.</param>
    public void SetUp(List<Item> items, int decrease, int increase, Item? defaultItem)
    {
        (_items, _decrease, _increase) = (items, decrease, increase);
        foreach (var item in items)
            item.ValidOption = true;
        _defaultItem = defaultItem ?? _defaultItem;
    }

    public Item? GetItem(ISeededRandom randomizer)
    {
        var total = ValidItems.Sum(item => item.Weight);
        if (total <= 0)
        {
            if (_defaultItem == null)
                return null;
            RaiseOthers(_defaultItem);
            return _defaultItem.ValidOption ? _defaultItem : null;
        }
        var draw = randomizer.Range(0, total);
        var sum = 0;
        var picked = ValidItems.First(item => (sum += item.Weight) >= draw);
        picked.Weight -= _decrease;
        RaiseOthers(picked);
        return picked;
    }

    public void InvalidateItem(object gameItem) => SetValid(gameItem, false);

    public void ItemValidAgain(object gameItem) => SetValid(gameItem, true);

    private void SetValid(object gameItem, bool valid)
    {
        if (_items.Find(item => item.GameItem.Equals(gameItem)) is { } found)
            found.ValidOption = valid;
    }

    private void RaiseOthers(Item picked)
    {
        foreach (var item in _items)
        {
            if (item != picked)
                item.Weight = Math.Min(item.Weight + _increase, item.MaxWeight);
        }
    }
}
