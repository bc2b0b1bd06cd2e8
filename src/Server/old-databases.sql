-- What the servers of 2026 changed in the database, the oldest change first. Each begins with a line "---- name". The table database_step of a
-- database names those that it has. Never change a line here: a new change is a [DatabaseStep] beside its feature.

---- player
CREATE TABLE player (
    id TEXT PRIMARY KEY, pvp_id TEXT NOT NULL UNIQUE COLLATE NOCASE, created INTEGER NOT NULL,
    email TEXT UNIQUE COLLATE NOCASE, password TEXT, reset_password TEXT, reset_until INTEGER NOT NULL DEFAULT 0,
    name TEXT, gender TEXT, country TEXT, detected_country TEXT, photo_url TEXT, af_data TEXT, client TEXT,
    coins INTEGER NOT NULL, hints INTEGER NOT NULL DEFAULT 0, freezes INTEGER NOT NULL DEFAULT 0,
    xp INTEGER NOT NULL DEFAULT 0, gems INTEGER NOT NULL, replay_tokens INTEGER NOT NULL,
    greeted INTEGER NOT NULL DEFAULT 0, accepted_terms INTEGER NOT NULL DEFAULT 0, sessions INTEGER NOT NULL DEFAULT 0,
    login_day INTEGER NOT NULL DEFAULT 0, login_streak INTEGER NOT NULL DEFAULT 0, best_login_streak INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;

CREATE TABLE identity (
    kind TEXT NOT NULL, id TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    PRIMARY KEY (kind, id)
) WITHOUT ROWID;
CREATE INDEX identity_player ON identity (player);

---- score
CREATE TABLE score (
    board TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, score INTEGER NOT NULL, at INTEGER NOT NULL,
    PRIMARY KEY (board, player)
) WITHOUT ROWID;
CREATE INDEX score_rank ON score (board, score DESC, at, player);
CREATE INDEX score_player ON score (player);

---- player game
CREATE TABLE player_game (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL,
    best INTEGER NOT NULL DEFAULT 0, lowest INTEGER, tutorial_seen INTEGER NOT NULL DEFAULT 0,
    played INTEGER NOT NULL DEFAULT 0, liked INTEGER NOT NULL DEFAULT 0, favorite INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (player, game)
) WITHOUT ROWID;
CREATE INDEX player_game_liked ON player_game (game) WHERE liked > 0;

CREATE TABLE game_asset (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL, asset TEXT NOT NULL,
    PRIMARY KEY (player, game, asset)
) WITHOUT ROWID;

CREATE TABLE instant_config (id TEXT PRIMARY KEY, game TEXT NOT NULL, config TEXT NOT NULL) WITHOUT ROWID;

---- division
ALTER TABLE player ADD COLUMN division INTEGER;

---- round count
CREATE TABLE game_plays (game TEXT PRIMARY KEY, plays INTEGER NOT NULL) WITHOUT ROWID;

CREATE TABLE round_count (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, period TEXT NOT NULL, subject TEXT NOT NULL,
    rounds INTEGER NOT NULL, PRIMARY KEY (player, period, subject)
) WITHOUT ROWID;

---- counted round
CREATE TABLE counted_round (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, PRIMARY KEY (player, id)
) WITHOUT ROWID;

---- solo round
CREATE TABLE solo_round (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, bonus INTEGER NOT NULL,
    PRIMARY KEY (player, id)
) WITHOUT ROWID;

---- session
CREATE TABLE session (
    id TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, expires INTEGER NOT NULL
) WITHOUT ROWID;
CREATE INDEX session_player ON session (player);

---- duel
CREATE TABLE duel (
    id TEXT PRIMARY KEY,
    one TEXT NOT NULL REFERENCES player ON DELETE CASCADE, two TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    active TEXT, finished TEXT, selector TEXT NOT NULL, updated INTEGER NOT NULL,
    robot_at INTEGER
) WITHOUT ROWID;
CREATE INDEX duel_robot ON duel (robot_at) WHERE robot_at IS NOT NULL;

CREATE TABLE duel_member (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE,
    accepted INTEGER NOT NULL, muted INTEGER NOT NULL DEFAULT 0, nudged INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, duel)
) WITHOUT ROWID;
CREATE INDEX duel_member_duel ON duel_member (duel);

CREATE TABLE duel_game (
    id TEXT PRIMARY KEY, duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE, game TEXT NOT NULL, kind TEXT NOT NULL,
    config TEXT, picker TEXT NOT NULL, winner TEXT, week INTEGER, updated INTEGER NOT NULL
) WITHOUT ROWID;
CREATE INDEX duel_game_duel ON duel_game (duel, updated);

CREATE TABLE duel_turn (
    game TEXT NOT NULL REFERENCES duel_game ON DELETE CASCADE, player TEXT NOT NULL,
    score INTEGER NOT NULL, surrendered INTEGER NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (game, player)
) WITHOUT ROWID;

CREATE TABLE duel_reward (
    game TEXT NOT NULL REFERENCES duel_game ON DELETE CASCADE, player TEXT NOT NULL, PRIMARY KEY (game, player)
) WITHOUT ROWID;

---- duel week
CREATE TABLE duel_week (
    duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE, week INTEGER NOT NULL, player TEXT NOT NULL,
    wins INTEGER NOT NULL, unseen INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (duel, week, player)
) WITHOUT ROWID;
CREATE INDEX duel_week_week ON duel_week (week);

CREATE TABLE duel_week_reward (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, week INTEGER NOT NULL, duels INTEGER NOT NULL,
    coins INTEGER NOT NULL, xp INTEGER NOT NULL, claimed INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, week)
) WITHOUT ROWID;

CREATE TABLE duel_settled (week INTEGER NOT NULL);
INSERT INTO duel_settled VALUES (0);

---- viewed opponent
CREATE TABLE viewed_opponent (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, opponent TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    PRIMARY KEY (player, opponent)
) WITHOUT ROWID;

---- robot
CREATE TABLE robot (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, skill REAL NOT NULL, pace INTEGER NOT NULL
) WITHOUT ROWID;

