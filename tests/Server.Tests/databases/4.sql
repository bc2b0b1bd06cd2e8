-- Made by the last server that kept network addresses. Mei and Ben have a duel, a chat and a tournament, and the account of Cleo is closed.
PRAGMA foreign_keys = OFF;
BEGIN TRANSACTION;
CREATE TABLE ad_hide (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, until INTEGER NOT NULL) WITHOUT ROWID;
CREATE TABLE block (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, blocked TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    since INTEGER NOT NULL, reported INTEGER NOT NULL, PRIMARY KEY (player, blocked)
) WITHOUT ROWID;
INSERT INTO block VALUES
    ('mei','cleo',1798741063438,1);
CREATE TABLE block_place (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL, blocked TEXT NOT NULL, since INTEGER NOT NULL,
    PRIMARY KEY (player, place, blocked)
) WITHOUT ROWID;
INSERT INTO block_place VALUES
    ('mei','','cleo',1798741063438);
CREATE TABLE chat (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, partner TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    newest INTEGER NOT NULL, read INTEGER NOT NULL DEFAULT 0, unread INTEGER NOT NULL DEFAULT 0, near INTEGER NOT NULL DEFAULT 0, met INTEGER NOT NULL DEFAULT 0, place TEXT, talks INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, partner)
) WITHOUT ROWID;
INSERT INTO chat VALUES
    ('ben','mei',1798741063426,0,1,2,1,'EE1BBF72693649F2',1),
    ('mei','ben',1798741063426,0,1,2,1,'EE1BBF72693649F2',1);
CREATE TABLE chat_gift (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, gift TEXT NOT NULL, waiting INTEGER NOT NULL,
    PRIMARY KEY (player, gift)
) WITHOUT ROWID;
CREATE TABLE chat_message (
    one TEXT NOT NULL REFERENCES player ON DELETE CASCADE, two TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    at INTEGER NOT NULL, sender TEXT, text TEXT NOT NULL, id TEXT, place TEXT, opened INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (one, two, at)
) WITHOUT ROWID;
INSERT INTO chat_message VALUES
    ('ben','mei',1798741063414,'mei','Well played','m1',NULL,0),
    ('ben','mei',1798741063426,'ben','Again?','m2',NULL,0);
CREATE TABLE closed_account (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, last_day INTEGER NOT NULL, name TEXT, photo_url TEXT
) WITHOUT ROWID;
INSERT INTO closed_account VALUES
    ('cleo',20833,'Cleo',NULL);
CREATE TABLE comment (
    id INTEGER PRIMARY KEY AUTOINCREMENT, game TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    at INTEGER NOT NULL, message TEXT NOT NULL
, call TEXT, behind INTEGER NOT NULL DEFAULT 0, place TEXT);
INSERT INTO comment VALUES
    (1,'reflex','ben',1798741063,'Quick!',NULL,0,'EE1BBF72693649F2');
CREATE TABLE counted_round (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, day INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, id)
) WITHOUT ROWID;
INSERT INTO counted_round VALUES
    ('ben','r1',20818),
    ('mei','r0',20818);
CREATE TABLE daily_token (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, taken INTEGER NOT NULL, day INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
CREATE TABLE database_step (name TEXT PRIMARY KEY) WITHOUT ROWID;
INSERT INTO database_step VALUES
    ('ad hide'), ('block'), ('block place'), ('block place since'), ('block today'), ('block today near'), ('chat'), ('chat gift'),
    ('chat gift opened'), ('chat message place'), ('chat met'), ('chat near'), ('chat newest'), ('chat place'), ('chat talks'),
    ('chat unread'), ('chat written'), ('closed account'), ('comment'), ('comment behind'), ('comment call'), ('comment of player'),
    ('comment place'), ('comment seen'), ('counted round'), ('daily token'), ('daily token day'), ('decoration'), ('division'),
    ('duel'), ('duel ended'), ('duel from stranger'), ('duel game key'), ('duel game last'), ('duel game of week'), ('duel game private'),
    ('duel game running'), ('duel invited'), ('duel invited anyway'), ('duel invited earlier'), ('duel member place'), ('duel near'),
    ('duel options'), ('duel players'), ('duel settled up to'), ('duel week'), ('duel week done'), ('duel week done before'),
    ('duel week of player'), ('duel week result'), ('duel week told'), ('duel week unseen'), ('follow'), ('follow behind'),
    ('follow count'), ('follow place'), ('followers'), ('former email'), ('game likes'), ('goal'), ('identity session'),
    ('invitation'), ('known device'), ('known device session'), ('lab game'), ('lab game behind'), ('lab game beside'), ('lab game gone'),
    ('lab game gone later'), ('lab game lists'), ('lab game newness'), ('lab game picture'), ('lab game place'), ('lab game remixable'),
    ('lab game shown'), ('lab game template'), ('last seen'), ('league'), ('league apart'), ('league company'), ('league place'),
    ('leaving'), ('library asset'), ('login calendar'), ('login look'), ('lost email'), ('mailbox'), ('mailbox of letters'),
    ('mailed password'), ('opponent viewed'), ('payment'), ('photo looked at'), ('picture'), ('player'), ('player game'),
    ('player game favorite'), ('player game forgotten'), ('player game forgotten soon'), ('player game of the fair kept'),
    ('player origin'), ('player place'), ('player place left'), ('player waits'), ('player who never played'), ('player who waits'),
    ('players of a place'), ('push token'), ('removed picture'), ('robot'), ('robot evening'), ('robot play'), ('robot week'),
    ('robots stay'), ('round age'), ('round count'), ('round count most'), ('round day'), ('round pace'), ('score'), ('score band'),
    ('score band left'), ('score old'), ('score place'), ('server day'), ('session'), ('session by device'), ('session opened by'),
    ('solo bonus'), ('solo round'), ('tournament'), ('tournament apart'), ('tournament company'), ('tournament place'), ('tournament robot measure'),
    ('tournament room usual'), ('video ticket'), ('viewed opponent'), ('virtual good');
CREATE TABLE decoration (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, key TEXT NOT NULL, paid INTEGER NOT NULL, PRIMARY KEY (player, key)
) WITHOUT ROWID;
CREATE TABLE decoration_video (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, key TEXT NOT NULL, watched INTEGER NOT NULL DEFAULT 0,
    target INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, key)
) WITHOUT ROWID;
CREATE TABLE duel (
    id TEXT PRIMARY KEY,
    one TEXT NOT NULL REFERENCES player ON DELETE CASCADE, two TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    active TEXT, finished TEXT, selector TEXT NOT NULL, updated INTEGER NOT NULL,
    robot_at INTEGER
, near INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
INSERT INTO duel VALUES
    ('ben.mei','ben','mei','aa12450cb8c03f1f2666d179','6095162fd68a31adaaa9efc7','ben',1798741063410,NULL,1);
CREATE TABLE duel_declined (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, inviter TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    PRIMARY KEY (player, inviter)
) WITHOUT ROWID;
CREATE TABLE duel_ended (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, updated INTEGER NOT NULL) WITHOUT ROWID;
CREATE TABLE duel_game (
    id TEXT PRIMARY KEY, duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE, game TEXT NOT NULL, kind TEXT NOT NULL,
    config TEXT, picker TEXT NOT NULL, winner TEXT, week INTEGER, updated INTEGER NOT NULL
) WITHOUT ROWID;
INSERT INTO duel_game VALUES
    ('6095162fd68a31adaaa9efc7','ben.mei','reflex','Stock',NULL,'mei','mei',1798329600000,1798741063371),
    ('aa12450cb8c03f1f2666d179','ben.mei','reflex','Stock',NULL,'ben',NULL,NULL,1798741063410);
CREATE TABLE duel_member (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE,
    accepted INTEGER NOT NULL, muted INTEGER NOT NULL DEFAULT 0, nudged INTEGER NOT NULL DEFAULT 0, place TEXT, stranger INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, duel)
) WITHOUT ROWID;
INSERT INTO duel_member VALUES
    ('ben','ben.mei',1,0,0,'EE1BBF72693649F2',0),
    ('mei','ben.mei',1,0,0,'EE1BBF72693649F2',0);
