using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>The paddle. It follows a finger anywhere on the field, can be wider or narrower for ten seconds, and can shoot.</summary>
public sealed class BrickBreakerPaddle : DressedMinigameAsset<BrickBreakerPaddleConfig>, IPointerDown, IPotentialDrag, IDrag
{
    private const float LaserSpeed = 45000,
        Resize = 0.2f,
        GunInset = 40,
        MinGap = 100;
    private const int ResizedSeconds = 10,
        WarningSeconds = 3,
        MaxBullets = 200;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    [Inject]
    private readonly IMiniGameSoundManager _soundManager = null!;

    private readonly Queue<BrickBreakerLaser> _bullets = [];
    private OpacityGroup _look = null!;
    private Collider _mainPaddleBoxCollider = null!,
        _catchArea = null!;
    private Label _lasersCountText = null!;
    private Node[] _guns = [];
    private float _movingPaddleOffset,
        _startingFullWidth,
        _stretchWidth,
        _height;
    private int _finger;

    /// <summary>The paddle stays within the width of this node.</summary>
    internal Node _levelSpawner = null!;
    internal Node lasersParent = null!;
    internal MG_brickBreaker mg_brickBreaker = null!;

    public float PaddleCurrentFullWidth { get; private set; }
    public Body Body => Node.Get<Body>()!;
    public int LasersLeft => _bullets.Count;

    /// <summary>Seconds of play since a finger last moved the paddle.</summary>
    internal float Unsteered { get; set; }

    public override async Task ProcessConfig()
    {
        var record = config!;
        await _artContainer.Show(record.artAssetInfo);
        // Use the stock art if this one fails, because the width of the paddle comes from its colliders.
        if (_artContainer.Art == null)
            await _artContainer.Show(new BrickBreakerPaddleConfig().artAssetInfo);
        Node.Box.Size = new(record.paddleWidth, record.paddleHeight);
        // The colliders of the art only set the width and do not collide. Limit the width, because the art may come from another player:
        // no ball would ever pass a paddle as wide as the field, and a level that cannot be cleared would never end.
        var width = _artContainer.Node.FindChildren<Collider>(true).Sum(part => part.Node.Box.Width);
        _startingFullWidth = MathF.Min(width, _levelSpawner.Box.Width - MinGap);
        (_stretchWidth, _height) = (record.paddleWidth, record.paddleHeight);
        SetFullWidth(_startingFullWidth);
        await _assetManager.LoadAudioClip(record.laserSound);
        await base.ProcessConfig();
    }

    private void SetFullWidth(float width)
    {
        PaddleCurrentFullWidth = width;
        _mainPaddleBoxCollider.Node.Box.Size = _catchArea.Node.Box.Size = new(width, _height);
    }

    // ---- touches

    private float FingerX(PointerEvent e) => WorldRoot.Of(Node).PlaceOf(e).X;

    void IPointerDown.OnPointerDown(PointerEvent e) => Grip(e);

    private void Grip(PointerEvent e) => (_finger, _movingPaddleOffset, Unsteered) = (e.Id, FingerX(e) - Node.Position.X, 0);

    // Report even the smallest movement.
    void IPotentialDrag.OnPotentialDrag(PointerEvent e) => e.UseThreshold = false;

    void IDrag.OnDrag(PointerEvent e)
    {
        // The last finger steers. Another one takes over when it is lifted.
        if (e.Id != _finger && App.Host.Pointers.Touches.Now.Any(touch => touch.Id == _finger && touch.Phase != TouchPhase.Ended))
            return;
        if (mg_brickBreaker.IsSettingBallAngle || !mg_brickBreaker.GamePlaying || e.Id != _finger)
        {
            // Set the offset again when aiming ends or another finger takes over, so that the paddle does not jump.
            Grip(e);
            return;
        }
        Node.Position = new(Inside(FingerX(e) - _movingPaddleOffset), Node.Position.Y);
        Unsteered = 0;
    }

    private float Inside(float x)
    {
        var room = MathF.Max(0, (_levelSpawner.Box.Width - PaddleCurrentFullWidth) / 2);
        return Math.Clamp(x, -room, room);
    }

    public void KeepPaddleInBounds() => Node.Position = new(Inside(Node.Position.X), Node.Position.Y);

    /// <summary>Moves down for a moment under a ball.</summary>
    public void Dip() => _look.Node.PunchPlace(new(0, -9), 0.18f, 1);

    // ---- width

    /// <summary>Makes the paddle wider than its normal width. A second pickup replaces the first.</summary>
    public void ExpandPaddle(int expand)
    {
        Stretch(Math.Clamp(expand, 0, _levelSpawner.Box.Width - _startingFullWidth));
        KeepPaddleInBounds();
    }

    /// <summary>Makes the paddle narrower than its normal width, down to its ends.</summary>
    public void ShrinkPaddle(int shrink) => Stretch(-Math.Clamp(shrink, 0, _stretchWidth));

    private void Stretch(float by)
    {
        SetFullWidth(_startingFullWidth + by);
        Node.GrowTo(new(_stretchWidth + by, _height), Resize);
        StopRoutines();
        _look.Alpha = 1;
        if (by != 0)
            Run(ReturnPaddleToNormalSize(ResizedSeconds));
    }

    private IEnumerator<Wait> ReturnPaddleToNormalSize(int time)
    {
        for (var counter = time; counter >= 1; counter--)
        {
            if (counter <= WarningSeconds)
                Run(FlashPaddle(counter));
            yield return Wait.Seconds(1);
        }
        Node.GrowTo(new(_stretchWidth, _height), Resize);
        SetFullWidth(_startingFullWidth);
        KeepPaddleInBounds();
    }