INSERT INTO player (id, pvp_id, created, name, photo_url, xp, coins, gems, replay_tokens)
WITH made (number, name, xp) AS (VALUES
    (1, 'Pip', 60), (2, 'Bolt', 180), (3, 'Gizmo', 320), (4, 'Rusty', 90), (5, 'Tock', 700),
    (6, 'Widget', 450), (7, 'Sprocket', 1100), (8, 'Beep', 240), (9, 'Dynamo', 1600), (10, 'Cog', 540))
SELECT printf('b07%021d', number), printf('BOT%02d', number), 0, name,
    printf('profileStockPhotos/Robot_Avatar_%d', 999 + number), xp, 0, 0, 0 FROM made;

INSERT INTO robot
WITH made (number, skill, pace) AS (VALUES
    (1, 0.90, 8), (2, 0.95, 12), (3, 0.95, 40), (4, 0.88, 90), (5, 1.05, 60),
    (6, 1.00, 150), (7, 1.10, 240), (8, 0.90, 30), (9, 1.15, 400), (10, 0.98, 600))
SELECT printf('b07%021d', number), skill, pace FROM made;

CREATE TABLE robot_guest (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE) WITHOUT ROWID;

---- score band
CREATE TABLE score_band (
    board TEXT NOT NULL, band INTEGER NOT NULL, players INTEGER NOT NULL, PRIMARY KEY (board, band)
) WITHOUT ROWID;
INSERT INTO score_band SELECT board, score / 20, count(*) FROM score GROUP BY 1, 2;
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

---- game likes
CREATE TABLE game_likes (game TEXT PRIMARY KEY, likes INTEGER NOT NULL) WITHOUT ROWID;
INSERT INTO game_likes SELECT game, count(*) FROM player_game WHERE liked > 0 GROUP BY game;
DROP INDEX player_game_liked;
CREATE TRIGGER game_met AFTER INSERT ON player_game WHEN new.liked > 0 BEGIN
    INSERT INTO game_likes VALUES (new.game, 1) ON CONFLICT DO UPDATE SET likes = likes + 1;
END;
CREATE TRIGGER game_liked AFTER UPDATE OF liked ON player_game WHEN (new.liked > 0) <> (old.liked > 0) BEGIN
    INSERT INTO game_likes VALUES (new.game, iif(new.liked > 0, 1, -1)) ON CONFLICT DO UPDATE SET likes = likes + excluded.likes;
END;
CREATE TRIGGER game_left AFTER DELETE ON player_game WHEN old.liked > 0 BEGIN
    UPDATE game_likes SET likes = likes - 1 WHERE game = old.game;
END;

---- round pace
CREATE TABLE round_pace (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, until INTEGER NOT NULL) WITHOUT ROWID;

---- picture
CREATE TABLE picture (
    name TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, bytes INTEGER NOT NULL
) WITHOUT ROWID;
CREATE INDEX picture_player ON picture (player);
INSERT OR IGNORE INTO picture
    SELECT substr(photo_url, instr(photo_url, '/PlayerContent/') + 15, 32), id, 0 FROM player
    WHERE instr(photo_url, '/PlayerContent/') > 0 ORDER BY created;

---- ad hide
CREATE TABLE ad_hide (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, until INTEGER NOT NULL) WITHOUT ROWID;

---- daily token
CREATE TABLE daily_token (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, taken INTEGER NOT NULL) WITHOUT ROWID;

---- decoration
CREATE TABLE decoration (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, key TEXT NOT NULL, paid INTEGER NOT NULL, PRIMARY KEY (player, key)
) WITHOUT ROWID;

CREATE TABLE wardrobe (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, background TEXT NOT NULL, ornaments TEXT NOT NULL
) WITHOUT ROWID;

CREATE TABLE decoration_video (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, key TEXT NOT NULL, watched INTEGER NOT NULL DEFAULT 0,
    target INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, key)
) WITHOUT ROWID;

---- virtual good
CREATE TABLE virtual_good (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, good TEXT NOT NULL, owned INTEGER NOT NULL,
    PRIMARY KEY (player, good)
) WITHOUT ROWID;

---- video ticket
CREATE TABLE video_ticket (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, placement TEXT NOT NULL,
    started INTEGER NOT NULL, paid INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, id)
) WITHOUT ROWID;

---- payment
CREATE TABLE payment (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, PRIMARY KEY (player, id)
) WITHOUT ROWID;

---- follow
CREATE TABLE follow (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, followed TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    since INTEGER NOT NULL, PRIMARY KEY (player, followed)
) WITHOUT ROWID;

---- library asset
CREATE TABLE library_asset (
    number INTEGER PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL,
    kind TEXT NOT NULL, name TEXT, files TEXT, created INTEGER NOT NULL, UNIQUE (player, id)
);

---- removed picture
ALTER TABLE picture ADD COLUMN removed INTEGER;

---- league
CREATE TABLE league_member (
    week INTEGER NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    division INTEGER NOT NULL, cohort INTEGER NOT NULL, PRIMARY KEY (week, player)
) WITHOUT ROWID;
CREATE INDEX league_member_cohort ON league_member (week, division, cohort);
CREATE INDEX league_member_player ON league_member (player);

CREATE TABLE league_result (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, week INTEGER NOT NULL, board TEXT NOT NULL,
    change INTEGER NOT NULL, reward TEXT,
    viewed INTEGER NOT NULL DEFAULT 0, claimed INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, week)
) WITHOUT ROWID;

CREATE TABLE league_game (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL, PRIMARY KEY (player, game)
) WITHOUT ROWID;

---- goal
CREATE TABLE goal (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, key TEXT NOT NULL, day INTEGER NOT NULL,
    progress INTEGER NOT NULL DEFAULT 0, collected INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, key)
) WITHOUT ROWID;

