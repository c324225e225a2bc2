#include "core/player/card_news.h"

#include <cstdlib>
#include <map>

#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"

namespace qm {

namespace {

using Seen = std::map<std::string, std::string, std::less<>>;

Seen read_seen(const Json& record) {
  Seen seen;
  if (record.is_object())
    for (const auto& [item, signature] : record.items())
      seen[item] = signature.is_string() ? signature.get<std::string>() : write_json(signature);
  return seen;
}

// The file's content, read once: a screen asks for hundreds of badges at a time.
struct Kept {
  std::string path;
  std::map<std::string, Seen> accounts;
};
Kept& kept() {
  static Kept one;
  static const bool registered = (on_reset([] { kept() = {}, CardNews::on_saved = nullptr; }), true);
  (void)registered;
  if (const std::string path = user_path(CardNews::FILE); one.path != path) {
    one = {path, {}};
    const Json file = load_json(path);
    if (file.is_object())
      for (const auto& [account, seen] : file.items()) one.accounts[account] = read_seen(seen);
  }
  return one;
}

Seen& of_account() { return kept().accounts[Economy::account_id()]; }

// The map to change. Reads it anew, since another window may have saved more.
Seen& of_account_now() {
  kept().path.clear();
  return of_account();
}

void write_news() {
  Json file = Json::object();
  for (const auto& [account, seen] : kept().accounts)
    if (!seen.empty()) file[account] = seen;
  save_json(kept().path, file);
}

void save() {
  write_news();
  if (CardNews::on_saved) CardNews::on_saved();
}

bool is_tracked(std::string_view item) { return ProgressionData::has_item(item) && !ProgressionData::is_free(item); }

// One larger number is enough, since a new mastery level starts its objectives from 0.
bool is_greater(std::string_view signature, std::string_view than) {
  const std::vector<std::string> left = split(signature, "."), right = split(than, ".");
  for (size_t i = 0; i < left.size(); ++i)
    if (std::atoi(left[i].c_str()) > (i < right.size() ? std::atoi(right[i].c_str()) : 0)) return true;
  return false;
}

// The signature that makes an owned item news; empty when the item cannot be news.
std::string signature_to_compare(std::string_view item) {
  if (!Economy::limited() || !is_tracked(item) || !of_account().count(CardNews::INIT)) return "";
  std::string signature = CardNews::signature(item);
  return starts_with(signature, "0.") ? "" : signature;
}

}  // namespace

// News

bool CardNews::is_new(std::string_view item) {
  return !signature_to_compare(item).empty() && of_account().count(item) == 0;
}

bool CardNews::has_news(std::string_view item) {
  const std::string signature = signature_to_compare(item);
  if (signature.empty()) return false;
  const auto seen = of_account().find(item);
  return seen != of_account().end() && is_greater(signature, seen->second);
}

int CardNews::count() {
  int news = 0;
  for (const auto& item : get_record(Economy::collection(), "items").items()) news += badge_wanted(item.key());
  return news;
}

// Seeing

void CardNews::mark_seen(std::string_view item) {
  if (!Economy::limited() || !is_tracked(item)) return;
  of_account_now()[std::string(item)] = signature(item);
  save();
}

void CardNews::baseline() {
  Seen& seen = of_account_now();
  if (!Economy::limited() || seen.count(INIT)) return;
  for (const auto& item : get_record(Economy::collection(), "items").items())
    if (is_tracked(item.key())) seen[item.key()] = signature(item.key());
  seen[std::string(INIT)] = "1";
  save();
}

std::string CardNews::signature(std::string_view item) {
  const Json mastery = Economy::mastery(item);
  int done = 0;
  for (const Json& objective : get_list(mastery, "objectives")) done += get_bool(objective, "done");
  return fill("%d.%d.%d.%d", {Economy::copies(item) + Economy::invested(item) > 0 ? 1 : 0,
                              Economy::presets(item).size(), get_int(mastery, "level"), done});
}

// The copy on the player's account

Json CardNews::snapshot() { return of_account().empty() ? Json::object() : Json(of_account()); }

void CardNews::apply(const Json& seen) {
  of_account_now() = read_seen(seen);
  write_news();
}

Json CardNews::merge(const Json& server, const Json& local) {
  Seen merged = read_seen(server);
  for (const auto& [item, signature] : read_seen(local)) {
    std::string& known = merged[item];
    if (known.empty() || is_greater(signature, known)) known = signature;
  }
  return merged.empty() ? Json::object() : Json(merged);
}

}  // namespace qm
