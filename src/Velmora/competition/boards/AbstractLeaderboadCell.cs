/*
 * Draws one leaderboard entry in a row that can be emptied and filled again. Refresh shows what
 * the entry holds at once, then loads the rest of the player and draws face and name a second
 * time. Subclasses supply FormatScore and create their rows through Build, which assigns the
 * widgets that the other methods rely on.
 */
namespace Velmora;

/// <summary>A row of a leaderboard: rank, face, name and score. The first three ranks have a coloured tag.</summary>
public abstract class AbstractLeaderboadCell<T> : InfiniteListItem<T>
    where T : LeaderboardDataResponse._LeaderboardData
{
    private static readonly MedalInfo[] _medalCols = [new(Look.Gold, Look.Ink), new(Look.Silver, Look.Ink), new(Look.Bronze, Look.Ink)];

    [Inject]
    protected readonly PlayerManager _playerManager = null!;

    [Inject]
    protected readonly ILocalUser _localUser = null!;

    protected Box _background = null!;
    protected Label _rank = null!,
        _name = null!,
        _score = null!;
    private Box _medal = null!;
    private Avatar _face = null!;
    private IPlayer? _player;

    public readonly record struct MedalInfo(Rgba baseCol, Rgba text);

    public IPlayer? Player => _player;

    public bool isLocalPlayer => _player != null && _player.velmoraID == _localUser.velmoraID;

    protected abstract string FormatScore(T entry);

    public override async void Refresh()
    {
        var entry = Data!;
        _rank.Text = "";
        if (entry.Rank is { } rank)
            _rank.Tally(rank);
        _score.Text = FormatScore(entry);
        // Must be set before the medal and background, because isLocalPlayer reads _player. If no
        // player is found, the row still shows rank and score, and face and name stay as they
        // were.
        var player = _player = entry.UserId == _localUser.velmoraID ? _localUser : _playerManager.Get(entry.UserId);
        // Ranks 1 to 3 pass through and the rest, including a missing rank, become 0. Rank 2 then
        // picks index 1, silver.
        ShowMedal(entry.Rank is >= 1 and <= 3 ? (int)entry.Rank : 0);
        _background.Style = isLocalPlayer ? Styles.OwnRow : Styles.Row;
        if (player == null)
            return;
        // The board's name is written to the player object itself. The local player and empty
        // names are left out.
        if (!isLocalPlayer && !string.IsNullOrEmpty(entry.UserName))
            player.name = entry.UserName;
        Introduce(player);
        if (isLocalPlayer)
            return;
        // The board has only ids and names, so load the rest.
        await player.RefreshPlayer(false);
        // During the wait the row may have been given another entry or been destroyed, and a late
        // answer must not draw over it.
        if (_player == player && this.Exists())
            Introduce(player);
    }

    private void Introduce(IPlayer player)
    {
        _face.Show(player);
        _name.Text = player.shortenedName;
    }

    /// <param name="rank">0 when the player has no rank.</param>
    private void ShowMedal(int rank)
    {
        _medal.Node.On = rank > 0;
        _rank.Color =
            rank > 0 ? _medalCols[rank - 1].text
            : isLocalPlayer ? Look.Cream
            : Look.Mist;
        if (rank > 0)
            _medal.Style = _medal.Style with { Fill = _medalCols[rank - 1].baseCol };
    }

    public override void Reset()
    {
        base.Reset();
        _player = null;
        _rank.Text = _name.Text = _score.Text = "";
        ShowMedal(0);
    }

    /// <summary>Scales a single row to fit into a node, without the screen's margin.</summary>
    public void FitInto(Node place)
    {
        // Only the anchor is centred here; FitInto then sets size and place itself. The scale maps
        // the content width to the node's width, so the side margins stick out on both sides.
        Node.Box.Pin(0.5f, 0.5f, pivotToo: false);
        (Node.Box.Size, Node.Box.Place) = (new(Look.Width, _background.Node.Box.Size.Y), default);
        Node.Scale = new(place.Box.Size.X / Look.Content);
    }

    /// <summary>Builds a row as wide as the screen, including its margin.</summary>
    /// <param name="face">Size of the face. The other parts move with it.</param>
    /// <param name="right">Space after the score.</param>
    protected static TRow Build<TRow>(float height, float face, float right = 24)
        where TRow : AbstractLeaderboadCell<T>, new()
    {
        var node = new Node(typeof(TRow).Name);
        node.Box.Size = new(Look.Width, height);
        var ground = node.Put("Ground", Look.Margin, 0, Look.Content, height);
        var row = node.Add<TRow>();
        row._background = ground.AddBox(Styles.Row);
        // Everything on the left follows from the face size. For a face of 100, the medal is 68
        // wide and centred at 60, the face runs from 124 to 224, and the name starts at 242.
        var (middle, tile) = (face * 0.6f, face * 0.68f);
        var medal = ground.Put("Medal", middle - tile / 2, (height - tile) / 2, tile, tile);
        row._medal = medal.AddBox(new BoxStyle { Corner = tile * 0.3f });
        row._rank = ground.Text("", TextStyle.Name.At(face * 0.36f), 4, 0, middle * 2 - 8, height, Align.Middle).OneLine().Shrink(20);
        row._face = Avatar.On(ground.Put("Face", face * 1.24f, (height - face) / 2, face, face), "avatars/default-player");
        // The score column is 190 wide and ends at the right margin; the name gets what remains,
        // less a gap of 8.
        var (name, score) = (face * 2.24f + 18, Look.Content - right - 190);
        row._name = ground.Text("", TextStyle.Name.At(MathF.Max(26, face * 0.34f)), name, 0, score - name - 8, height).OneLine();
        row._score = ground.Text("", TextStyle.Number.At(face < 90 ? 38 : 46), score, 0, 190, height, Align.End).OneLine().Shrink(24);
        node.Add<ClickReaction>().Scaled = ground;
        return row;
    }
}
