-- The solo rounds whose score has arrived, by the round's own id, and the XP that a video still adds.
CREATE TABLE solo_round (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, bonus INTEGER NOT NULL,
    PRIMARY KEY (player, id)
) WITHOUT ROWID;

-- The division of the player's league; none before the first week in one.
ALTER TABLE player ADD COLUMN division INTEGER;