CREATE TABLE duel_reward (
    game TEXT NOT NULL REFERENCES duel_game ON DELETE CASCADE, player TEXT NOT NULL, PRIMARY KEY (game, player)
) WITHOUT ROWID;
INSERT INTO duel_reward VALUES
    ('6095162fd68a31adaaa9efc7','ben');
CREATE TABLE duel_settled (week INTEGER NOT NULL, duel TEXT NOT NULL DEFAULT '');
INSERT INTO duel_settled VALUES
    (1798329600000,'');
CREATE TABLE duel_turn (
    game TEXT NOT NULL REFERENCES duel_game ON DELETE CASCADE, player TEXT NOT NULL,
    score INTEGER NOT NULL, surrendered INTEGER NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (game, player)
) WITHOUT ROWID;
INSERT INTO duel_turn VALUES
    ('6095162fd68a31adaaa9efc7','ben',600,0,1798741063370),
    ('6095162fd68a31adaaa9efc7','mei',700,0,1798741063356),
    ('aa12450cb8c03f1f2666d179','ben',700,0,1798741063410);
CREATE TABLE duel_week (
    duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE, week INTEGER NOT NULL, player TEXT NOT NULL,
    wins INTEGER NOT NULL, unseen INTEGER NOT NULL DEFAULT 0, told INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (duel, week, player)
) WITHOUT ROWID;
INSERT INTO duel_week VALUES
    ('ben.mei',1798329600000,'ben',0,0,0),
    ('ben.mei',1798329600000,'mei',1,0,0);
CREATE TABLE duel_week_done (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, week INTEGER NOT NULL) WITHOUT ROWID;
CREATE TABLE duel_week_result (
    duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE, week INTEGER NOT NULL, PRIMARY KEY (duel, week)
) WITHOUT ROWID;
CREATE TABLE duel_week_reward (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, week INTEGER NOT NULL, duels INTEGER NOT NULL,
    coins INTEGER NOT NULL, xp INTEGER NOT NULL, claimed INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, week)
) WITHOUT ROWID;
CREATE TABLE follow (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, followed TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    since INTEGER NOT NULL, behind INTEGER NOT NULL DEFAULT 0, place TEXT, PRIMARY KEY (player, followed)
) WITHOUT ROWID;
INSERT INTO follow VALUES
    ('ben','mei',1798741063436,0,'EE1BBF72693649F2');
CREATE TABLE follow_count (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, followers INTEGER NOT NULL
) WITHOUT ROWID;
INSERT INTO follow_count VALUES
    ('mei',1);
CREATE TABLE former_email (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, email TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, email)
) WITHOUT ROWID;
INSERT INTO former_email VALUES
    ('mei','mei@example.org',1767200000000);
CREATE TABLE game_asset (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL, asset TEXT NOT NULL,
    PRIMARY KEY (player, game, asset)
) WITHOUT ROWID;
CREATE TABLE game_comments (game TEXT PRIMARY KEY, comments INTEGER NOT NULL) WITHOUT ROWID;
INSERT INTO game_comments VALUES
    ('reflex',1);
CREATE TABLE game_likes (game TEXT PRIMARY KEY, likes INTEGER NOT NULL) WITHOUT ROWID;
INSERT INTO game_likes VALUES
    ('reflex',1);
