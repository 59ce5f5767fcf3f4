#pragma once

#include <array>

namespace Glintara::Servers {

/// How a store becomes what this version needs: one that is new takes all steps, an older one those
/// that it hasn't taken yet. To change a table, add a step; `backend/servers/store_steps_test.cpp`
/// takes a player's store to it from each version. Never change an older step: players have stores
/// that have taken it.
inline constexpr std::array StoreSteps = {
    // The first version didn't count its steps, so its tables may be there already.
    R"(
CREATE TABLE IF NOT EXISTS player (user_uid INTEGER PRIMARY KEY, name TEXT NOT NULL,
  social_id TEXT UNIQUE, coins INTEGER NOT NULL CHECK (coins >= 0), trophies INTEGER NOT NULL,
  episode INTEGER NOT NULL, games INTEGER NOT NULL, streak INTEGER NOT NULL,
  streak_until INTEGER NOT NULL, league INTEGER NOT NULL, multiplier_index INTEGER NOT NULL,
  installed_at INTEGER NOT NULL, first_login_at INTEGER, utc_offset_minutes INTEGER NOT NULL,
  terms INTEGER NOT NULL, is_banned INTEGER NOT NULL, is_attach_rewarded INTEGER NOT NULL,
  bonus_days INTEGER NOT NULL, last_bonus_day INTEGER, push_id TEXT);
CREATE TABLE IF NOT EXISTS stock (user_uid INTEGER, booster INTEGER,
  amount INTEGER NOT NULL CHECK (amount >= 0), PRIMARY KEY (user_uid, booster));
CREATE TABLE IF NOT EXISTS install (id INTEGER PRIMARY KEY, user_uid INTEGER NOT NULL,
  secret_hash BLOB NOT NULL);
CREATE TABLE IF NOT EXISTS token (hash BLOB PRIMARY KEY, kind TEXT NOT NULL,
  user_uid INTEGER NOT NULL, issued_at INTEGER NOT NULL, expires_at INTEGER);
CREATE INDEX IF NOT EXISTS token_of_player ON token (user_uid);
CREATE INDEX IF NOT EXISTS token_by_time ON token (issued_at);
CREATE TABLE IF NOT EXISTS purchase_request (request_id TEXT PRIMARY KEY,
  user_uid INTEGER NOT NULL, attributes TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS purchase (purchase_token_hash BLOB PRIMARY KEY,
  user_uid INTEGER NOT NULL, answer TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS web_purchase (transaction_id TEXT PRIMARY KEY,
  user_uid INTEGER NOT NULL, product_id TEXT NOT NULL, request_id TEXT NOT NULL,
  bought_at TEXT NOT NULL, is_consumed INTEGER NOT NULL);
CREATE TABLE IF NOT EXISTS saved_card (id TEXT PRIMARY KEY, user_uid INTEGER NOT NULL,
  brand TEXT NOT NULL, card_number TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS league_period (id INTEGER PRIMARY KEY, opens_at INTEGER NOT NULL,
  ends_at INTEGER NOT NULL);
CREATE TABLE IF NOT EXISTS league_place (period INTEGER, league INTEGER, user_id INTEGER,
  name TEXT NOT NULL, batteries INTEGER NOT NULL, is_claimed INTEGER NOT NULL,
  PRIMARY KEY (period, league, user_id));
CREATE TABLE IF NOT EXISTS feedback (id INTEGER PRIMARY KEY, upload_hash BLOB,
  upload_until INTEGER, report TEXT NOT NULL, log BLOB, picture BLOB);
CREATE TABLE IF NOT EXISTS key (name TEXT PRIMARY KEY, pem TEXT NOT NULL);
)",
    // What was bought, in place of the answer that told the buyer; one that is damaged is left out.
    // And a new certificate: the old one wasn't valid any more once the clock had been set back.
    R"(
ALTER TABLE purchase RENAME TO old_purchase;
CREATE TABLE purchase (purchase_token_hash BLOB PRIMARY KEY, user_uid INTEGER NOT NULL,
  product_id TEXT NOT NULL, transaction_id TEXT NOT NULL, bought_at INTEGER NOT NULL,
  attributes TEXT);
INSERT OR IGNORE INTO purchase SELECT purchase_token_hash, user_uid,
  json_extract(answer, '$.product.product_id'),
  json_extract(answer, '$.transaction.transaction_identifier'),
  strftime('%s', json_extract(answer, '$.transaction.occurred_at')),
  json_extract(answer, '$.transaction.customAttributes') FROM old_purchase
  WHERE json_valid(answer) ORDER BY rowid;
DROP TABLE old_purchase;
DELETE FROM key WHERE name IN ('certificate', 'certificate-key');
)",
    // The offer to buy a lost multiplier back, which ended with the servers.
    "ALTER TABLE player ADD COLUMN lost_multiplier_index INTEGER NOT NULL DEFAULT 0",
    // What is paid by the minute begins when its buyer is there.
    "ALTER TABLE player ADD COLUMN waiting_streaks INTEGER NOT NULL DEFAULT 0"};

}  // namespace Glintara::Servers