CREATE TABLE goal_day (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, day INTEGER NOT NULL,
    exchanges INTEGER NOT NULL DEFAULT 0, extra INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;

---- login calendar
CREATE TABLE login_calendar (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, claimed INTEGER NOT NULL DEFAULT 0,
    last INTEGER NOT NULL DEFAULT 0, doubled INTEGER NOT NULL DEFAULT 0, filled INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;

---- tournament
CREATE TABLE tournament (id TEXT PRIMARY KEY, starts INTEGER NOT NULL, ends INTEGER NOT NULL, record TEXT NOT NULL) WITHOUT ROWID;
CREATE INDEX tournament_ends ON tournament (ends);

CREATE TABLE tournament_room (
    id TEXT PRIMARY KEY, tournament TEXT NOT NULL REFERENCES tournament, starts INTEGER NOT NULL, ends INTEGER NOT NULL,
    usual INTEGER, over INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;
CREATE INDEX tournament_room_running ON tournament_room (ends) WHERE NOT over;
CREATE INDEX tournament_room_tournament ON tournament_room (tournament);

CREATE TABLE tournament_member (
    room TEXT NOT NULL REFERENCES tournament_room ON DELETE CASCADE, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    plays_at INTEGER, entries INTEGER NOT NULL DEFAULT 0, paid INTEGER NOT NULL DEFAULT 0, last TEXT,
    reward TEXT, claimed INTEGER, PRIMARY KEY (room, player)
) WITHOUT ROWID;
CREATE INDEX tournament_member_player ON tournament_member (player);
CREATE INDEX tournament_member_robot ON tournament_member (plays_at) WHERE plays_at IS NOT NULL AND entries = 0;

---- block
CREATE TABLE block (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, blocked TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    since INTEGER NOT NULL, reported INTEGER NOT NULL, PRIMARY KEY (player, blocked)
) WITHOUT ROWID;
CREATE INDEX block_blocked ON block (blocked);

CREATE TABLE report (
    id INTEGER PRIMARY KEY, at INTEGER NOT NULL, player TEXT REFERENCES player ON DELETE SET NULL,
    reported TEXT NOT NULL REFERENCES player ON DELETE CASCADE, explanation TEXT NOT NULL
);
CREATE INDEX report_player ON report (player);
CREATE INDEX report_reported ON report (reported);

---- chat
CREATE TABLE chat_message (
    one TEXT NOT NULL REFERENCES player ON DELETE CASCADE, two TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    at INTEGER NOT NULL, sender TEXT, text TEXT NOT NULL, id TEXT, PRIMARY KEY (one, two, at)
) WITHOUT ROWID;
CREATE INDEX chat_message_two ON chat_message (two);
CREATE UNIQUE INDEX chat_message_id ON chat_message (sender, id) WHERE id IS NOT NULL;

CREATE TABLE chat (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, partner TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    newest INTEGER NOT NULL, read INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, partner)
) WITHOUT ROWID;
CREATE INDEX chat_partner ON chat (partner);

---- comment
CREATE TABLE comment (
    id INTEGER PRIMARY KEY AUTOINCREMENT, game TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    at INTEGER NOT NULL, message TEXT NOT NULL
);
CREATE INDEX comment_game ON comment (game, id);
CREATE INDEX comment_player ON comment (player);

CREATE TABLE game_comments (game TEXT PRIMARY KEY, comments INTEGER NOT NULL) WITHOUT ROWID;
CREATE TRIGGER comment_written AFTER INSERT ON comment BEGIN
    INSERT INTO game_comments VALUES (new.game, 1) ON CONFLICT DO UPDATE SET comments = comments + 1;
END;
CREATE TRIGGER comment_gone AFTER DELETE ON comment BEGIN
    UPDATE game_comments SET comments = comments - 1 WHERE game = old.game;
END;

---- followers
CREATE INDEX follow_followed ON follow (followed, since);

---- chat gift
CREATE TABLE chat_gift (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, gift TEXT NOT NULL, waiting INTEGER NOT NULL,
    PRIMARY KEY (player, gift)
) WITHOUT ROWID;

---- push token
CREATE TABLE push_token (
    token TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, system TEXT NOT NULL, since INTEGER NOT NULL
) WITHOUT ROWID;
CREATE INDEX push_token_player ON push_token (player);

---- lab game
CREATE TABLE lab_game (
    number INTEGER PRIMARY KEY, key TEXT NOT NULL UNIQUE, creator TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    template TEXT NOT NULL, state TEXT NOT NULL, remixable INTEGER NOT NULL, created INTEGER NOT NULL, modified INTEGER NOT NULL,
    published INTEGER, icon TEXT, preview TEXT, record TEXT NOT NULL
);
CREATE INDEX lab_game_creator ON lab_game (creator);
CREATE INDEX lab_game_published ON lab_game (published) WHERE state = 'Published';
CREATE INDEX lab_game_icon ON lab_game (icon);
CREATE INDEX lab_game_preview ON lab_game (preview);

---- invitation
CREATE TABLE invitation (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, host TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    played INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;
CREATE INDEX invitation_host ON invitation (host);

---- solo bonus
CREATE TABLE solo_bonus (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, xp INTEGER NOT NULL) WITHOUT ROWID;
ALTER TABLE solo_round DROP COLUMN bonus;

---- duel options
CREATE TRIGGER duel_game_over AFTER UPDATE OF winner ON duel_game WHEN new.winner IS NOT NULL AND new.config IS NOT NULL BEGIN
    DELETE FROM instant_config WHERE id = new.config;
END;
CREATE TRIGGER duel_game_gone AFTER DELETE ON duel_game WHEN old.config IS NOT NULL BEGIN
    DELETE FROM instant_config WHERE id = old.config;
END;
DELETE FROM instant_config WHERE id NOT IN (SELECT config FROM duel_game WHERE winner IS NULL AND config IS NOT NULL);

---- duel players
CREATE INDEX duel_one ON duel (one); CREATE INDEX duel_two ON duel (two);

---- duel week unseen
CREATE INDEX duel_week_unseen ON duel_week (duel, week) WHERE unseen;

---- duel week result
CREATE TABLE duel_week_result (
    duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE, week INTEGER NOT NULL, PRIMARY KEY (duel, week)
) WITHOUT ROWID;

---- lab game remixable
CREATE INDEX lab_game_remixable ON lab_game (template, published) WHERE state = 'Published' AND remixable;

---- opponent viewed
CREATE INDEX viewed_opponent_opponent ON viewed_opponent (opponent);

---- last seen
CREATE INDEX player_login_day ON player (login_day);

---- score band left
DELETE FROM score_band WHERE players = 0;
CREATE TRIGGER score_band_left AFTER UPDATE ON score_band WHEN new.players = 0 BEGIN
    DELETE FROM score_band WHERE board = new.board AND band = new.band;
END;

---- round age
ALTER TABLE counted_round ADD COLUMN day INTEGER NOT NULL DEFAULT 0;
ALTER TABLE solo_round ADD COLUMN day INTEGER NOT NULL DEFAULT 0;
UPDATE counted_round SET day = unixepoch() / 86400;
UPDATE solo_round SET day = unixepoch() / 86400;

---- follow count
CREATE TABLE follow_count (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, followers INTEGER NOT NULL
) WITHOUT ROWID;
INSERT INTO follow_count SELECT followed, count(*) FROM follow GROUP BY followed;
CREATE TRIGGER follow_begun AFTER INSERT ON follow BEGIN
    INSERT INTO follow_count VALUES (new.followed, 1) ON CONFLICT DO UPDATE SET followers = followers + 1;
END;
CREATE TRIGGER follow_ended AFTER DELETE ON follow BEGIN
    UPDATE follow_count SET followers = followers - 1 WHERE player = old.followed;
END;

---- player game favorite
CREATE INDEX player_game_favorite ON player_game (player, favorite) WHERE favorite > 0;

---- chat unread
ALTER TABLE chat ADD COLUMN unread INTEGER NOT NULL DEFAULT 0;
UPDATE chat SET unread = (
    SELECT count(*) FROM chat_message m
    WHERE m.one = min(player, partner) AND m.two = max(player, partner) AND m.at > chat.read AND m.sender IS NOT chat.player
);

---- lab game shown
CREATE INDEX lab_game_shown ON lab_game (creator, published, key) WHERE state = 'Published';

---- duel game private
CREATE INDEX duel_game_private ON duel_game (game) WHERE kind = 'Private';

---- tournament room usual
ALTER TABLE tournament_room DROP COLUMN usual;

---- chat gift opened
ALTER TABLE chat_message ADD COLUMN opened INTEGER NOT NULL DEFAULT 0;

---- duel settled up to
ALTER TABLE duel_settled ADD COLUMN duel TEXT NOT NULL DEFAULT '';

---- login look
CREATE TABLE login_look (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, calendar INTEGER NOT NULL, look TEXT NOT NULL
) WITHOUT ROWID;

---- robot evening
CREATE TABLE robot_evening (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, day INTEGER NOT NULL) WITHOUT ROWID;

---- lab game gone
CREATE INDEX duel_game_made ON duel_game (game) WHERE kind <> 'Stock' AND winner IS NULL;

CREATE TRIGGER lab_game_gone BEFORE DELETE ON lab_game BEGIN
    UPDATE duel SET active = NULL, robot_at = NULL, selector = (SELECT picker FROM duel_game WHERE id = duel.active)
    WHERE id IN (SELECT duel FROM duel_game WHERE game = old.key AND kind <> 'Stock' AND winner IS NULL);
    DELETE FROM duel_game WHERE game = old.key AND kind <> 'Stock' AND winner IS NULL;
END;

---- duel game key
CREATE INDEX duel_game_key ON duel_game (duel, game);

---- lab game gone later
DROP TRIGGER lab_game_gone;

CREATE TRIGGER lab_game_gone BEFORE DELETE ON lab_game BEGIN
    UPDATE duel SET active = NULL, robot_at = NULL, selector = (SELECT picker FROM duel_game WHERE id = duel.active),
        updated = updated + 1
    WHERE id IN (SELECT duel FROM duel_game WHERE game = old.key AND kind <> 'Stock' AND winner IS NULL);
    DELETE FROM duel_game WHERE game = old.key AND kind <> 'Stock' AND winner IS NULL;
END;

---- duel invited
CREATE INDEX duel_member_invited ON duel_member (player) WHERE accepted = 0;

---- session by device
ALTER TABLE session ADD COLUMN by_device INTEGER NOT NULL DEFAULT 0;

---- robot play
ALTER TABLE game_plays ADD COLUMN robots INTEGER NOT NULL DEFAULT 0;

---- tournament robot measure
ALTER TABLE tournament_member ADD COLUMN measure REAL;

---- comment call
ALTER TABLE comment ADD COLUMN call TEXT;
CREATE UNIQUE INDEX comment_call ON comment (player, call) WHERE call IS NOT NULL;

---- identity session
ALTER TABLE identity ADD COLUMN session TEXT;
UPDATE identity SET session = (
    SELECT id FROM session s WHERE s.player = identity.player AND by_device ORDER BY expires DESC LIMIT 1
) WHERE kind = 'device';
ALTER TABLE session DROP COLUMN by_device;

---- lab game place
ALTER TABLE lab_game ADD COLUMN place TEXT;
ALTER TABLE lab_game ADD COLUMN unlisted INTEGER NOT NULL DEFAULT 0;
DROP INDEX lab_game_published;
DROP INDEX lab_game_remixable;
CREATE INDEX lab_game_listed ON lab_game (published) WHERE state = 'Published' AND NOT unlisted;
CREATE INDEX lab_game_remixable ON lab_game (template, published) WHERE state = 'Published' AND remixable AND NOT unlisted;
CREATE INDEX lab_game_place ON lab_game (place, published) WHERE state = 'Published' AND NOT unlisted;

---- player waits
ALTER TABLE player ADD COLUMN waits INTEGER NOT NULL DEFAULT 0;
DROP INDEX player_login_day;
CREATE INDEX player_here ON player (login_day) WHERE name IS NOT NULL AND NOT waits;

---- known device
CREATE TABLE known_device (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, device TEXT NOT NULL, PRIMARY KEY (player, device)
) WITHOUT ROWID;

---- player who never played
CREATE INDEX player_idle ON player (created) WHERE waits AND xp = 0 AND name IS NULL AND email IS NULL;

---- session opened by
ALTER TABLE session ADD COLUMN opened_by TEXT;

---- robot week
ALTER TABLE robot ADD COLUMN week INTEGER NOT NULL DEFAULT 0;
ALTER TABLE robot ADD COLUMN earned INTEGER NOT NULL DEFAULT 0;

UPDATE player SET xp = xp + past.points FROM (
    SELECT player, sum(score) AS points FROM score
    WHERE player IN (SELECT player FROM robot) AND board GLOB 'XPBoardGlobalMonthly.*' GROUP BY 1
) past WHERE id = past.player;

---- daily token day
ALTER TABLE daily_token ADD COLUMN day INTEGER NOT NULL DEFAULT 0;

---- server day
CREATE TABLE server_day (turn INTEGER PRIMARY KEY, date INTEGER NOT NULL, day INTEGER NOT NULL);
CREATE INDEX server_day_date ON server_day (date);

---- leaving
CREATE TABLE leaving (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, ready INTEGER NOT NULL) WITHOUT ROWID;
CREATE TRIGGER player_leaves BEFORE DELETE ON player
WHEN NOT EXISTS (SELECT 1 FROM leaving WHERE player = old.id AND ready) BEGIN
    INSERT OR IGNORE INTO leaving VALUES (old.id, 0);
    SELECT RAISE(IGNORE);
END;

INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens)
SELECT id, id, 0, 0, 0, 0 FROM (
    SELECT one AS id FROM duel UNION SELECT two FROM duel UNION SELECT player FROM chat UNION SELECT partner FROM chat
    UNION SELECT player FROM tournament_member UNION SELECT player FROM league_member UNION SELECT player FROM score
    UNION SELECT player FROM comment UNION SELECT creator FROM lab_game UNION SELECT player FROM follow
    UNION SELECT followed FROM follow
) WHERE id NOT IN (SELECT id FROM player);
INSERT INTO leaving SELECT id, 0 FROM player WHERE pvp_id = id;

---- player who waits
DROP INDEX player_idle;
UPDATE player SET waits = 0 WHERE email IS NOT NULL;
CREATE INDEX player_waiting ON player (max(login_day, created / 86400000)) WHERE waits;

---- lab game picture
DROP INDEX lab_game_icon;
DROP INDEX lab_game_preview;
CREATE INDEX lab_game_icon ON lab_game (icon) WHERE state <> 'Hidden';
CREATE INDEX lab_game_preview ON lab_game (preview) WHERE state <> 'Hidden';

---- duel ended
CREATE TABLE duel_ended (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, updated INTEGER NOT NULL) WITHOUT ROWID;
CREATE TRIGGER duel_ended_now AFTER DELETE ON duel BEGIN
    INSERT INTO duel_ended SELECT id, old.updated FROM player WHERE id IN (old.one, old.two)
        ON CONFLICT DO UPDATE SET updated = max(updated, excluded.updated);
END;

---- player game forgotten
CREATE TRIGGER player_game_many AFTER INSERT ON player_game
WHEN (SELECT count(*) FROM player_game WHERE player = new.player) > 2000 BEGIN
    DELETE FROM score WHERE player = new.player AND board GLOB (SELECT game FROM player_game WHERE player = new.player AND game <> new.game ORDER BY favorite > 0, liked > 0, played, game LIMIT 1) || '.*';
    DELETE FROM round_count WHERE player = new.player AND subject GLOB '*game.' || (SELECT game FROM player_game WHERE player = new.player AND game <> new.game ORDER BY favorite > 0, liked > 0, played, game LIMIT 1);
    DELETE FROM player_game WHERE player = new.player AND game = (SELECT game FROM player_game WHERE player = new.player AND game <> new.game ORDER BY favorite > 0, liked > 0, played, game LIMIT 1);
END;

---- duel game last
DROP INDEX duel_game_key;
DROP INDEX duel_game_duel;
CREATE INDEX duel_game_last ON duel_game (duel, game, updated);
CREATE INDEX duel_game_newest ON duel_game (duel, updated, week);

---- player place
CREATE TABLE player_place (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL) WITHOUT ROWID;

---- chat written
CREATE INDEX chat_message_sender ON chat_message (one, two, sender);

---- lab game behind
ALTER TABLE lab_game ADD COLUMN behind INTEGER NOT NULL DEFAULT 0;
DROP INDEX lab_game_place;
DROP INDEX lab_game_listed;
DROP INDEX lab_game_remixable;
CREATE INDEX lab_game_place ON lab_game (place, published) WHERE state = 'Published';
CREATE INDEX lab_game_listed ON lab_game (behind, published DESC) WHERE state = 'Published' AND NOT unlisted;
CREATE INDEX lab_game_remixable ON lab_game (template, behind, published DESC)
    WHERE state = 'Published' AND remixable AND NOT unlisted;

---- duel invited earlier
ALTER TABLE duel ADD COLUMN earlier INTEGER NOT NULL DEFAULT 0;

---- duel week done
CREATE TABLE duel_week_done (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, week INTEGER NOT NULL) WITHOUT ROWID;

---- score old
DROP INDEX score_player;
CREATE INDEX score_player ON score (player, at);

---- players of a place
CREATE INDEX player_place_place ON player_place (place);

---- duel game running
CREATE INDEX duel_game_running ON duel_game (game) WHERE kind = 'Stock' AND winner IS NULL;

---- comment behind
ALTER TABLE comment ADD COLUMN behind INTEGER NOT NULL DEFAULT 0;

---- chat newest
CREATE INDEX chat_newest ON chat (player, newest);

---- duel week told
ALTER TABLE duel_week ADD COLUMN told INTEGER NOT NULL DEFAULT 0;
UPDATE duel_week SET told = 1 WHERE week < (SELECT week FROM duel_settled);

---- comment seen
DROP INDEX comment_game; CREATE INDEX comment_seen ON comment (game, behind, id);

---- lab game beside
UPDATE lab_game SET record = json_remove(record, '$.presetMapping', '$.favoritePresetsJson', '$.assetManifest')
WHERE length(record) > 150000 AND 150000 < max(
    coalesce(length(record ->> '$.presetMapping'), 0),
    coalesce(length(record ->> '$.favoritePresetsJson'), 0),
    coalesce(length(record ->> '$.assetManifest'), 0)
);

---- photo looked at
UPDATE player SET photo_url = NULL WHERE photo_url GLOB '*[?#\]*' OR EXISTS (
    SELECT 1 FROM picture WHERE picture.player = player.id AND bytes > 2 * 1024 * 1024 AND instr(photo_url, name) > 0
);

---- follow behind
ALTER TABLE follow ADD COLUMN behind INTEGER NOT NULL DEFAULT 0;
DROP INDEX follow_followed;
CREATE INDEX follow_seen ON follow (followed, behind, since DESC);

---- player game forgotten soon
DROP TRIGGER player_game_many;
CREATE TRIGGER player_game_many AFTER INSERT ON player_game
WHEN (SELECT count(*) FROM player_game WHERE player = new.player) > 2000 BEGIN
    DELETE FROM score WHERE player = new.player AND board IN (
        SELECT board FROM score WHERE player = new.player AND board GLOB (SELECT game FROM player_game WHERE player = new.player AND game <> new.game ORDER BY favorite > 0, liked > 0, played, game LIMIT 1) || '.*'
    );
    DELETE FROM round_count WHERE player = new.player AND subject GLOB '*game.' || (SELECT game FROM player_game WHERE player = new.player AND game <> new.game ORDER BY favorite > 0, liked > 0, played, game LIMIT 1);
    DELETE FROM player_game WHERE player = new.player AND game = (SELECT game FROM player_game WHERE player = new.player AND game <> new.game ORDER BY favorite > 0, liked > 0, played, game LIMIT 1);
END;

---- league apart
ALTER TABLE league_member ADD COLUMN apart INTEGER NOT NULL DEFAULT 0;

---- tournament apart
ALTER TABLE tournament_member ADD COLUMN apart INTEGER NOT NULL DEFAULT 0;

---- block today
CREATE TABLE block_today (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, since INTEGER NOT NULL, PRIMARY KEY (player, since)
) WITHOUT ROWID;

---- score place
CREATE TABLE score_place (
    board TEXT NOT NULL, player TEXT NOT NULL, place TEXT NOT NULL, PRIMARY KEY (board, player),
    FOREIGN KEY (board, player) REFERENCES score ON DELETE CASCADE
) WITHOUT ROWID;
CREATE INDEX score_place_place ON score_place (board, place);

---- comment place
ALTER TABLE comment ADD COLUMN place TEXT;
UPDATE comment SET place = coalesce((SELECT p.place FROM player_place p WHERE p.player = comment.player), player);
UPDATE comment SET behind = 2 FROM (
    SELECT id AS old, row_number() OVER (PARTITION BY game, place ORDER BY id DESC) AS nth FROM comment WHERE behind = 1
) WHERE id = old AND nth > 200;
CREATE INDEX comment_place ON comment (game, place, behind);
DROP INDEX comment_player;
CREATE INDEX comment_player ON comment (player, game, id DESC);

---- league company
ALTER TABLE league_member ADD COLUMN company TEXT NOT NULL DEFAULT '';
UPDATE league_member SET company = 'apart' WHERE apart;
ALTER TABLE league_member DROP COLUMN apart;
CREATE INDEX league_member_company ON league_member (week, division, company, cohort);

---- tournament company
ALTER TABLE tournament_room ADD COLUMN company TEXT NOT NULL DEFAULT '';
UPDATE tournament_room SET company = 'apart' WHERE id IN (SELECT room FROM tournament_member WHERE apart);
ALTER TABLE tournament_member DROP COLUMN apart;
DROP INDEX tournament_room_tournament;
CREATE INDEX tournament_room_company ON tournament_room (tournament, company, ends);

---- lab game newness
ALTER TABLE lab_game ADD COLUMN newness INTEGER NOT NULL DEFAULT 0;
UPDATE lab_game SET place = replace(place, ' new', ''), newness = 2 WHERE place LIKE '% new';

---- mailed password
CREATE TABLE mailed_password (address TEXT PRIMARY KEY, password TEXT NOT NULL, until INTEGER NOT NULL) WITHOUT ROWID;
CREATE INDEX mailed_password_until ON mailed_password (until);
ALTER TABLE player DROP COLUMN reset_password;
ALTER TABLE player DROP COLUMN reset_until;

---- lab game lists
DROP INDEX lab_game_place;
DROP INDEX lab_game_listed;
DROP INDEX lab_game_remixable;
CREATE INDEX lab_game_place ON lab_game (place, published, key, creator, newness, behind, unlisted, state)
    WHERE state = 'Published';
CREATE INDEX lab_game_listed ON lab_game (behind, published DESC, key, creator, place, newness, state, remixable, unlisted)
    WHERE state = 'Published' AND NOT unlisted;
CREATE INDEX lab_game_remixable ON lab_game (template, behind, published DESC, key, creator, place, newness, state, remixable, unlisted)
    WHERE state = 'Published' AND remixable AND NOT unlisted;

DROP INDEX lab_game_icon;
DROP INDEX lab_game_preview;
CREATE INDEX lab_game_icon ON lab_game (icon, creator) WHERE state <> 'Hidden';
CREATE INDEX lab_game_preview ON lab_game (preview, creator) WHERE state <> 'Hidden';

---- player origin
CREATE TABLE player_origin (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, af_data TEXT NOT NULL) WITHOUT ROWID;
INSERT INTO player_origin SELECT id, af_data FROM player WHERE af_data IS NOT NULL;
ALTER TABLE player DROP COLUMN af_data;

---- former email
CREATE TABLE former_email (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, email TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, email)
) WITHOUT ROWID;
CREATE INDEX former_email_at ON former_email (at);

---- league place
ALTER TABLE league_member ADD COLUMN place TEXT;
UPDATE league_member SET place = (SELECT p.place FROM player_place p WHERE p.player = league_member.player);

---- tournament place
ALTER TABLE tournament_member ADD COLUMN place TEXT;
UPDATE tournament_member SET place = (SELECT p.place FROM player_place p WHERE p.player = tournament_member.player);

---- duel invited anyway
ALTER TABLE duel DROP COLUMN earlier;

---- chat near
ALTER TABLE chat ADD COLUMN near INTEGER NOT NULL DEFAULT 0;
UPDATE chat SET near = 1
WHERE (SELECT p.place FROM player_place p WHERE p.player = chat.player) = (SELECT p.place FROM player_place p WHERE p.player = partner);

---- duel week done before
CREATE INDEX duel_week_done_week ON duel_week_done (week);

---- known device session
ALTER TABLE known_device ADD COLUMN session TEXT;

---- block today near
ALTER TABLE block_today ADD COLUMN near INTEGER NOT NULL DEFAULT 1;

---- duel near
ALTER TABLE duel ADD COLUMN near INTEGER NOT NULL DEFAULT 0;

---- mailbox
CREATE TABLE mailbox (
    address TEXT PRIMARY KEY COLLATE NOCASE, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE
) WITHOUT ROWID;
CREATE INDEX mailbox_player ON mailbox (player);
INSERT OR IGNORE INTO mailbox
SELECT CASE WHEN host IN ('gmail.com', 'googlemail.com') THEN replace(name, '.', '') || '@gmail.com' ELSE name || '@' || host END, id
FROM (
    SELECT id, created, lower(substr(email, instr(email, '@') + 1)) AS host,
        substr(email, 1, min(instr(email, '@'), instr(email || '+', '+')) - 1) AS name
    FROM player WHERE email IS NOT NULL
)
ORDER BY created;

---- block place
CREATE TABLE block_place (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL, blocked TEXT NOT NULL, since INTEGER NOT NULL,
    PRIMARY KEY (player, place, blocked)
) WITHOUT ROWID;
INSERT INTO block_place SELECT player, '', since, since FROM block_today WHERE near;
DROP TABLE block_today;

---- closed account
CREATE TABLE closed_account (
    player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, last_day INTEGER NOT NULL, name TEXT, photo_url TEXT
) WITHOUT ROWID;
CREATE INDEX closed_account_last_day ON closed_account (last_day);

---- duel week of player
CREATE INDEX duel_week_player ON duel_week (player, week);

---- chat met
ALTER TABLE chat ADD COLUMN met INTEGER NOT NULL DEFAULT 0;
UPDATE chat SET met = 1 WHERE EXISTS (
    SELECT 1 FROM chat_message
    WHERE one = min(chat.player, partner) AND two = max(chat.player, partner) AND (sender = chat.player OR sender IS NULL)
);
CREATE INDEX chat_met ON chat (player, newest) WHERE met;

---- duel game of week
CREATE INDEX duel_game_week ON duel_game (duel, week, updated);

---- robots stay
DROP TRIGGER player_leaves;
CREATE TRIGGER player_leaves BEFORE DELETE ON player
WHEN NOT EXISTS (SELECT 1 FROM leaving WHERE player = old.id AND ready) BEGIN
    INSERT OR IGNORE INTO leaving SELECT old.id, 0 WHERE old.id NOT IN (SELECT player FROM robot);
    SELECT RAISE(IGNORE);
END;

---- chat message place
ALTER TABLE chat_message ADD COLUMN place TEXT;

---- mailbox of letters
INSERT OR REPLACE INTO mailbox
SELECT replace(replace(replace(substr(address, 1, instr(address, '@') - 1), '.', ''), '-', ''), '_', '') || substr(address, instr(address, '@')),
    player
FROM mailbox JOIN player ON player.id = player
WHERE substr(address, instr(address, '@') + 1) IN ('proton.me', 'protonmail.com', 'pm.me')
ORDER BY created DESC;

---- round day
CREATE INDEX counted_round_day ON counted_round (player, day);
CREATE INDEX solo_round_day ON solo_round (player, day);

---- block place since
CREATE INDEX block_place_since ON block_place (player, place, since);

---- round count most
CREATE INDEX round_count_most ON round_count (player, period, rounds DESC, subject);

---- lab game template
CREATE INDEX lab_game_template ON lab_game (key, template);

---- player game of the fair kept
DROP TRIGGER player_game_many;
CREATE TRIGGER player_game_many AFTER INSERT ON player_game
WHEN (SELECT count(*) FROM player_game WHERE player = new.player) > 2000 BEGIN
    DELETE FROM score WHERE player = new.player AND board IN (
        SELECT board FROM score WHERE player = new.player AND board GLOB (SELECT game FROM player_game WHERE player = new.player AND game <> new.game AND game NOT GLOB '*[^0-9a-f]*' ORDER BY favorite > 0, liked > 0, played, game LIMIT 1) || '.*'
    );
    DELETE FROM round_count WHERE player = new.player AND subject GLOB '*game.' || (SELECT game FROM player_game WHERE player = new.player AND game <> new.game AND game NOT GLOB '*[^0-9a-f]*' ORDER BY favorite > 0, liked > 0, played, game LIMIT 1);
    DELETE FROM player_game WHERE player = new.player AND game = (SELECT game FROM player_game WHERE player = new.player AND game <> new.game AND game NOT GLOB '*[^0-9a-f]*' ORDER BY favorite > 0, liked > 0, played, game LIMIT 1);
END;

---- duel from stranger
CREATE TABLE duel_declined (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, inviter TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    PRIMARY KEY (player, inviter)
) WITHOUT ROWID;
CREATE INDEX duel_declined_inviter ON duel_declined (inviter);

ALTER TABLE duel_member ADD COLUMN stranger INTEGER NOT NULL DEFAULT 0;
UPDATE duel_member AS own SET stranger = 1 FROM duel d WHERE d.id = own.duel AND NOT accepted
    AND NOT EXISTS (SELECT 1 FROM robot WHERE robot.player IN (one, two))
    AND NOT EXISTS (SELECT 1 FROM follow WHERE follow.player = own.player AND followed = iif(one = own.player, two, one))
    AND NOT EXISTS (SELECT 1 FROM chat_message c WHERE c.one = d.one AND c.two = d.two AND sender = own.player);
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

---- player place left
CREATE TABLE player_place_left (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, place)
) WITHOUT ROWID;

