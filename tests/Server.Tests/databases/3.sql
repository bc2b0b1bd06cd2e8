-- The rounds that are in the counts, by the round's own id.
CREATE TABLE counted_round (
    player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, PRIMARY KEY (player, id)
) WITHOUT ROWID;
