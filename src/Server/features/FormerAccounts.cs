namespace Velmora.Server;

/// <summary>Steps of accounts whose tables are gone: older databases have them.</summary>
[DatabaseStep(
    "closed account",
    """
        -- It goes when its last day is over, counted since 1970. Name and face are here meanwhile, where nobody sees them.
        CREATE TABLE closed_account (
            player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, last_day INTEGER NOT NULL, name TEXT, photo_url TEXT
        ) WITHOUT ROWID;
        CREATE INDEX closed_account_last_day ON closed_account (last_day);
        """
)]
internal static class FormerAccounts;