---- lost email
CREATE TABLE lost_email (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, email TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, email)
) WITHOUT ROWID;
CREATE INDEX lost_email_email ON lost_email (email COLLATE NOCASE);
INSERT INTO lost_email SELECT player, email, at FROM former_email;
CREATE TRIGGER email_is_lost AFTER INSERT ON former_email BEGIN
    INSERT OR IGNORE INTO lost_email VALUES (new.player, new.email, new.at);
END;

---- chat place
ALTER TABLE chat ADD COLUMN place TEXT;

---- duel member place
ALTER TABLE duel_member ADD COLUMN place TEXT;

---- chat talks
ALTER TABLE chat ADD COLUMN talks INTEGER NOT NULL DEFAULT 0;
UPDATE chat SET talks = 1 WHERE EXISTS (
    SELECT 1 FROM chat_message
    WHERE one = min(player, partner) AND two = max(player, partner) AND sender = player AND text NOT LIKE '::%'
);

---- follow place
ALTER TABLE follow ADD COLUMN place TEXT;

---- comment of player
CREATE INDEX comment_of_player ON comment (player, game, at, place);
DROP INDEX comment_player;

---- plain server
-- Accounts are deleted at once, no longer two weeks later. The trigger player_leaves notes these for it.
DELETE FROM player WHERE id IN (SELECT player FROM closed_account);
DROP TABLE closed_account;

