namespace Velmora;

/// <summary>
/// Picks by weight, but seldom the same thing twice in a row: what was picked loses weight, everything else gains some. The
/// chance is the caller's, so that both players of a duel are given the same things.
/// </summary>
public sealed class StreakAssist : Component
{
    /// <param name="gameItem">What the item stands for.</param>
    public sealed class Item(object gameItem, int weight, int maxWeight)
    {
        public object GameItem => gameItem;

        /// <summary>May fall below zero.</summary>
        public int Weight { get; set; } = weight;
        public int MaxWeight => maxWeight;

        /// <summary>Only these take part in a pick; the others still gain weight.</summary>
        public bool ValidOption { get; set; } = true;
    }

    private List<Item> _items = [];
    private int _decrease = 50,
        _increase = 20;
    private Item? _defaultItem;

    public IEnumerable<Item> ValidItems => _items.Where(item => item.ValidOption);

    /// <param name="defaultItem">The answer when no weight is left; none keeps the earlier one.</param>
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
