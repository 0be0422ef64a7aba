/**
 * The library's tables, beside the accounts. A deleted account takes its ratings and downloads with it, and triggers
 * keep each scenario's totals. Its scenarios stay; they lose their author's name, since only the account holds that.
 */
export const LIBRARY_SCHEMA = `
  PRAGMA cache_size = -32000; -- kB: room for the indexes that a list of the week or month walks through

  CREATE TABLE IF NOT EXISTS scenarios (
    number INTEGER PRIMARY KEY, -- in the order of first publication
    id TEXT NOT NULL UNIQUE,
    author_id TEXT NOT NULL,
    version INTEGER NOT NULL,
    folded_name TEXT NOT NULL,
    votes INTEGER NOT NULL DEFAULT 0,
    stars INTEGER NOT NULL DEFAULT 0,
    downloads INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS scenarios_of_author ON scenarios (author_id);

  -- Apart, so that putting all scenarios in order reads short rows only.
  CREATE TABLE IF NOT EXISTS scenario_texts (
    scenario INTEGER PRIMARY KEY REFERENCES scenarios,
    summary TEXT NOT NULL -- JSON: what a list shows of the document
  );
  CREATE TABLE IF NOT EXISTS scenario_documents (
    scenario INTEGER PRIMARY KEY REFERENCES scenarios,
    document TEXT NOT NULL
  );

  CREATE TABLE IF NOT EXISTS recent_publications (
    account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    at INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS recent_publications_of_account ON recent_publications (account_id);

  CREATE TABLE IF NOT EXISTS ratings (
    account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    scenario INTEGER NOT NULL REFERENCES scenarios,
    stars INTEGER NOT NULL,
    at INTEGER NOT NULL,
    PRIMARY KEY (account_id, scenario)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS ratings_of_scenario ON ratings (scenario, at, stars);
  CREATE TRIGGER IF NOT EXISTS rating_given AFTER INSERT ON ratings BEGIN
    UPDATE scenarios SET votes = votes + 1, stars = stars + new.stars WHERE number = new.scenario;
  END;
  CREATE TRIGGER IF NOT EXISTS rating_changed AFTER UPDATE ON ratings BEGIN
    UPDATE scenarios SET stars = stars - old.stars + new.stars WHERE number = new.scenario;
  END;
  CREATE TRIGGER IF NOT EXISTS rating_gone AFTER DELETE ON ratings BEGIN
    UPDATE scenarios SET votes = votes - 1, stars = stars - old.stars WHERE number = old.scenario;
  END;

  CREATE TABLE IF NOT EXISTS downloads (
    account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    scenario INTEGER NOT NULL REFERENCES scenarios,
    at INTEGER NOT NULL,
    PRIMARY KEY (account_id, scenario)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS downloads_of_scenario ON downloads (scenario, at);
  CREATE TRIGGER IF NOT EXISTS download_made AFTER INSERT ON downloads BEGIN
    UPDATE scenarios SET downloads = downloads + 1 WHERE number = new.scenario;
  END;
  CREATE TRIGGER IF NOT EXISTS download_gone AFTER DELETE ON downloads BEGIN
    UPDATE scenarios SET downloads = downloads - 1 WHERE number = old.scenario;
  END;`;
