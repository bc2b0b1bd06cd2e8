CREATE TABLE player (
    id TEXT PRIMARY KEY, pvp_id TEXT NOT NULL UNIQUE COLLATE NOCASE, created INTEGER NOT NULL,
    email TEXT UNIQUE COLLATE NOCASE, password TEXT, reset_password TEXT, reset_until INTEGER NOT NULL DEFAULT 0,
    name TEXT, gender TEXT, country TEXT, detected_country TEXT, photo_url TEXT, af_data TEXT, client TEXT,
    coins INTEGER NOT NULL, hints INTEGER NOT NULL DEFAULT 0, freezes INTEGER NOT NULL DEFAULT 0,
    xp INTEGER NOT NULL DEFAULT 0, gems INTEGER NOT NULL, replay_tokens INTEGER NOT NULL,
    greeted INTEGER NOT NULL DEFAULT 0, accepted_terms INTEGER NOT NULL DEFAULT 0, sessions INTEGER NOT NULL DEFAULT 0,
    login_day INTEGER NOT NULL DEFAULT 0, login_streak INTEGER NOT NULL DEFAULT 0, best_login_streak INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;

-- What else signs a player in: kind 'device' or 'apple', and the id there.
CREATE TABLE identity (
    kind TEXT NOT NULL, id TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
    PRIMARY KEY (kind, id)
) WITHOUT ROWID;
CREATE INDEX identity_player ON identity (player);

CREATE TABLE session (
    id TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, expires INTEGER NOT NULL
) WITHOUT ROWID;
CREATE INDEX session_player ON session (player);

-- Everything one player has with one game. The times are 0 for never.
CREATE TABLE player_game (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL,
    best INTEGER NOT NULL DEFAULT 0, lowest INTEGER, tutorial_seen INTEGER NOT NULL DEFAULT 0,
    played INTEGER NOT NULL DEFAULT 0, liked INTEGER NOT NULL DEFAULT 0, favorite INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (player, game)
) WITHOUT ROWID;
CREATE INDEX player_game_liked ON player_game (game) WHERE liked > 0;

CREATE TABLE game_plays (game TEXT PRIMARY KEY, plays INTEGER NOT NULL) WITHOUT ROWID;

CREATE TABLE game_asset (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL, asset TEXT NOT NULL,
    PRIMARY KEY (player, game, asset)
) WITHOUT ROWID;

-- Rounds played by subject ('all', 'game.key' or 'category.tag') and period ('all', a week or a month).
CREATE TABLE round_count (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, period TEXT NOT NULL, subject TEXT NOT NULL,
    rounds INTEGER NOT NULL, PRIMARY KEY (player, period, subject)
) WITHOUT ROWID;

-- One row for each player on each board.
CREATE TABLE score (
    board TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, score INTEGER NOT NULL, at INTEGER NOT NULL,
    PRIMARY KEY (board, player)
) WITHOUT ROWID;
CREATE INDEX score_rank ON score (board, score DESC, at, player);
CREATE INDEX score_player ON score (player);

-- Modifications of a game that both players of a duel start from.
CREATE TABLE instant_config (id TEXT PRIMARY KEY, game TEXT NOT NULL, config TEXT NOT NULL) WITHOUT ROWID;
