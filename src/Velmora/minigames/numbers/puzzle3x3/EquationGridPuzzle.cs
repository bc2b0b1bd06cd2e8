namespace Velmora;

/// <summary>Nine numbers that form three equations with the same operator, and their order in the selection.</summary>
public sealed class EquationGridPuzzle
{
    public const int Equations = 3;
    public const int NumbersPerEquation = 3;
    public const int Numbers = Equations * NumbersPerEquation;

    private const string OperatorSigns = "+-x/?";
    private const string FormCodes = "-t/sp+x";

    private readonly Equation _equation;

    /// <param name="forms">Random for the terms of numbers that are shown as expressions.</param>
    public EquationGridPuzzle(string operatorTypes, int numberRange, string numberTypes, ISeededRandom random, ISeededRandom forms)
    {
        var operators = OperatorSigns.Where(operatorTypes.Contains).Select(EquationExtensions.OperatorForChar).ToList();
        Operator = operators[random.Next(operators.Count)];
        _equation = new Equation { op = Operator };

        var values = new List<int>();
        for (var i = 0; i < Equations; i++)
            values.AddRange(new Equation { op = Operator }.GenerateNumbers(0, numberRange, random));

        var slots = random.RandomizeList(random.GetSequenceIntList(Numbers));
        Tiles = values.Select((value, i) => new Tile(value, slots[i])).ToArray();

        foreach (var code in FormCodes.Where(numberTypes.Contains))
        {
            var start = random.Range(0, Numbers - 1);
            for (var i = 0; i < Numbers; i++)
            {
                if (Tiles[(start + i) % Numbers].TryForm(code, forms))
                    break;
            }
        }
    }

    public Equation.Operator Operator { get; }

    /// <summary>The tiles, three for each equation.</summary>
    public IReadOnlyList<Tile> Tiles { get; }

    /// <summary>The operator that makes the row true; Any if it is false.</summary>
    public Equation.Operator FittingOperator(int x, int y, int result) => _equation.FittingOperator(x, y, result);

    public bool IsRight(int x, int y, int result) => _equation.isCorrect(x, y, result);

    /// <summary>Indices of the remaining numbers in an order that fills the remaining rows; null if there is none.</summary>
    public IReadOnlyList<int>? Finish(IReadOnlyList<int> left)
    {
        var order = new List<int>();
        return FillRows() ? order : null;

        bool FillRows()
        {
            if (order.Count == left.Count)
                return true;
            var free = Enumerable.Range(0, left.Count).Except(order).ToList();
            foreach (var x in free)
            {
                foreach (var y in free)
                {
                    foreach (var result in free)
                    {
                        if (x == y || y == result || result == x || !IsRight(left[x], left[y], left[result]))
                            continue;
                        order.AddRange([x, y, result]);
                        if (FillRows())
                            return true;
                        order.RemoveRange(order.Count - NumbersPerEquation, NumbersPerEquation);
                    }
                }
            }
            return false;
        }
    }

    public sealed class Tile(int number, int slot)
    {
        private bool _hasForm;

        public int Number { get; } = number;

        /// <summary>Place in the selection where the tile starts.</summary>
        public int Slot { get; } = slot;

        public string Text { get; private set; } = VelmoraMath.ToComplicatedForm(number, 'n', false, true);

        internal bool TryForm(char code, ISeededRandom forms)
        {
            if (_hasForm)
                return false;
            var text = VelmoraMath.ToComplicatedForm(Number, code, true, true, forms);
            if (text == "")
                return false;
            Text = text;
            return _hasForm = true;
        }
    }
}