    private IEnumerator<Wait> FlashPaddle(int counter)
    {
        var half = MathF.Max(counter / 10f, 0.2f);
        for (var i = 0; i < 4 - counter; i++)
        {
            _look.FadeTo(0.35f, half).Loops(2, Loop.BackAndForth);
            yield return Wait.Seconds(2 * half);
        }
    }

    // ---- lasers

    public void GeneratePaddleBullets(int bulletCount)
    {
        // Limit the number, because it may come from another player's level.
        for (var i = 0; i < bulletCount && _bullets.Count < MaxBullets; i++)
            _bullets.Enqueue(BrickBreakerLaser.Build(lasersParent));
        ShootLasers();
    }

    /// <summary>Shoots a pair of lasers every 0.2 s. A second pickup restarts the schedule for all that are left.</summary>
    private void ShootLasers()
    {
        ShowLasers();
        CancelCalls(ShootLaser);
        for (var i = 0; i < _bullets.Count; i++)
            CallLater(ShootLaser, i / 2 * 0.2);
    }

    private void ShootLaser()
    {
        if (!_bullets.TryPeek(out var laser))
            return;
        var side = (PaddleCurrentFullWidth / 2 - GunInset) * (_bullets.Count % 2 == 0 ? 1 : -1);
        laser.Node.Position = Node.Position + new Vector2(side, 0);
        laser.Node.On = true;
        laser.OnTriggerEnter = brick => mg_brickBreaker.HandleBrickCollision(brick.Node, false, 0, true);
        laser.Node.Get<Body>()!.Push(new(0, LaserSpeed));
        _soundManager.StopSound(config!.laserSound, immediate: true);
        _soundManager.PlaySound(config.laserSound);
        ShowLasers();
        _bullets.Dequeue();
        if (_bullets.Count == 0)
            ShowLasers();
    }

    private void ShowLasers()
    {
        _lasersCountText.Text = _bullets.Count.ToString("D", CultureInfo.InvariantCulture);
        _lasersCountText.Node.On = _bullets.Count > 0;
        foreach (var gun in _guns)
            gun.On = _bullets.Count > 0;
    }

    /// <summary>Called at the end of a round. The paddle stops colliding and shooting.</summary>
    public void DisablePaddle()
    {
        _mainPaddleBoxCollider.Enabled = _catchArea.Enabled = false;
        CancelCalls(ShootLaser);
        while (_bullets.TryDequeue(out var laser))
            laser.Node.Destroy();
        ShowLasers();
    }

    protected override void OnFrame()
    {
        var side = PaddleCurrentFullWidth / 2 - GunInset;
        for (var i = 0; i < _guns.Length; i++)
            _guns[i].Position = new((i * 2 - 1) * side, 15);
    }

    // ---- the scene

    internal static BrickBreakerPaddle Build(Node world)
    {
        var node = new Node("Paddle", world);
        node.Box.Size = new(50, 44);
        var paddle = node.Add<BrickBreakerPaddle>();
        node.Add<Body>();
        // Touches count on the whole field, so that the thumb does not cover the paddle.
        var touch = new Node("Touch", node);
        touch.Box.Size = new(2 * Look.Width, 2 * Look.Height);
        touch.Add<TapArea>();
        var look = node.Fill("Look");
        paddle._look = look.Add<OpacityGroup>();
        paddle._artContainer = look.Fill("Art").Add<ArtSlot>();
        paddle._mainPaddleBoxCollider = Hull(node, "Hull");
        (paddle._mainPaddleBoxCollider.Bounce, paddle._mainPaddleBoxCollider.Friction) = (1, 0);
        paddle._catchArea = Hull(node, "Catch");
        paddle._catchArea.Trigger = true;
        paddle._guns = [Gun(node), Gun(node)];
        var count = new Node("Lasers", node);
        count.Box.Size = new(120, 44);
        paddle._lasersCountText = count.Write("", TextStyle.BigNumber.At(36), Align.Middle).Tone(Look.Ink);
        count.Position = new(0, 4);
        count.On = false;
        return paddle;
    }

    private static Node Gun(Node paddle)
    {
        var gun = paddle.Sprite("paddle-gun", 0, 0, 30, 38).Node;
        gun.On = false;
        return gun;
    }

    private static Collider Hull(Node paddle, string name)
    {
        var hull = new Node(name, paddle);
        hull.Box.Size = new(140, 44);
        return hull.Add<Collider>();
    }
}

/// <summary>A laser of the paddle. It hits only bricks.</summary>
public sealed class BrickBreakerLaser : Component
{
    /// <summary>Receives the collider of the brick that was hit.</summary>
    public Action<Collider>? OnTriggerEnter { get; set; }

    protected override void OnCreate() =>
        Node.Get<Body>()!.Entered += meeting =>
        {
            if (!Node.Exists() || meeting.Other.Node.Get<IBrickObject>() == null)
                return;
            Node.Destroy();
            OnTriggerEnter?.Invoke(meeting.Other);
        };

    internal static BrickBreakerLaser Build(Node parent)
    {
        var node = new Node("Bullet", parent) { On = false };
        node.Box.Size = new(20, 56);
        var laser = node.Add<BrickBreakerLaser>();
        (node.Add<SpritePicture>().Key, node.Get<SpritePicture>()!.Hits) = ("laser", false);
        var body = node.Add<Body>();
        (body.Kind, body.Upright) = (BodyKind.Free, true);
        node.Add<Collider>().Trigger = true;
        return laser;
    }
}