-- Everybody sees all scores. Those that only players at the same address saw had boards of their own.
INSERT INTO score SELECT substr(board, 1, length(board) - 7), player, score, at FROM score WHERE board GLOB '*.unseen'
    ON CONFLICT (board, player) DO UPDATE SET score = excluded.score, at = excluded.at WHERE excluded.score > score;
DROP TABLE score_place;
DELETE FROM score WHERE board GLOB '*.unseen';
DROP TABLE score_band;
DROP TRIGGER score_entered;
DROP TRIGGER score_raised;
DROP TRIGGER score_deleted;

-- Nothing asks any more where or since when players play.
DROP TABLE player_place_left;
DROP TABLE player_place;
DROP TABLE block_place;
DROP TABLE known_device;
DROP TABLE lost_email;
DROP TABLE former_email;
DROP TABLE mailbox;

DROP INDEX player_waiting;
DROP INDEX player_here;
ALTER TABLE player DROP COLUMN waits;
CREATE INDEX player_here ON player (login_day) WHERE name IS NOT NULL;
ALTER TABLE identity ADD COLUMN signed_in INTEGER NOT NULL DEFAULT 0;

DROP INDEX follow_seen;
ALTER TABLE follow DROP COLUMN behind;
ALTER TABLE follow DROP COLUMN place;
CREATE INDEX follow_followed ON follow (followed, since DESC);