CREATE TABLE game_plays (game TEXT PRIMARY KEY, plays INTEGER NOT NULL, robots INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
INSERT INTO game_plays VALUES
    ('reflex',2,0);
CREATE TABLE goal (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, key TEXT NOT NULL, day INTEGER NOT NULL,
    progress INTEGER NOT NULL DEFAULT 0, collected INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, key)
) WITHOUT ROWID;
INSERT INTO goal VALUES
    ('cleo','0_Daily_All',20818,0,0),
    ('ben','0_Daily_All',20818,1,0),
    ('ben','1_Daily_Decoration_Change',20818,0,0),
    ('mei','0_Daily_All',20818,0,0),
    ('mei','1_Daily_Decoration_Change',20818,0,0);
CREATE TABLE goal_day (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, day INTEGER NOT NULL,
    exchanges INTEGER NOT NULL DEFAULT 0, extra INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;
INSERT INTO goal_day VALUES
    ('cleo',20818,0,0),
    ('ben',20818,0,0),
    ('mei',20818,0,0);
CREATE TABLE identity (
    kind TEXT NOT NULL, id TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, session TEXT,
    PRIMARY KEY (kind, id)
) WITHOUT ROWID;
INSERT INTO identity VALUES
    ('device','phone','mei',NULL),
    ('device','tablet','ben',NULL),
    ('device','television','cleo',NULL);
CREATE TABLE instant_config (id TEXT PRIMARY KEY, game TEXT NOT NULL, config TEXT NOT NULL) WITHOUT ROWID;
CREATE TABLE invitation (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, host TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    played INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;
CREATE TABLE known_device (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, device TEXT NOT NULL, session TEXT, PRIMARY KEY (player, device)
) WITHOUT ROWID;
CREATE TABLE lab_game (
    number INTEGER PRIMARY KEY, key TEXT NOT NULL UNIQUE, creator TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    template TEXT NOT NULL, state TEXT NOT NULL, remixable INTEGER NOT NULL, created INTEGER NOT NULL, modified INTEGER NOT NULL,
    published INTEGER, icon TEXT, preview TEXT, record TEXT NOT NULL
, place TEXT, unlisted INTEGER NOT NULL DEFAULT 0, behind INTEGER NOT NULL DEFAULT 0, newness INTEGER NOT NULL DEFAULT 0);
INSERT INTO lab_game VALUES
    (1,'3fc7245c03e0acb5f65591f6','mei','brickbreaker','Published',1,1798741063455,1798741063484,1798741063484,'brickbreaker.png','','{"title":"Up, Up","description":"Pop it","cellColor":"FF6D63","gameConfigs":{"Easy":"{\"totalLives\":2}"},"presetMapping":{},"favoritePresetsJson":"[]","assetManifest":[],"remixHistory":null,"saveId":null,"iconIsChosen":null,"previewIsChosen":null}','EE1BBF72693649F2',0,0,1);
CREATE TABLE league_game (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL, PRIMARY KEY (player, game)
) WITHOUT ROWID;
CREATE TABLE league_member (
    week INTEGER NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    division INTEGER NOT NULL, cohort INTEGER NOT NULL, company TEXT NOT NULL DEFAULT '', place TEXT, PRIMARY KEY (week, player)
) WITHOUT ROWID;
INSERT INTO league_member VALUES
    (2973,'ben',0,0,'','EE1BBF72693649F2'),
    (2973,'mei',0,0,'','EE1BBF72693649F2');
CREATE TABLE league_result (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, week INTEGER NOT NULL, board TEXT NOT NULL,
    change INTEGER NOT NULL, reward TEXT,
    viewed INTEGER NOT NULL DEFAULT 0, claimed INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, week)
) WITHOUT ROWID;
CREATE TABLE leaving (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, ready INTEGER NOT NULL) WITHOUT ROWID;
CREATE TABLE library_asset (
    number INTEGER PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL,
    kind TEXT NOT NULL, name TEXT, files TEXT, created INTEGER NOT NULL, UNIQUE (player, id)
);
CREATE TABLE login_calendar (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, claimed INTEGER NOT NULL DEFAULT 0,
    last INTEGER NOT NULL DEFAULT 0, doubled INTEGER NOT NULL DEFAULT 0, filled INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;
CREATE TABLE login_look (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, calendar INTEGER NOT NULL, look TEXT NOT NULL
) WITHOUT ROWID;
CREATE TABLE lost_email (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, email TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, email)
) WITHOUT ROWID;
INSERT INTO lost_email VALUES
    ('mei','mei@example.org',1767200000000);
CREATE TABLE mailbox (
    address TEXT PRIMARY KEY COLLATE NOCASE, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE
) WITHOUT ROWID;
CREATE TABLE mailed_password (address TEXT PRIMARY KEY, password TEXT NOT NULL, until INTEGER NOT NULL) WITHOUT ROWID;
CREATE TABLE payment (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, PRIMARY KEY (player, id)
) WITHOUT ROWID;
INSERT INTO payment VALUES
    ('mei','one');
CREATE TABLE picture (
    name TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, bytes INTEGER NOT NULL
, removed INTEGER) WITHOUT ROWID;
CREATE TABLE player (
    id TEXT PRIMARY KEY, pvp_id TEXT NOT NULL UNIQUE COLLATE NOCASE, created INTEGER NOT NULL,
    email TEXT UNIQUE COLLATE NOCASE, password TEXT, name TEXT, gender TEXT, country TEXT, detected_country TEXT, photo_url TEXT, client TEXT,
    coins INTEGER NOT NULL, hints INTEGER NOT NULL DEFAULT 0, freezes INTEGER NOT NULL DEFAULT 0,
    xp INTEGER NOT NULL DEFAULT 0, gems INTEGER NOT NULL, replay_tokens INTEGER NOT NULL,
    greeted INTEGER NOT NULL DEFAULT 0, accepted_terms INTEGER NOT NULL DEFAULT 0, sessions INTEGER NOT NULL DEFAULT 0,
    login_day INTEGER NOT NULL DEFAULT 0, login_streak INTEGER NOT NULL DEFAULT 0, best_login_streak INTEGER NOT NULL DEFAULT 0
, division INTEGER, waits INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
INSERT INTO player VALUES
    ('cleo','7KFRW',1797963462904,NULL,NULL,NULL,NULL,NULL,'DE',NULL,'{"version":null,"platform":null,"attribution":null}',500,0,0,1000,7,3,1,0,1,20818,1,1,NULL,0),
    ('ben','N7ZPC',1797963462897,NULL,NULL,'Ben',NULL,NULL,'DE',NULL,'{"version":null,"platform":null,"attribution":null}',540,0,0,1030,7,3,1,0,1,20818,1,1,0,0),
    ('mei','QRH3K',1797963462819,'mei@example.com',NULL,'Mei',NULL,NULL,'DE',NULL,'{"version":null,"platform":null,"attribution":null}',539,0,0,1020,7,3,1,0,1,20818,1,1,0,0),
    ('b07000000000000000000001','BOT01',0,NULL,NULL,'Pip',NULL,NULL,NULL,'profileStockPhotos/Robot_Avatar_1000',NULL,0,0,0,1649,0,0,0,0,0,0,0,0,NULL,0),
    ('b07000000000000000000002','BOT02',0,NULL,NULL,'Bolt',NULL,NULL,NULL,'profileStockPhotos/Robot_Avatar_1001',NULL,0,0,0,1230,0,0,0,0,0,0,0,0,NULL,0),
    ('b07000000000000000000003','BOT03',0,NULL,NULL,'Gizmo',NULL,NULL,NULL,'profileStockPhotos/Robot_Avatar_1002',NULL,0,0,0,1738,0,0,0,0,0,0,0,0,NULL,0),
    ('b07000000000000000000004','BOT04',0,NULL,NULL,'Rusty',NULL,NULL,NULL,'profileStockPhotos/Robot_Avatar_1003',NULL,0,0,0,1430,0,0,0,0,0,0,0,0,NULL,0),
    ('b07000000000000000000005','BOT05',0,NULL,NULL,'Tock',NULL,NULL,NULL,'profileStockPhotos/Robot_Avatar_1004',NULL,0,0,0,1015,0,0,0,0,0,0,0,0,NULL,0),
    ('b07000000000000000000006','BOT06',0,NULL,NULL,'Widget',NULL,NULL,NULL,'profileStockPhotos/Robot_Avatar_1005',NULL,0,0,0,896,0,0,0,0,0,0,0,0,NULL,0),
    ('b07000000000000000000007','BOT07',0,NULL,NULL,'Sprocket',NULL,NULL,NULL,'profileStockPhotos/Robot_Avatar_1006',NULL,0,0,0,2221,0,0,0,0,0,0,0,0,NULL,0),
    ('b07000000000000000000008','BOT08',0,NULL,NULL,'Beep',NULL,NULL,NULL,'profileStockPhotos/Robot_Avatar_1007',NULL,0,0,0,832,0,0,0,0,0,0,0,0,NULL,0),
    ('b07000000000000000000009','BOT09',0,NULL,NULL,'Dynamo',NULL,NULL,NULL,'profileStockPhotos/Robot_Avatar_1008',NULL,0,0,0,2481,0,0,0,0,0,0,0,0,NULL,0),
    ('b07000000000000000000010','BOT10',0,NULL,NULL,'Cog',NULL,NULL,NULL,'profileStockPhotos/Robot_Avatar_1009',NULL,0,0,0,1297,0,0,0,0,0,0,0,0,NULL,0);
CREATE TABLE player_game (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL,
    best INTEGER NOT NULL DEFAULT 0, lowest INTEGER, tutorial_seen INTEGER NOT NULL DEFAULT 0,
    played INTEGER NOT NULL DEFAULT 0, liked INTEGER NOT NULL DEFAULT 0, favorite INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (player, game)
) WITHOUT ROWID;
INSERT INTO player_game VALUES
    ('ben','reflex',2990,2990,0,1798741063316,1767200000000,1767200000000),
    ('mei','reflex',3000,3000,0,1798741063225,0,0);
CREATE TABLE player_origin (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, af_data TEXT NOT NULL) WITHOUT ROWID;
CREATE TABLE player_place (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL) WITHOUT ROWID;
INSERT INTO player_place VALUES
    ('cleo','EE1BBF72693649F2'),
    ('ben','EE1BBF72693649F2'),
    ('mei','EE1BBF72693649F2');
CREATE TABLE player_place_left (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, place)
) WITHOUT ROWID;
CREATE TABLE push_token (
    token TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, system TEXT NOT NULL, since INTEGER NOT NULL
) WITHOUT ROWID;
CREATE TABLE report (
    id INTEGER PRIMARY KEY, at INTEGER NOT NULL, player TEXT REFERENCES player ON DELETE SET NULL,
    reported TEXT NOT NULL REFERENCES player ON DELETE CASCADE, explanation TEXT NOT NULL
);
INSERT INTO report VALUES
    (1,1798741063438,'mei','cleo','Rude');
CREATE TABLE robot (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, skill REAL NOT NULL, pace INTEGER NOT NULL
, week INTEGER NOT NULL DEFAULT 0, earned INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
INSERT INTO robot VALUES
    ('b07000000000000000000001',0.9,8,2973,1589),
    ('b07000000000000000000002',0.95,12,2973,1050),
    ('b07000000000000000000003',0.95,40,2973,1418),
    ('b07000000000000000000004',0.88,90,2973,1340),
    ('b07000000000000000000005',1.05,60,2973,315),
    ('b07000000000000000000006',1.0,150,2973,446),
    ('b07000000000000000000007',1.1,240,2973,1121),
    ('b07000000000000000000008',0.9,30,2973,592),
    ('b07000000000000000000009',1.15,400,2973,881),
    ('b07000000000000000000010',0.98,600,2973,757);
CREATE TABLE robot_evening (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, day INTEGER NOT NULL) WITHOUT ROWID;
INSERT INTO robot_evening VALUES
    ('ben',20818),
    ('mei',20818);
CREATE TABLE robot_guest (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE) WITHOUT ROWID;
INSERT INTO robot_guest VALUES
    ('ben'),
    ('mei');
CREATE TABLE round_count (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, period TEXT NOT NULL, subject TEXT NOT NULL,
    rounds INTEGER NOT NULL, PRIMARY KEY (player, period, subject)
) WITHOUT ROWID;
INSERT INTO round_count VALUES
    ('ben','all','all',1),
    ('ben','all','category.numbers',1),
    ('ben','all','game.reflex',1),
    ('ben','all','lost.all',1),
    ('ben','all','lost.category.numbers',1),
    ('ben','all','lost.game.reflex',1),
    ('mei','all','all',1),
    ('mei','all','category.numbers',1),
    ('mei','all','game.reflex',1),
    ('mei','all','won.all',1),
    ('mei','all','won.category.numbers',1),
    ('mei','all','won.game.reflex',1);
CREATE TABLE round_pace (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, until INTEGER NOT NULL) WITHOUT ROWID;
INSERT INTO round_pace VALUES
    ('ben',1798737478316),
    ('mei',1798737473225);
CREATE TABLE score (
    board TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, score INTEGER NOT NULL, at INTEGER NOT NULL,
    PRIMARY KEY (board, player)
) WITHOUT ROWID;
INSERT INTO score VALUES
    ('LeaguePoints.cohort.0.division.0.week.2026-53','ben',30,1798741063410),
    ('LeaguePoints.cohort.0.division.0.week.2026-53','mei',20,1798741063356),
    ('Tournament.7404dcbcb27bb490e57e145c','mei',0,1798741063501),
    ('Tournament.7404dcbcb27bb490e57e145c','b07000000000000000000001',0,1798741063501),
    ('Tournament.7404dcbcb27bb490e57e145c','b07000000000000000000002',0,1798741063501),
    ('Tournament.7404dcbcb27bb490e57e145c','b07000000000000000000003',0,1798741063501),
    ('Tournament.7404dcbcb27bb490e57e145c','b07000000000000000000004',0,1798741063501),
    ('Tournament.7404dcbcb27bb490e57e145c','b07000000000000000000005',0,1798741063501),
    ('Tournament.7404dcbcb27bb490e57e145c','b07000000000000000000006',0,1798741063501),
    ('Tournament.7404dcbcb27bb490e57e145c','b07000000000000000000007',0,1798741063501),
    ('Tournament.7404dcbcb27bb490e57e145c','b07000000000000000000008',0,1798741063501),
    ('Tournament.7404dcbcb27bb490e57e145c','b07000000000000000000009',0,1798741063501),
    ('Tournament.7404dcbcb27bb490e57e145c','b07000000000000000000010',0,1798741063501),
    ('XPBoardCountryMonthly.country..month.11_2026','ben',30,1798741063410),
    ('XPBoardCountryMonthly.country..month.11_2026.unseen','mei',20,1798741063356),
    ('XPBoardCountryPartWeekly.country..week.2026_11_27','ben',30,1798741063410),
    ('XPBoardCountryPartWeekly.country..week.2026_11_27.unseen','mei',20,1798741063356),
    ('XPBoardGlobalMonthly.month.11_2026','ben',30,1798741063410),
    ('XPBoardGlobalMonthly.month.11_2026.unseen','mei',20,1798741063356),
    ('XPBoardGlobalPartWeekly.week.2026_11_27','ben',30,1798741063410),
    ('XPBoardGlobalPartWeekly.week.2026_11_27.unseen','mei',20,1798741063356),
    ('reflex.week.2026_12_27','mei',3000,1798741063225),
    ('reflex.week.2026_12_27.unseen','ben',2990,1798741063316);
CREATE TABLE score_band (
    board TEXT NOT NULL, band INTEGER NOT NULL, players INTEGER NOT NULL, PRIMARY KEY (board, band)
) WITHOUT ROWID;
INSERT INTO score_band VALUES
    ('LeaguePoints.cohort.0.division.0.week.2026-53',1,2),
    ('Tournament.7404dcbcb27bb490e57e145c',0,11),
    ('XPBoardCountryMonthly.country..month.11_2026',1,1),
    ('XPBoardCountryMonthly.country..month.11_2026.unseen',1,1),
    ('XPBoardCountryPartWeekly.country..week.2026_11_27',1,1),
    ('XPBoardCountryPartWeekly.country..week.2026_11_27.unseen',1,1),
    ('XPBoardGlobalMonthly.month.11_2026',1,1),
    ('XPBoardGlobalMonthly.month.11_2026.unseen',1,1),
    ('XPBoardGlobalPartWeekly.week.2026_11_27',1,1),
    ('XPBoardGlobalPartWeekly.week.2026_11_27.unseen',1,1),
    ('reflex.week.2026_12_27',150,1),
    ('reflex.week.2026_12_27.unseen',149,1);
CREATE TABLE score_place (
    board TEXT NOT NULL, player TEXT NOT NULL, place TEXT NOT NULL, PRIMARY KEY (board, player),
    FOREIGN KEY (board, player) REFERENCES score ON DELETE CASCADE
) WITHOUT ROWID;
INSERT INTO score_place VALUES
    ('XPBoardCountryMonthly.country..month.11_2026','ben','EE1BBF72693649F2'),
    ('XPBoardCountryPartWeekly.country..week.2026_11_27','ben','EE1BBF72693649F2'),
    ('XPBoardGlobalMonthly.month.11_2026','ben','EE1BBF72693649F2'),
    ('XPBoardGlobalPartWeekly.week.2026_11_27','ben','EE1BBF72693649F2'),
    ('reflex.week.2026_12_27','mei','EE1BBF72693649F2');
CREATE TABLE server_day (turn INTEGER PRIMARY KEY, date INTEGER NOT NULL, day INTEGER NOT NULL);
INSERT INTO server_day VALUES
    (1,20818,20818);
CREATE TABLE session (
    id TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, expires INTEGER NOT NULL
, opened_by TEXT) WITHOUT ROWID;
CREATE TABLE solo_bonus (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, xp INTEGER NOT NULL) WITHOUT ROWID;
INSERT INTO solo_bonus VALUES
    ('ben',10),
    ('mei',10);
CREATE TABLE solo_round (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, day INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (player, id)
) WITHOUT ROWID;
INSERT INTO solo_round VALUES
    ('ben','r1',20818),
    ('mei','r0',20818);
CREATE TABLE tournament (id TEXT PRIMARY KEY, starts INTEGER NOT NULL, ends INTEGER NOT NULL, record TEXT NOT NULL) WITHOUT ROWID;
INSERT INTO tournament VALUES
    ('coffee-break.2026-12-31',1798675200000,1798761600000,'{"name":"Coffee Break","description":"Two quick games, and the prize is there before the cup is empty.","iconurl":"weather/cloud","cellColor":"FFC46B","minLevel":5,"cost":{"coins":5},"maxEntries":15,"games":[{"gameKey":"reflex2","modConfig":""},{"gameKey":"speedcolor","modConfig":""}],"prizeTiers":[{"minRank":1,"reward":{"coins":30}},{"minRank":2,"reward":{"coins":20}},{"minRank":3,"reward":{"coins":12}},{"minRank":10,"reward":{"coins":5}}],"id":"coffee-break.2026-12-31","startDate":1798675200000,"deactivateDate":1798761600000,"duration":2400000,"ranking":"score"}');
CREATE TABLE tournament_member (
    room TEXT NOT NULL REFERENCES tournament_room ON DELETE CASCADE, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    plays_at INTEGER, entries INTEGER NOT NULL DEFAULT 0, paid INTEGER NOT NULL DEFAULT 0, last TEXT,
    reward TEXT, claimed INTEGER, measure REAL, place TEXT, PRIMARY KEY (room, player)
) WITHOUT ROWID;
INSERT INTO tournament_member VALUES
    ('7404dcbcb27bb490e57e145c','mei',NULL,0,1,NULL,NULL,NULL,NULL,'EE1BBF72693649F2'),
    ('7404dcbcb27bb490e57e145c','b07000000000000000000001',1127698649608925,0,0,NULL,NULL,NULL,NULL,'b07000000000000000000001'),
    ('7404dcbcb27bb490e57e145c','b07000000000000000000002',1127698647906125,0,0,NULL,NULL,NULL,NULL,'b07000000000000000000002'),
    ('7404dcbcb27bb490e57e145c','b07000000000000000000003',1127698649366724,0,0,NULL,NULL,NULL,NULL,'b07000000000000000000003'),
    ('7404dcbcb27bb490e57e145c','b07000000000000000000004',1127698647906125,0,0,NULL,NULL,NULL,NULL,'b07000000000000000000004'),
    ('7404dcbcb27bb490e57e145c','b07000000000000000000005',1127698649319168,0,0,NULL,NULL,NULL,NULL,'b07000000000000000000005'),
    ('7404dcbcb27bb490e57e145c','b07000000000000000000006',1127698647906125,0,0,NULL,NULL,NULL,NULL,'b07000000000000000000006'),
    ('7404dcbcb27bb490e57e145c','b07000000000000000000007',1127698648035095,0,0,NULL,NULL,NULL,NULL,'b07000000000000000000007'),
    ('7404dcbcb27bb490e57e145c','b07000000000000000000008',1127698648370750,0,0,NULL,NULL,NULL,NULL,'b07000000000000000000008'),
    ('7404dcbcb27bb490e57e145c','b07000000000000000000009',1127698648648345,0,0,NULL,NULL,NULL,NULL,'b07000000000000000000009'),
    ('7404dcbcb27bb490e57e145c','b07000000000000000000010',1127698647906125,0,0,NULL,NULL,NULL,NULL,'b07000000000000000000010');
CREATE TABLE tournament_room (
    id TEXT PRIMARY KEY, tournament TEXT NOT NULL REFERENCES tournament, starts INTEGER NOT NULL, ends INTEGER NOT NULL,
    over INTEGER NOT NULL DEFAULT 0
, company TEXT NOT NULL DEFAULT '') WITHOUT ROWID;
INSERT INTO tournament_room VALUES
    ('7404dcbcb27bb490e57e145c','coffee-break.2026-12-31',1798741063501,1798743463501,0,'');
CREATE TABLE video_ticket (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, placement TEXT NOT NULL,
    started INTEGER NOT NULL, paid INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, id)
) WITHOUT ROWID;
CREATE TABLE viewed_opponent (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, opponent TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    PRIMARY KEY (player, opponent)
) WITHOUT ROWID;
CREATE TABLE virtual_good (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, good TEXT NOT NULL, owned INTEGER NOT NULL,
    PRIMARY KEY (player, good)
) WITHOUT ROWID;
CREATE TABLE wardrobe (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, background TEXT NOT NULL, ornaments TEXT NOT NULL
) WITHOUT ROWID;
CREATE INDEX identity_player ON identity (player);
CREATE INDEX mailed_password_until ON mailed_password (until);
CREATE INDEX former_email_at ON former_email (at);
CREATE INDEX lost_email_email ON lost_email (email COLLATE NOCASE);
CREATE TRIGGER email_is_lost AFTER INSERT ON former_email BEGIN
    INSERT OR IGNORE INTO lost_email VALUES (new.player, new.email, new.at);
END;
CREATE INDEX mailbox_player ON mailbox (player);
CREATE INDEX session_player ON session (player);
CREATE INDEX block_blocked ON block (blocked);
CREATE INDEX report_player ON report (player);
CREATE INDEX report_reported ON report (reported);
CREATE INDEX block_place_since ON block_place (player, place, since);
CREATE INDEX score_rank ON score (board, score DESC, at, player);
CREATE TRIGGER score_entered AFTER INSERT ON score BEGIN
    INSERT INTO score_band VALUES (new.board, new.score / 20, 1) ON CONFLICT DO UPDATE SET players = players + 1;
END;
CREATE TRIGGER score_raised AFTER UPDATE OF score ON score WHEN new.score / 20 <> old.score / 20 BEGIN
    UPDATE score_band SET players = players - 1 WHERE board = old.board AND band = old.score / 20;
    INSERT INTO score_band VALUES (new.board, new.score / 20, 1) ON CONFLICT DO UPDATE SET players = players + 1;
END;
CREATE TRIGGER score_deleted AFTER DELETE ON score BEGIN
    UPDATE score_band SET players = players - 1 WHERE board = old.board AND band = old.score / 20;
END;
CREATE TRIGGER score_band_left AFTER UPDATE ON score_band WHEN new.players = 0 BEGIN
    DELETE FROM score_band WHERE board = new.board AND band = new.band;
END;
CREATE INDEX score_player ON score (player, at);
CREATE INDEX score_place_place ON score_place (board, place);
CREATE TRIGGER game_met AFTER INSERT ON player_game WHEN new.liked > 0 BEGIN
    INSERT INTO game_likes VALUES (new.game, 1) ON CONFLICT DO UPDATE SET likes = likes + 1;
END;
CREATE TRIGGER game_liked AFTER UPDATE OF liked ON player_game WHEN (new.liked > 0) <> (old.liked > 0) BEGIN
    INSERT INTO game_likes VALUES (new.game, iif(new.liked > 0, 1, -1)) ON CONFLICT DO UPDATE SET likes = likes + excluded.likes;
END;
CREATE TRIGGER game_left AFTER DELETE ON player_game WHEN old.liked > 0 BEGIN
    UPDATE game_likes SET likes = likes - 1 WHERE game = old.game;
END;
CREATE INDEX player_game_favorite ON player_game (player, favorite) WHERE favorite > 0;
CREATE TRIGGER player_game_many AFTER INSERT ON player_game
WHEN (SELECT count(*) FROM player_game WHERE player = new.player) > 2000 BEGIN
    DELETE FROM score WHERE player = new.player AND board IN (
        SELECT board FROM score WHERE player = new.player AND board GLOB (SELECT game FROM player_game WHERE player = new.player AND game <> new.game AND game NOT GLOB '*[^0-9a-f]*' ORDER BY favorite > 0, liked > 0, played, game LIMIT 1) || '.*'
    );
    DELETE FROM round_count WHERE player = new.player AND subject GLOB '*game.' || (SELECT game FROM player_game WHERE player = new.player AND game <> new.game AND game NOT GLOB '*[^0-9a-f]*' ORDER BY favorite > 0, liked > 0, played, game LIMIT 1);
    DELETE FROM player_game WHERE player = new.player AND game = (SELECT game FROM player_game WHERE player = new.player AND game <> new.game AND game NOT GLOB '*[^0-9a-f]*' ORDER BY favorite > 0, liked > 0, played, game LIMIT 1);
END;
CREATE INDEX chat_message_two ON chat_message (two);
CREATE UNIQUE INDEX chat_message_id ON chat_message (sender, id) WHERE id IS NOT NULL;
CREATE INDEX chat_partner ON chat (partner);
CREATE INDEX chat_message_sender ON chat_message (one, two, sender);
CREATE INDEX chat_newest ON chat (player, newest);
CREATE INDEX chat_met ON chat (player, newest) WHERE met;
CREATE INDEX closed_account_last_day ON closed_account (last_day);
CREATE TRIGGER comment_written AFTER INSERT ON comment BEGIN
    INSERT INTO game_comments VALUES (new.game, 1) ON CONFLICT DO UPDATE SET comments = comments + 1;
END;
CREATE TRIGGER comment_gone AFTER DELETE ON comment BEGIN
    UPDATE game_comments SET comments = comments - 1 WHERE game = old.game;
END;
CREATE UNIQUE INDEX comment_call ON comment (player, call) WHERE call IS NOT NULL;
CREATE INDEX comment_seen ON comment (game, behind, id);
CREATE INDEX comment_place ON comment (game, place, behind);
CREATE INDEX comment_of_player ON comment (player, game, at, place);
CREATE INDEX server_day_date ON server_day (date);
CREATE INDEX duel_robot ON duel (robot_at) WHERE robot_at IS NOT NULL;
CREATE INDEX duel_member_duel ON duel_member (duel);
CREATE INDEX tournament_ends ON tournament (ends);
CREATE INDEX tournament_room_running ON tournament_room (ends) WHERE NOT over;
CREATE INDEX tournament_member_player ON tournament_member (player);
CREATE INDEX tournament_member_robot ON tournament_member (plays_at) WHERE plays_at IS NOT NULL AND entries = 0;
CREATE INDEX league_member_cohort ON league_member (week, division, cohort);
CREATE INDEX league_member_player ON league_member (player);
CREATE INDEX lab_game_creator ON lab_game (creator);
CREATE TRIGGER player_leaves BEFORE DELETE ON player
WHEN NOT EXISTS (SELECT 1 FROM leaving WHERE player = old.id AND ready) BEGIN
    INSERT OR IGNORE INTO leaving SELECT old.id, 0 WHERE old.id NOT IN (SELECT player FROM robot);
    SELECT RAISE(IGNORE);
END;
CREATE TRIGGER duel_game_over AFTER UPDATE OF winner ON duel_game WHEN new.winner IS NOT NULL AND new.config IS NOT NULL BEGIN
    DELETE FROM instant_config WHERE id = new.config;
END;
CREATE TRIGGER duel_game_gone AFTER DELETE ON duel_game WHEN old.config IS NOT NULL BEGIN
    DELETE FROM instant_config WHERE id = old.config;
END;
CREATE INDEX duel_game_last ON duel_game (duel, game, updated);
CREATE INDEX duel_game_newest ON duel_game (duel, updated, week);
CREATE INDEX duel_game_week ON duel_game (duel, week, updated);
CREATE INDEX duel_member_invited ON duel_member (player) WHERE accepted = 0;
CREATE INDEX duel_one ON duel (one);
CREATE INDEX duel_two ON duel (two);
CREATE TRIGGER duel_ended_now AFTER DELETE ON duel BEGIN
    INSERT INTO duel_ended SELECT id, old.updated FROM player WHERE id IN (old.one, old.two)
        ON CONFLICT DO UPDATE SET updated = max(updated, excluded.updated);
END;
CREATE INDEX duel_declined_inviter ON duel_declined (inviter);
CREATE INDEX duel_member_strange ON duel_member (player) WHERE accepted = 0 AND stranger;
CREATE TRIGGER duel_inviter_followed AFTER INSERT ON follow BEGIN
    DELETE FROM duel_declined WHERE player = new.player AND inviter = new.followed;
    UPDATE duel_member SET stranger = 0
        WHERE player = new.player AND duel = min(new.player, new.followed) || '.' || max(new.player, new.followed);
END;
CREATE TRIGGER duel_inviter_answered AFTER INSERT ON chat_message BEGIN
    DELETE FROM duel_declined WHERE player = new.sender AND inviter = iif(new.sender = new.one, new.two, new.one);
    UPDATE duel_member SET stranger = 0 WHERE player = new.sender AND duel = new.one || '.' || new.two;
END;
CREATE INDEX duel_week_week ON duel_week (week);
CREATE INDEX duel_week_unseen ON duel_week (duel, week) WHERE unseen;
CREATE INDEX duel_week_done_week ON duel_week_done (week);
CREATE INDEX duel_week_player ON duel_week (player, week);
CREATE TRIGGER follow_begun AFTER INSERT ON follow BEGIN
    INSERT INTO follow_count VALUES (new.followed, 1) ON CONFLICT DO UPDATE SET followers = followers + 1;
END;
CREATE TRIGGER follow_ended AFTER DELETE ON follow BEGIN
    UPDATE follow_count SET followers = followers - 1 WHERE player = old.followed;
END;
CREATE INDEX follow_seen ON follow (followed, behind, since DESC);
CREATE INDEX invitation_host ON invitation (host);
CREATE INDEX lab_game_shown ON lab_game (creator, published, key) WHERE state = 'Published';
CREATE INDEX duel_game_private ON duel_game (game) WHERE kind = 'Private';
CREATE INDEX duel_game_made ON duel_game (game) WHERE kind <> 'Stock' AND winner IS NULL;
CREATE TRIGGER lab_game_gone BEFORE DELETE ON lab_game BEGIN
    UPDATE duel SET active = NULL, robot_at = NULL, selector = (SELECT picker FROM duel_game WHERE id = duel.active),
        updated = updated + 1
    WHERE id IN (SELECT duel FROM duel_game WHERE game = old.key AND kind <> 'Stock' AND winner IS NULL);
    DELETE FROM duel_game WHERE game = old.key AND kind <> 'Stock' AND winner IS NULL;
END;
CREATE INDEX lab_game_place ON lab_game (place, published, key, creator, newness, behind, unlisted, state)
    WHERE state = 'Published';
CREATE INDEX lab_game_listed ON lab_game (behind, published DESC, key, creator, place, newness, state, remixable, unlisted)
    WHERE state = 'Published' AND NOT unlisted;
CREATE INDEX lab_game_remixable ON lab_game (template, behind, published DESC, key, creator, place, newness, state, remixable, unlisted)
    WHERE state = 'Published' AND remixable AND NOT unlisted;
CREATE INDEX lab_game_icon ON lab_game (icon, creator) WHERE state <> 'Hidden';
CREATE INDEX lab_game_preview ON lab_game (preview, creator) WHERE state <> 'Hidden';
CREATE INDEX lab_game_template ON lab_game (key, template);
CREATE INDEX league_member_company ON league_member (week, division, company, cohort);
CREATE INDEX player_here ON player (login_day) WHERE name IS NOT NULL AND NOT waits;
CREATE INDEX player_waiting ON player (max(login_day, created / 86400000)) WHERE waits;
CREATE INDEX viewed_opponent_opponent ON viewed_opponent (opponent);
CREATE INDEX player_place_place ON player_place (place);
CREATE INDEX push_token_player ON push_token (player);
CREATE INDEX duel_game_running ON duel_game (game) WHERE kind = 'Stock' AND winner IS NULL;
CREATE INDEX round_count_most ON round_count (player, period, rounds DESC, subject);
CREATE INDEX counted_round_day ON counted_round (player, day);
CREATE INDEX solo_round_day ON solo_round (player, day);
CREATE INDEX tournament_room_company ON tournament_room (tournament, company, ends);
CREATE INDEX picture_player ON picture (player);
DELETE FROM "sqlite_sequence";
INSERT INTO sqlite_sequence VALUES
    ('comment',1);
COMMIT;
