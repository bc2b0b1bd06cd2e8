namespace Velmora.Tests;

public sealed class CardTests : TestApp
{
    [Theory]
    [InlineData(0, "A")]
    [InlineData(25, "Z")]
    [InlineData(26, "a")]
    [InlineData(36, "k")]
    [InlineData(37, "m")]
    [InlineData(50, "z")]
    public void Letters_leave_out_the_one_that_looks_like_another(int index, string text) =>
        Assert.Equal(text, new AlphabetCardCollection().GetDetails(index).text);

    private static CardCollectionManager Manager(string seed)
    {
        var signals = new SignalBus();
        signals.Declare<ZingwellReloadSignal>();
        var manager = new CardCollectionManager(Seeds.Random(seed), new ContentStore("none"), signals);
        manager.Initialize();
        return manager;
    }

    [Fact]
    public void Both_players_are_dealt_the_same_collections_and_never_one_twice_in_a_row()
    {
        var (mine, theirs) = (Manager("duel"), Manager("duel"));
        CardCollection? last = null;
        for (var i = 0; i < 10; i++)
        {
            var dealt = mine.GetRandomCollection<CardCollection>(40)!;
            Assert.Equal(dealt.displayName, theirs.GetRandomCollection<CardCollection>(40)!.displayName);
            Assert.NotEqual(last, dealt);
            last = dealt;
        }
        Assert.Equal("Numbers", mine.GetRandomCollection<CardCollection>(1000)!.displayName);
    }

    [Fact]
    public void A_chosen_collection_is_found_by_its_name() => Assert.Equal(51,
        Manager("x").GetCollectionFromModData<CardCollection>(new ModCardCollection { displayName = "Letters" }, 60)!.size);

    [Fact]
    public void A_card_changes_its_face_on_its_edge()
    {
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings, bindings => bindings.Factory<LabelCard.Factory>("Injected/Widgets/LabelCard"));
        var card = scope.Get<LabelCard.Factory>().Create(new Node("table"));
        card.CardCollection = new NumbersCardCollection();
        card.flipped = true;
        card.index = 7;
        var clicks = 0;
        card.NotifyOnClick(_ => clicks++);

        card.flip(show: true);
        Host.StepFor(0.1);
        Assert.True(card.flipped);
        Host.StepFor(0.4);
        Assert.False(card.flipped);
        Assert.Equal("7", card.Node.Below<Label>()!.Text);

        Host.Tap(card.Node);
        card.clickable = false;
        Host.StepFor(0.5);
        Host.Tap(card.Node);
        Assert.Equal(1, clicks);
    }
}
