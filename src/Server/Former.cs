namespace Velmora.Server;

/// <summary>Steps whose features are gone: databases have them, and later steps build on them.</summary>
[DatabaseStep(
    "player place",
    "CREATE TABLE player_place (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL) WITHOUT ROWID"
)]
[DatabaseStep(
    "player place left",
    """
        CREATE TABLE player_place_left (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, place)
        ) WITHOUT ROWID;
        """,
    After = "player place"
)]
[DatabaseStep("players of a place", "CREATE INDEX player_place_place ON player_place (place)", After = "player place")]
[DatabaseStep(
    "without places",
    """
        -- Who stood on a board only for those at his own address is seen by everybody.
        INSERT INTO score SELECT substr(board, 1, length(board) - 7), player, score, at FROM score WHERE board GLOB '*.unseen'
            ON CONFLICT (board, player) DO UPDATE SET score = excluded.score, at = excluded.at WHERE excluded.score > score;
        DROP TABLE score_place;
        DELETE FROM score WHERE board GLOB '*.unseen';

        DROP TABLE player_place_left;
        DROP TABLE player_place;
        DROP TABLE block_place;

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

        DROP TRIGGER duel_inviter_followed;
        DROP TRIGGER duel_inviter_answered;
        DROP TABLE duel_declined;
        CREATE TRIGGER duel_inviter_followed AFTER INSERT ON follow BEGIN
            UPDATE duel_member SET stranger = 0
                WHERE player = new.player AND duel = min(new.player, new.followed) || '.' || max(new.player, new.followed);
        END;
        CREATE TRIGGER duel_inviter_answered AFTER INSERT ON chat_message BEGIN
            UPDATE duel_member SET stranger = 0 WHERE player = new.sender AND duel = new.one || '.' || new.two;
        END;
        ALTER TABLE duel DROP COLUMN near;
        ALTER TABLE duel_member DROP COLUMN place;

        DROP INDEX league_member_company;
        ALTER TABLE league_member DROP COLUMN company;
        ALTER TABLE league_member DROP COLUMN place;
        DROP INDEX tournament_room_company;
        ALTER TABLE tournament_room DROP COLUMN company;
        ALTER TABLE tournament_member DROP COLUMN place;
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
        """,
    After = "players of a place, player place left, block place since, score place, follow behind, follow place, comment of player, chat near, "
        + "chat met, chat place, chat talks, duel near, duel member place, duel from stranger, league place, tournament place, lab game lists, "
        + "leaving, robots stay"
)]
[DatabaseStep(
    "player waits",
    """
        ALTER TABLE player ADD COLUMN waits INTEGER NOT NULL DEFAULT 0;
        DROP INDEX player_login_day;
        CREATE INDEX player_here ON player (login_day) WHERE name IS NOT NULL AND NOT waits;
        """,
    After = "last seen"
)]
[DatabaseStep("player who never played", "CREATE INDEX player_idle ON player (created) WHERE waits", After = "player waits")]
[DatabaseStep(
    "player who waits",
    "DROP INDEX player_idle; CREATE INDEX player_waiting ON player (created) WHERE waits",
    After = "player who never played"
)]
[DatabaseStep(
    "nobody waits",
    """
        DROP INDEX player_waiting;
        DROP INDEX player_here;
        ALTER TABLE player DROP COLUMN waits;
        CREATE INDEX player_here ON player (login_day) WHERE name IS NOT NULL;
        DROP TABLE known_device;
        """,
    After = "player who waits, known device session"
)]
internal static class Former;
