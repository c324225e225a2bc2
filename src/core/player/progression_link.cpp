/*
 * Exchanges records with the progression service over HTTP and checks decks against what it
 * fetched. Each loadout request runs in a TaskScope of its own under its ticket, so cancel() can
 * drop one without touching the rest. Results share one queue, which a single _send_results() task
 * empties with one request at a time; report() starts that task when it is idle. What still waits
 * at destruction goes into the file set by keep_results_in(), and a later link that is given the
 * same file reports it again.
 */
#include "core/player/progression_link.h"

#include <algorithm>
#include <utility>

#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "core/catalogue/vocab.h"
#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "core/player/reward_texts.h"

namespace qm {

bool ProgressionLink::is_valid_secret(std::string_view secret) { return length(secret) >= MIN_SECRET; }

// The paths given to _request() begin with a slash, so the address must not end with one.
ProgressionLink::ProgressionLink(std::string_view address, std::string secret)
    : base_url(trim(address)), _secret(std::move(secret)) {
  while (ends_with(base_url, "/")) base_url.pop_back();
}

HttpRequest ProgressionLink::_request(std::string_view path) const {
  HttpRequest request;
  request.url = base_url + std::string(path);
  request.headers = {{"Authorization", "Bearer " + _secret}, {"Accept", "application/json"}};
  return request;
}

// What an account owns

void ProgressionLink::fetch_loadout(int64_t ticket, const std::string& account) {
  // A ticket that is still pending gets a new scope, and the old one is destroyed just as cancel()
  // would do.
  auto& scope = _pending[ticket] = std::make_unique<TaskScope>();
  scope->start(_fetch(ticket, account));
}

// The account is taken by value, because the task goes on after the caller's string may be gone.
Task<> ProgressionLink::_fetch(int64_t ticket, std::string account) {
  co_await next_frame();  // so that no answer comes before fetch_loadout returns
  HttpRequest request = _request("/internal/loadout/" + percent_encode(account));
  request.timeout = LOADOUT_TIMEOUT_SECONDS;
  const HttpReply reply = co_await http(request);
  // A failed request and a body that is not a JSON object end alike: ok is false and the receiver
  // still gets an object, an empty one.
  Json loadout = reply.ok() ? parse_json(reply.body) : Json();
  const bool ok = loadout.is_object();
  if (!ok) loadout = Json::object();
  _pending.erase(ticket);  // the scope of this task, which still runs to its end
  // Called after the erase, so a receiver that fetches again under the same ticket does not have
  // its new request erased.
  if (loadout_ready) loadout_ready(ticket, loadout, ok);
}

// Results

void ProgressionLink::report(const Json& result) {
  // The result is turned into text at once; the same text is measured, sent and, if need be,
  // written to the file. The accounts are kept beside it for _follows_another().
  Result waiting{get_text(result, "matchId", "?"), write_json(result), {}};
  for (const Json& seat : get_list(result, "seats"))
    if (std::string account = get_text(seat, "account"); !account.empty()) waiting.accounts.push_back(account);
  // A full queue turns away the new result and keeps the older ones. The limit is 64 << 20 =
  // 67,108,864 bytes and counts only the texts.
  if (_waiting_bytes + waiting.text.size() > MOST_WAITING) {
    ++reports_failed;
    return QM_ERROR(fill("match_server: no room for the result of match %s", {waiting.match}));
  }
  // Must come before the move, after which the size of waiting.text can no longer be relied on.
  _waiting_bytes += waiting.text.size();
  _waiting.push_back(std::move(waiting));
  // A task that is already running needs no start: its loop looks at the queue again after each
  // wait and finds the addition.
  if (_sending.idle()) _sending.start(_send_results());
}

// The oldest result comes first. When it fails, the next one is tried at once: one alone may never be taken, as with a
// damaged account. Further failures mean that the service is in trouble; until that is over, each player's results keep
// their order.
Task<> ProgressionLink::_send_results() {
  int failures = 0;  // in a row
  // `at` is the result to try next; those before it have failed or were passed over. The index
  // stays right across the waits, since report() only appends and this task alone removes.
  for (size_t at = 0; !_waiting.empty();) {
    // Every waiting result has had its turn, so a pause comes before the next round, which begins
    // with the oldest.
    if (at >= _waiting.size()) {
      co_await real_seconds(RETRY_SECONDS);
      at = 0, failures = 0;
    }
    // Trying it now could record a player's later match before an earlier one that still waits.
    if (failures > 1 && _follows_another(at)) {
      ++at;
      continue;
    }
    HttpRequest request = _request("/internal/match-result");
    request.method = "POST";
    request.headers.emplace_back("Content-Type", "application/json");
    request.body = _waiting[at].text;
    request.timeout = REPORT_TIMEOUT_SECONDS;
    const HttpReply reply = co_await http(request);
    // No complete reply, a server error or 429 (too many requests) may pass, so the result stays
    // in the queue. Any other status is final, even a refusal.
    if (reply.result != HttpReply::Result::done || reply.status >= 500 || reply.status == 429) {
      ++at, ++failures;
      // The first failure brings no wait. With 3 and 9 seconds as the limits, the second waits 3,
      // the third 6, and the fourth and later ones 9.
      if (failures > 1) co_await real_seconds(std::min(RETRY_SECONDS * (failures - 1), MOST_RETRY_SECONDS));
      continue;
    }
    const bool recorded = reply.status >= 200 && reply.status < 300;
    ++(recorded ? reports_sent : reports_failed);
    if (!recorded)
      QM_ERROR(fill("match_server: the result of match %s was refused (%d)", {_waiting[at].match, reply.status}));
    _waiting_bytes -= _waiting[at].text.size();
    _waiting.erase(_waiting.begin() + static_cast<std::ptrdiff_t>(at));
    // The erase has already moved the next result to `at`. After two or more failures an answer
    // means that the service is back, so sending returns to the oldest; after a single one it goes
    // on, and the result that failed waits for the next round.
    if (std::exchange(failures, 0) > 1) at = 0;
  }
  // Only now has every result of the file been recorded or refused; until this point the file
  // remains for another start.
  if (std::exchange(_has_file, false)) delete_file(_file);
}

// Looks only at results ahead of this one in the queue. One without accounts follows nobody.
bool ProgressionLink::_follows_another(size_t result) const {
  const std::vector<std::string>& own = _waiting[result].accounts;
  return std::any_of(_waiting.begin(), _waiting.begin() + static_cast<std::ptrdiff_t>(result),
                     [&](const Result& other) {
                       return std::any_of(own.begin(), own.end(),
                                          [&](const auto& account) { return contains(other.accounts, account); });
                     });
}

void ProgressionLink::keep_results_in(const std::string& file) {
  _file = file;
  const Json results = parse_json(read_file(file));
  _has_file = results.is_array();
  if (_has_file)
    for (const Json& result : results) report(result);
  else if (file_exists(file))
    QM_ERROR(fill("match_server: the results in %s cannot be read", {file}));
}

// The texts are JSON already, so commas and brackets are enough to make the array that
// keep_results_in() reads.
ProgressionLink::~ProgressionLink() {
  if (_file.empty() || _waiting.empty()) return;
  std::string list;
  for (const Result& result : _waiting) list += (list.empty() ? "[" : ",\n") + result.text;
  if (!write_private_file(_file, list + "]"))
    QM_ERROR(fill("match_server: %s has no room for the results of %d matches", {_file, _waiting.size()}));
}

// Checks

std::string ProgressionLink::ownership_problem(const Json& loadout, const std::vector<std::string>& deck,
                                               const Equipment& equipment, const Loadout& character) {
  // In the order in which a player reads a deck, so that the first shortfall is the first one seen.
  std::vector<std::string> order;
  for (const std::string& name : deck) order.push_back(ProgressionData::card_item(name));
  for (const auto& worn : equipment) order.push_back(ProgressionData::module_item(worn.second));
  if (!character.character.empty()) order.push_back(ProgressionData::character_item(character.character));
  for (const std::string& reprisal : character.reprisals) order.push_back(ProgressionData::reprisal_item(reprisal));

  // Built from the same deck, equipment and character as `order`, so at() below finds a count for
  // every item.
  const auto needed = ProgressionData::deck_items(deck, equipment, character);
  const Json& owned = get_record(loadout, "items");
  for (const std::string& item : order) {
    // The full number of copies must be owned: with 3 in the deck and 2 in the collection, the
    // item is reported.
    if (ProgressionData::is_free(item) || get_int(owned, item) >= needed.at(item)) continue;
    // A translation that lacks the %s would hide which item is short, so the English sentence
    // takes its place.
    const std::string& text = tr("server.deck_not_owned");
    return fill(text.find("%s") == std::string::npos
                    ? "Your collection does not have enough copies of %s for this deck."
                    : text,
                {item_name(item)});
  }
  return {};
}

SharedLooks ProgressionLink::worn_looks(const Json& loadout, const std::vector<std::string>& deck) {
  Json looks = Json::object();
  for (const auto& [item, preset] : get_record(loadout, "presets").items()) {
    const std::string name(ProgressionData::local_id(item));
    // Rebuilding the id lets only cards through: "module:X" has the local id X, but "card:X"
    // differs from it. Looks for cards outside the deck are left out too.
    if (item == ProgressionData::card_item(name) && contains(deck, name))
      looks[name] = {{"variant", preset.is_string() ? preset.get<std::string>() : preset.dump()}};
  }
  return CardLook::sanitize_shared(looks);
}

std::map<std::string, int> ProgressionLink::mastery_levels(const Json& loadout) {
  std::map<std::string, int> levels;
  const Json& mastery = get_record(loadout, "mastery");
  for (const auto& [item, reached] : mastery.items()) {
    const std::string name(ProgressionData::local_id(item));
    const int64_t level = get_int(mastery, item);
    // Levels out of range are dropped, not clamped, so a card without a usable level is absent
    // from the map. The check also comes before the cast, which therefore fits an int.
    if (item == ProgressionData::card_item(name) && level >= 1 && level <= CardLook::MAX_MASTERY)
      levels[name] = static_cast<int>(level);
  }
  return levels;
}

}  // namespace qm
