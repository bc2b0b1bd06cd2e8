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
[DatabaseStep(
    "former email",
    """
        -- For whoever runs the server: which address an account had before somebody changed it.
        CREATE TABLE former_email (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, email TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, email)
        ) WITHOUT ROWID;
        CREATE INDEX former_email_at ON former_email (at);
        """,
    After = "player"
)]
[DatabaseStep(
    "lost email",
    """
        -- For whoever runs the server: when an account lost an address for the first time. A thief who changes it back and forth makes none of his look
        -- like the first.
        CREATE TABLE lost_email (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, email TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, email)
        ) WITHOUT ROWID;
        CREATE INDEX lost_email_email ON lost_email (email COLLATE NOCASE);
        INSERT INTO lost_email SELECT player, email, at FROM former_email;
        CREATE TRIGGER email_is_lost AFTER INSERT ON former_email BEGIN
            INSERT OR IGNORE INTO lost_email VALUES (new.player, new.email, new.at);
        END;
        """,
    After = "former email"
)]
[DatabaseStep(
    "mailbox",
    """
        -- Who was the first with an address of a mailbox, which has many. It stays his while he is a player: he would go from one to the next.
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
        """,
    After = "player"
)]
[DatabaseStep(
    "mailbox of letters",
    """
        -- At these hosts too only letters count.
        INSERT OR REPLACE INTO mailbox
        SELECT replace(replace(replace(substr(address, 1, instr(address, '@') - 1), '.', ''), '-', ''), '_', '') || substr(address, instr(address, '@')),
            player
        FROM mailbox JOIN player ON player.id = player
        WHERE substr(address, instr(address, '@') + 1) IN ('proton.me', 'protonmail.com', 'pm.me')
        ORDER BY created DESC;
        """,
    After = "mailbox"
)]
[DatabaseStep(
    "known device",
    """
        -- Where somebody has signed in with the account's password: hashes of the devices' own ids.
        CREATE TABLE known_device (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, device TEXT NOT NULL, PRIMARY KEY (player, device)
        ) WITHOUT ROWID;
        """,
    After = "player"
)]
[DatabaseStep(
    "known device session",
    """
        -- The one that was opened there last. Where somebody has logged out is known too.
        ALTER TABLE known_device ADD COLUMN session TEXT
        """,
    After = "known device"
)]
[DatabaseStep(
    "addresses without history",
    "DROP TABLE lost_email; DROP TABLE former_email; DROP TABLE mailbox",
    After = "lost email, mailbox of letters"
)]
internal static class FormerAccounts;
