#include "platform/account_sync.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/config_file.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/battle/board_layout.h"
#include "core/player/board_skins.h"
#include "core/player/card_look.h"
#include "core/player/card_news.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "core/player/expedition.h"
#include "core/player/match_config.h"
#include "core/player/saved_record.h"
#include "platform/auth_service.h"

namespace qm {

namespace {

constexpr std::string_view OF_THE_DEVICE[] = {"decks", "looks", "board"};  // "seen" is kept for each account
constexpr const char* DECK_PARTS[] = {"equipment", "characters", "reprisals", "featured"};

struct State {
  std::vector<std::string> pending;  // kinds, in the order in which they changed
  TaskScope delay, tasks;
  std::vector<std::pair<std::string, Completion<std::string>>> waiting;  // syncs by kind
  bool working = false;                                                  // on the first of them
  int claims = 0;                                                        // changes of owner in this run
  int busy_with = -1;                                                    // the claim for which all kinds are synced
};
State& state() {
  static auto* one = new State;  // lives as long as the program
  static const bool registered = (on_reset([] {
                                    AccountSync::stop();
                                    DeckStore::on_saved = CardLook::on_saved = BoardSkins::on_saved = nullptr;
                                  }),
                                  true);
  (void)registered;
  return *one;
}

bool same(const Json& a, const Json& b) { return same_json(a, b); }

// The sync file has "_owner", each account's records by kind, "_away" with the values that other accounts left here,
// and "_arriving" with the values that are taking their place.

std::string sync_path() { return user_path(AccountSync::FILE); }
Json read_sync_file() {
  Json file = load_saved_record(sync_path());
  for (auto member = file.begin(); member != file.end();)  // a damaged member counts as missing
    member = member->is_object() || member.key() == "_owner" ? std::next(member) : file.erase(member);
  return file;
}
bool write_sync_file(const Json& file) { return save_record(sync_path(), file); }

struct Record {
  int64_t version = 0;
  Json value;                // null: nothing was agreed on
  std::string sent;          // digest of the value as the server sends it; an older file has none
  int64_t note_version = 0;  // of an upload under way
  Json note;                 // its value; null when there is none
};

Record read_record(const std::string& account, const std::string& kind) {
  const Json file = read_sync_file();
  const Json& stored = get_record(get_record(file, account), kind);
  Record record;
  const Json& value = get_record(stored, "value");
  if (get_text(stored, "hash") == sha256(write_json(value))) {
    record.version = get_int(stored, "version");
    record.value = value;
    record.sent = get_text(stored, "sent");
  }
  if (const Json* note = find(stored, "note")) {
    record.note_version = get_int(*note, "version");
    record.note = get_record(*note, "value");
  }
  return record;
}

void write_record(const std::string& account, const std::string& kind, const Record& record) {
  Json file = read_sync_file(), stored = Json::object();
  if (!record.value.is_null())
    stored = {{"version", record.version},
              {"hash", sha256(write_json(record.value))},
              {"value", record.value},
              {"sent", record.sent}};
  if (!record.note.is_null()) stored["note"] = {{"version", record.note_version}, {"value", record.note}};
  file[account][kind] = stored;
  write_sync_file(file);
}

// The mark in a kind's own file: who owns it, and when a damaged one was last put aside. A file that was lost and
// written anew has no mark; what is missing in it was not deleted by the player.

std::string path_of(std::string_view kind) { return kind == "decks" ? DeckStore::path() : Settings::path(); }

std::string mark_for(std::string_view kind, const std::string& account) {
  return account + " " + std::to_string(file_stamp(path_of(kind) + ".broken").modified);
}

std::string read_mark(std::string_view kind) {
  if (kind != "decks") {
    const Json mark = read_setting(Settings::path(), "account_sync", kind);
    return mark.is_string() ? mark.get<std::string>() : "";
  }
  return get_text(load_json(DeckStore::path()), DeckStore::SYNC_MARK);
}

void write_mark(std::string_view kind, const std::string& account) {
  const std::string mark = mark_for(kind, account);
  if (kind == "seen" || !file_exists(path_of(kind)) || read_mark(kind) == mark) return;
  if (kind != "decks") return void(write_setting(Settings::path(), "account_sync", kind, mark));
  Json file = load_json(DeckStore::path());
  if (!file.is_object()) return;
  file[std::string(DeckStore::SYNC_MARK)] = mark;
  save_record(DeckStore::path(), file, true);
}

bool was_lost(std::string_view kind, const std::string& account) {
  const Json here = AccountSync::snapshot(kind);  // reading puts a damaged file aside
  return kind == "seen" ? !find(here, CardNews::INIT) : read_mark(kind) != mark_for(kind, account);
}

// Puts the expedition away for its owner and brings back the account's own. A guest without one continues the one here.
void exchange_runs(const std::string& owner, const std::string& account) {
  const auto away = [](const std::string& player) { return user_path("expedition_" + file_name(player) + ".json"); };
  const std::string run = Expedition::path();
  if (owner.empty() || (file_exists(run) && !copy_file(run, away(owner)))) return;
  if (!rename_file(away(account), run) && !AuthService::is_guest()) delete_file(run);
}

std::string owner_in(const Json& file) {
  std::string owner = get_text(file, "_owner");
  for (std::string_view kind : OF_THE_DEVICE)
    if (owner.empty()) owner = read_mark(kind).substr(0, read_mark(kind).find(' '));
  return owner;
}

bool knows_others(const Json& file, const std::string& account) {
  for (const auto& member : file.items())
    if (member.key()[0] != '_' && member.key() != account) return true;
  return false;
}

void save_skin(const std::string& skin) {
  BoardSkins::save(skin, "", false);
  BoardSkins::wear(0, "");  // the saved one, whatever was chosen earlier in this run
}

// Applies the values that the file lists as arriving. After a crash it continues with the rest, whose marks still name
// the other owner.
void finish_arrival(Json& file) {
  const Json* arriving = find(file, "_arriving");
  if (!arriving) return;
  const std::string owner = get_text(file, "_owner");
  for (std::string_view kind : OF_THE_DEVICE) {
    if (read_mark(kind) == mark_for(kind, owner)) continue;
    const Json& value = get_record(*arriving, kind);
    AccountSync::apply(kind, value);
    if (kind == "board") save_skin(get_text(value, "skin"));  // in place of another player's picture too
    write_mark(kind, owner);
    if (read_mark(kind) != mark_for(kind, owner)) return;  // it could not be written: the next claim tries again
  }
  file.erase("_arriving");
  write_sync_file(file);
}

}  // namespace

// Hearing of changes

void AccountSync::start() {
  DeckStore::on_saved = [] { changed("decks"); };
  CardLook::on_saved = [] { changed("looks"); };
  CardNews::on_saved = [] { changed("seen"); };
  BoardSkins::on_saved = [] { changed("board"); };
  MatchConfig::on_board_saved = [] { changed("board"); };
}

void AccountSync::stop() {
  state().delay.stop_all();
  state().tasks.stop_all();
  state().pending.clear();
  state().waiting.clear();
  state().working = false;
  state().busy_with = -1;
}

void AccountSync::changed(const std::string& kind) {
  if (!AuthService::has_client() || !AuthService::client()->is_signed_in()) return;
  auto& pending = state().pending;
  if (std::find(pending.begin(), pending.end(), kind) == pending.end()) pending.push_back(kind);
  state().delay.stop_all();
  state().delay.start([]() -> Task<> {
    co_await real_seconds(DEBOUNCE);
    state().tasks.start([]() -> Task<> {
      const std::vector<std::string> kinds = std::exchange(state().pending, {});
      for (const std::string& kind : kinds) co_await sync(kind);
    });
  });
}

// Whose device this is

void AccountSync::claim() {
  const std::string account = AuthService::account_id();
  if (account.empty()) return;
  Json file = read_sync_file();
  finish_arrival(file);
  const std::string owner = owner_in(file);
  if (get_text(file, "_owner") == account) return;
  snapshot("decks");
  if (is_unread(DeckStore::path())) return;  // what cannot be read cannot be put away
  const bool foreign = owner.empty() ? knows_others(file, account) : owner != account;
  if (foreign) {
    Json away = get_record(file, "_away");
    away[owner] = Json::object();
    for (std::string_view kind : OF_THE_DEVICE) {
      if (was_lost(kind, owner) && file.contains(owner)) file[owner].erase(std::string(kind));
      away[owner][std::string(kind)] = snapshot(kind);
    }
    away[owner]["decks"]["active"] = DeckStore::load_data().active;  // also when it is a preset
    away[owner]["board"]["skin"] = BoardSkins::saved();              // also when it is a picture
    if (away.contains(account)) {
      file["_arriving"] = away[account];
      away.erase(account);
    } else {
      for (std::string_view kind : OF_THE_DEVICE)
        if (file.contains(account)) file[account].erase(std::string(kind));
      if (!AuthService::is_guest()) file["_arriving"] = Json::object();  // of an untouched device
    }
    file["_away"] = away;
  }
  file["_owner"] = account;
  if (!write_sync_file(file)) return;  // nothing here may change before it is put away
  if (foreign) exchange_runs(owner, account);
  if (foreign && !AuthService::is_guest()) MatchConfig::save_cosmetics("", "");  // a profile that has some brings them
  ++state().claims;
  finish_arrival(file);
  if (find(file, "_arriving")) return;
  for (std::string_view kind : OF_THE_DEVICE) write_mark(kind, account);
}

// One kind

namespace {

// The service refused the value. An error from something between the game and the service says nothing about the value.
bool is_refusal(const QKHttpResult& result) {
  return result.transport_ok && result.status >= 400 && result.status < 500 && result.status != 401 &&
         result.status != 429;
}

Task<QKHttpResult> ask(std::string method, std::string kind, Json body) {
  const auto client = AuthService::client();
  QKHttpResult result = co_await client->request(std::move(method), std::string(AccountSync::DATA_PATH) + kind,
                                                 std::move(body), {false, true, true});
  co_return result;
}

Task<QKHttpResult> put_note(std::string kind, Record record) {
  return ask("PUT", std::move(kind), {{"value", record.note}, {"version", record.note_version}});
}

// What an answer to the noted value means for the record.
void settle_note(Record& record, const QKHttpResult& answer) {
  if (answer.is_success()) {
    record.version = get_int(answer.object(), "version", record.note_version + 1);
    record.value = record.note;
    record.sent = sha256(write_json(record.note));
  }
  record.note = nullptr;
}

// Applies a newer value of the server, with the changes made on this device merged into it.
enum class Taken { as_it_is, merged, not_written };
Taken take(const std::string& kind, const std::string& account, int64_t version, const Json& value, Record& record) {
  const Json base = record.value.is_null() ? AccountSync::empty_of(kind) : record.value;
  const Json own = AccountSync::changes(kind, AccountSync::snapshot(kind), base);
  const Json theirs = AccountSync::held(kind, value);
  const Json wanted = own.is_null() ? theirs : AccountSync::merge(kind, theirs, own);
  AccountSync::apply(kind, wanted);
  // On a full disk the old value is still here. It would count as the player's change and replace the newer one.
  if (!same(AccountSync::snapshot(kind), AccountSync::held(kind, wanted))) return Taken::not_written;
  write_mark(kind, account);
  record.version = version;
  record.value = theirs;
  record.sent = sha256(write_json(value));
  write_record(account, kind, record);
  return own.is_null() ? Taken::as_it_is : Taken::merged;
}

Task<std::string> sync_now(std::string kind) {
  const std::string account = AuthService::account_id();
  AccountSync::claim();
  const Json file = read_sync_file();
  if (account.empty() || get_text(file, "_owner") != account || find(file, "_arriving")) co_return "offline";
  const int claims = state().claims;
  const auto is_mine = [claims, account] { return claims == state().claims && AuthService::account_id() == account; };

  Record record = read_record(account, kind);
  if ((!record.value.is_null() || !record.note.is_null()) && was_lost(kind, account)) {
    record = {};
    write_record(account, kind, record);
  }
  write_mark(kind, account);
  if (!record.note.is_null()) {
    const QKHttpResult answer = co_await put_note(kind, record);
    if (!is_mine()) co_return "offline";
    if (!answer.is_success() && !is_refusal(answer)) co_return "failed";
    settle_note(record, answer);
    write_record(account, kind, record);
  }
  bool merged = false;
  for (int attempt = 0; attempt < 2; ++attempt) {
    const QKHttpResult read = co_await ask("GET", kind, nullptr);
    if (!is_mine()) co_return "offline";
    if (!read.is_success() && read.status != 404) co_return "failed";
    const int64_t version = read.is_success() ? get_int(read.object(), "version") : 0;
    const Json& value = get_record(read.object(), "value");
    // A service that was restored from a backup no longer holds what both agreed on. It may have reached the same
    // version again, with what another device has saved since.
    const bool other = version == record.version && !record.sent.empty() && record.sent != sha256(write_json(value));
    if (version < record.version || other) record = {};

    // There is no wait between here and the upload.
    if (version > 0 && version != record.version) {
      const Taken taken = take(kind, account, version, value, record);
      if (taken != Taken::merged) co_return taken == Taken::as_it_is ? "downloaded" : "failed";
      merged = true;
    }
    const Json here = AccountSync::snapshot(kind);
    if (same(here, version > 0 ? record.value : AccountSync::empty_of(kind))) co_return merged ? "merged" : "unchanged";
    write_mark(kind, account);  // the file may be newer than this sync
    record.note_version = version;
    record.note = here;
    write_record(account, kind, record);
    const QKHttpResult answer = co_await put_note(kind, record);
    if (!is_mine()) co_return "offline";
    if (!answer.is_success() && !is_refusal(answer)) co_return "failed";
    settle_note(record, answer);
    write_record(account, kind, record);
    if (answer.is_success()) co_return merged ? "merged" : "uploaded";
    if (answer.status != 409) co_return "failed";
  }
  co_return "failed";
}

Task<> work_off() {
  state().working = true;
  while (!state().waiting.empty()) {
    const auto [kind, done] = state().waiting.front();
    state().waiting.erase(state().waiting.begin());
    const std::string outcome = co_await sync_now(kind);
    done.finish(outcome);
  }
  state().working = false;
}

}  // namespace

Task<std::string> AccountSync::sync(std::string kind) {
  const Completion<std::string> done;
  state().waiting.emplace_back(kind, done);
  if (!state().working) state().tasks.start(work_off());
  std::string outcome = co_await done;
  co_return outcome;
}

Task<AccountSync::Outcomes> AccountSync::sync_all() {
  claim();
  if (state().busy_with == state().claims) co_return Outcomes();
  state().busy_with = state().claims;
  const Completion<Outcomes> done;
  state().tasks.start([done]() -> Task<> {
    const int claims = state().claims;
    Outcomes outcomes;
    for (std::string_view kind : KEYS) {
      const std::string key(kind);
      outcomes[key] = co_await sync(key);
    }
    if (state().busy_with == claims) state().busy_with = -1;
    Economy::fix_active_deck();
    done.finish(outcomes);
  });
  Outcomes outcomes = co_await done;
  co_return outcomes;
}

// Values of a kind

namespace {

// An account whose active deck is a preset names none: then this device keeps its own choice.
Json with_active_deck(Json decks) {
  if (!decks.is_object()) decks = Json::object();
  if (get_text(decks, "active").empty()) decks["active"] = DeckStore::load_data().active;
  return parse_json(write_json(decks));  // in the order in which the file lists them
}

Json held_looks(const Json& value) {
  Json looks = Json::object();
  for (const auto& [name, look] : value.items())
    if (!name.empty() && CardLook::variant_in(look) != CardLook::DEFAULT_VARIANT)
      looks[name] = {{"variant", CardLook::variant_in(look)}};
  return looks;
}

Json board_value(const std::string& layout, const std::string& skin) {
  Json board = Json::object();
  if (BoardLayout::is_valid_id(layout) && layout != BoardLayout::DEFAULT_ID) board["layout"] = layout;
  if (BoardSkins::shared(skin) != BoardSkins::NONE) board["skin"] = BoardSkins::shared(skin);
  return board;
}

void apply_board(const Json& value) {
  MatchConfig::save_board(get_text(value, "layout", BoardLayout::DEFAULT_ID), Settings::path(), false);
  const std::string skin = get_text(value, "skin", BoardSkins::NONE);
  if (skin == BoardSkins::NONE && BoardSkins::is_image(BoardSkins::saved())) return;
  save_skin(skin);
}

bool same_part(const Json& a, const Json& b, std::string_view part, const std::string& deck) {
  const Json *left = find(get_record(a, part), deck), *right = find(get_record(b, part), deck);
  return left && right ? same(*left, *right) : left == right;
}

// Whole decks, with all that belongs to them.
Json changed_decks(const Json& here, const Json& base) {
  Json own = {{"decks", Json::object()}};
  for (const auto& [name, cards] : get_record(here, "decks").items()) {
    bool as_before = same_part(here, base, "decks", name);
    for (const char* part : DECK_PARTS) as_before = as_before && same_part(here, base, part, name);
    if (as_before) continue;
    own["decks"][name] = cards;
    for (const char* part : DECK_PARTS)
      if (const Json* value = find(get_record(here, part), name)) own[part][name] = *value;
  }
  if (get_text(here, "active") != get_text(base, "active")) own["active"] = get_text(here, "active");
  return own["decks"].empty() && own.size() == 1 ? Json() : own;
}

// Members that differ from `base`. A missing one has gone back to its usual value.
Json changed_members(const Json& here, const Json& base, const Json& usual) {
  Json own = Json::object();
  for (const auto& [name, value] : here.items())
    if (const Json* before = find(base, name); !before || !same(value, *before)) own[name] = value;
  for (const auto& member : base.items())
    if (!here.contains(member.key())) own[member.key()] = usual.is_object() ? usual : Json("");
  return own.empty() ? Json() : own;
}

Json merge_decks(const Json& server, const Json& own) {
  Json merged = server;
  for (const char* part : DECK_PARTS)
    for (const auto& deck : get_record(own, "decks").items())
      if (merged.contains(part)) merged[part].erase(deck.key());
  for (const char* part : {"decks", "equipment", "characters", "reprisals", "featured"})
    for (const auto& [deck, value] : get_record(own, part).items()) merged[part][deck] = value;
  const Json* active = find(own, "active");
  if (active && (*active == "" || merged["decks"].contains(active->get<std::string>()))) merged["active"] = *active;
  return merged;
}

}  // namespace

Json AccountSync::snapshot(std::string_view kind) {
  if (kind == "decks") return DeckStore::export_account(DeckStore::load_data());
  if (kind == "looks") return CardLook::export_all();
  if (kind == "board") return board_value(MatchConfig::saved_board(), BoardSkins::saved());
  return CardNews::snapshot();
}

Json AccountSync::empty_of(std::string_view kind) {
  return kind == "decks" ? DeckStore::export_account(DeckStore::normalize_data(Json::object())) : Json::object();
}

Json AccountSync::held(std::string_view kind, const Json& value) {
  if (kind == "decks") return DeckStore::export_account(DeckStore::normalize_data(with_active_deck(value)));
  if (kind == "looks") return held_looks(value);
  if (kind == "board") return board_value(get_text(value, "layout"), get_text(value, "skin"));
  return CardNews::merge(Json::object(), value);
}

void AccountSync::apply(std::string_view kind, const Json& value) {
  if (kind == "decks") return DeckStore::import_account(with_active_deck(value));
  if (kind == "looks") return CardLook::import_all(value);
  if (kind == "board") return apply_board(held(kind, value));
  CardNews::apply(value);
}

Json AccountSync::changes(std::string_view kind, const Json& here, const Json& base) {
  if (kind == "decks") return changed_decks(here, base);
  if (kind == "seen") return same(here, base) ? Json() : here;
  return changed_members(here, base, kind == "looks" ? Json{{"variant", CardLook::DEFAULT_VARIANT}} : Json());
}

Json AccountSync::merge(std::string_view kind, const Json& server, const Json& own) {
  if (kind == "decks") return merge_decks(server, own);
  if (kind == "seen") return CardNews::merge(server, own);
  Json merged = server;
  merged.update(own);
  return merged;
}

}  // namespace qm