DROP INDEX comment_seen;
DROP INDEX comment_place;
DROP INDEX comment_of_player;
ALTER TABLE comment DROP COLUMN behind;
ALTER TABLE comment DROP COLUMN place;
CREATE INDEX comment_game ON comment (game, id);
CREATE INDEX comment_player ON comment (player);

DROP INDEX chat_met;
ALTER TABLE chat DROP COLUMN near;
ALTER TABLE chat DROP COLUMN met;
ALTER TABLE chat DROP COLUMN talks;
ALTER TABLE chat DROP COLUMN place;
ALTER TABLE chat_message DROP COLUMN place;

DROP TRIGGER duel_inviter_followed;
DROP TRIGGER duel_inviter_answered;
DROP INDEX duel_member_strange;
DROP INDEX duel_member_invited;
DROP TABLE duel_declined;
ALTER TABLE duel DROP COLUMN near;
ALTER TABLE duel_member DROP COLUMN place;
ALTER TABLE duel_member DROP COLUMN stranger;
DROP INDEX duel_game_week;
DROP INDEX duel_game_private;

-- "told" alone says which weeks are settled.
DROP TABLE duel_settled;
DROP TABLE duel_week_result;
DROP TABLE duel_week_done;
DROP INDEX duel_week_week;
DROP INDEX duel_week_unseen;
CREATE INDEX duel_week_not_told ON duel_week (week, duel) WHERE NOT told;

DROP INDEX league_member_company;
ALTER TABLE league_member DROP COLUMN company;
ALTER TABLE league_member DROP COLUMN place;

-- Robots have no time to play before the first player's entry.
UPDATE tournament_member SET plays_at = NULL WHERE plays_at >= 1 << 50;
ALTER TABLE tournament_member DROP COLUMN measure;
ALTER TABLE tournament_member DROP COLUMN place;
DROP INDEX tournament_room_company;
ALTER TABLE tournament_room DROP COLUMN company;
CREATE INDEX tournament_room_tournament ON tournament_room (tournament, ends);

DROP INDEX lab_game_place;
DROP INDEX lab_game_listed;
DROP INDEX lab_game_remixable;
ALTER TABLE lab_game DROP COLUMN place;
ALTER TABLE lab_game DROP COLUMN newness;
ALTER TABLE lab_game DROP COLUMN behind;
ALTER TABLE lab_game DROP COLUMN unlisted;
CREATE INDEX lab_game_listed ON lab_game (published DESC, key, creator, state, remixable) WHERE state = 'Published';
CREATE INDEX lab_game_remixable ON lab_game (template, published DESC, key, creator, state, remixable) WHERE state = 'Published' AND remixable;

DROP INDEX counted_round_day;
DROP INDEX solo_round_day;
DROP INDEX round_count_most;
CREATE INDEX counted_round_day ON counted_round (day);
CREATE INDEX solo_round_day ON solo_round (day);

-- The tables are now those that the first steps of the features make.
INSERT INTO applied_step VALUES
    ('ad hide'), ('block'), ('chat'), ('chat gift'), ('comment'), ('daily token'), ('decoration'), ('duel'), ('duel game'),
    ('duel week'), ('follow'), ('goal'), ('invitation'), ('lab game'), ('league'), ('leaving'), ('library asset'),
    ('login calendar'), ('mailed password'), ('payment'), ('picture'), ('player'), ('player game'), ('player origin'),
    ('push token'), ('robot'), ('robot duel'), ('round'), ('score'), ('server day'), ('session'), ('solo round'), ('tournament'),
    ('video ticket'), ('viewed opponent'), ('virtual good');
DROP TABLE IF EXISTS database_step;
