/*
 * Keeps a folder of downloaded pictures in step with a list from a server. A request notes its key
 * in _wanted; once the list is settled, _queue turns the key into a file in the urgent or the
 * background queue, and _start_transfers starts a _fetch for as many files as the limits allow.
 * Each fetch checks and writes its file, then ends in _finish, which tells the listeners, or in a
 * retry after a growing wait. A file that keeps failing is abandoned for the life of the store.
 * Transfers need a base URL and a node that is in the tree.
 */
#include "ui/cards/art_store.h"

#include <algorithm>

#include "base/clock.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/player/match_config.h"
#include "scene/stage.h"

namespace qm {

namespace {

constexpr std::string_view MANIFEST = "manifest.json", PART = ".part", PICTURE = ".webp";
constexpr size_t MAX_FILE_BYTES = 8 * 1024 * 1024;

// Nothing but a plain name can become a path in the cache folder.
bool is_file_name(std::string_view name) {
  // The part before the suffix must be 8 to 64 lower-case hex digits: "0123abcd.webp" passes,
  // while "../0123abcd.webp" and "0123ABCD.webp" do not.
  if (!ends_with(name, PICTURE)) return false;
  const std::string_view digits = name.substr(0, name.size() - PICTURE.size());
  return digits.size() >= 8 && digits.size() <= 64 && std::all_of(digits.begin(), digits.end(), [](char c) {
           return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f');
         });
}

std::string without_slash(std::string url) {
  if (ends_with(url, "/")) url.pop_back();
  return url;
}

bool remove(std::vector<std::string>& list, const std::string& value) { return std::erase(list, value) > 0; }
bool holds(const std::vector<std::string>& list, const std::string& value) {
  return std::find(list.begin(), list.end(), value) != list.end();
}

}  // namespace

// ----- The one store

ArtStore* ArtStore::shared() {
  static Ref<ArtStore> store;
  if (store) return store.get();
  if (!Stage::exists()) return nullptr;
  store = Stage::get().root().add<ArtStore>();
  return store.get();
}

// A store reads its base URL once, in its constructor, so the present one is freed and the new
// values count for the next one that shared() makes.
void ArtStore::reset(const std::string& cache_folder, const std::string& base_url) {
  cache_dir = cache_folder;
  base_url_override = base_url;
  if (Stage::exists())
    if (Node* store = Stage::get().root().child("ArtStore")) store->free_later();
}

std::string ArtStore::resolve_base_url() {
  // The first source that gives a text wins: the override, the command line, the environment, the
  // web page's own folder, then the build setting. NO_URL ends the search with an empty URL, which
  // is what turns the store off.
  if (base_url_override == NO_URL) return {};
  std::string url = base_url_override;
  if (url.empty()) url = MatchConfig::option_value(arguments(), "--art-url");
  if (url.empty()) url = trim(environment(ENV_VAR));
  if (url.empty() && has_feature("web") && starts_with(page_folder, "http"))
    url = without_slash(page_folder) + std::string(WEB_PATH);
  if (url.empty()) url = trim(build_setting_text(BASE_URL_SETTING));
  return without_slash(std::move(url));
}

ArtStore::Manifest ArtStore::parse_manifest(std::string_view text) {
  Manifest manifest;
  const Json document = parse_json(text);
  for (const auto& [key, value] : get_record(document, "art").items()) {
    // An entry without a digest or with an unfit file name is left out and the rest of the list
    // still counts. The digest is put in lower case because _store compares it as text.
    const Json* digest = qm::find(value, "sha256");
    const std::string file = get_text(value, "file");
    if (digest && digest->is_string() && is_file_name(file))
      manifest.emplace_back(key, Entry{file, lower(digest->get<std::string>()), get_int(value, "bytes")});
  }
  return manifest;
}

ArtStore::ArtStore() : base_url(resolve_base_url()) {
  name = "ArtStore";
  run_while_paused(true);
  if (enabled()) _use(parse_manifest(read_file(_path(MANIFEST))));  // finds cached pictures before the server answers
}

void ArtStore::entered() {
  if (!enabled()) return;
  // The list read from disk in the constructor leaves the state at none, so the server is still
  // asked for a newer one.
  if (manifest_state == ManifestState::none) _begin_manifest();
  _start_transfers();
}

// ----- What there is

void ArtStore::_use(Manifest manifest) {
  _manifest = std::move(manifest);
  // The index holds views of the keys and pointers to the entries in _manifest. It must be rebuilt
  // whenever that vector changes, or they would dangle.
  _by_key.clear();
  for (const auto& [key, entry] : _manifest) _by_key.emplace(key, &entry);
}

const ArtStore::Entry* ArtStore::_entry(const std::string& key) const {
  const auto found = _by_key.find(key);
  return found == _by_key.end() ? nullptr : found->second;
}

std::string ArtStore::_path(std::string_view file) const {
  const std::string folder = starts_with(cache_dir, "/") ? cache_dir : user_path(cache_dir);
  return folder + "/" + std::string(file);
}

std::string ArtStore::cached_path(const std::string& key) const {
  const Entry* entry = _entry(key);
  const std::string path = entry ? _path(entry->file) : std::string();
  return entry && file_exists(path) ? path : std::string();
}

// While no list is known this is false, so a caller may still hope for the picture.
bool ArtStore::lacks(const std::string& key) const { return !_manifest.empty() && !_entry(key); }

bool ArtStore::is_pending(const std::string& key) const {
  if (!enabled() || !cached_path(key).empty()) return false;
  // Until the list is settled no file is known for the key, so _wanted alone can answer.
  // Afterwards _attempts covers the wait between two tries, when the file is in no queue and not
  // active.
  if (manifest_state == ManifestState::none || manifest_state == ManifestState::loading) return _wanted.contains(key);
  const Entry* entry = _entry(key);
  return entry && !_abandoned.contains(entry->file) &&
         (holds(_urgent, entry->file) || holds(_background, entry->file) || _active.contains(entry->file) ||
          _attempts.contains(entry->file));
}

// ----- Requests

void ArtStore::request(const std::string& key, bool urgent) {
  if (!enabled() || key.empty() || !cached_path(key).empty()) return;
  bool& wanted = _wanted[key];
  // Urgency can rise but not fall: warming a picture that was already requested as urgent leaves
  // it urgent.
  wanted = wanted || urgent;
  // _queue may finish the key and erase its _wanted entry, so the reference must not be used after
  // this line.
  if (manifest_state == ManifestState::ready) _queue(key, wanted);
  // With the default limits the server is left alone for 1.5 * 8 = 12 seconds after a failure. A
  // key requested sooner stays in _wanted until a later request starts the list again.
  if (manifest_state == ManifestState::unavailable &&
      steady_seconds() - _manifest_failed_at >= retry_delay * MANIFEST_COOLDOWN)
    _begin_manifest();
  _start_transfers();
}

void ArtStore::prefetch(const std::vector<std::string>& keys) {
  for (const std::string& key : keys) request(key);
}

void ArtStore::warm(const std::vector<std::string>& keys) {
  for (const std::string& key : keys) request(key, false);
}

void ArtStore::notify_when_ready(const std::string& key, Node& owner, std::function<void(const std::string&)> call) {
  if (!call) return;
  std::vector<Waiter>& waiters = _waiters[key];
  // Each owner has one callback per key: a second call replaces the first. Owners that are gone
  // are dropped here too.
  std::erase_if(waiters, [&](const Waiter& waiter) { return !waiter.owner || waiter.owner.get() == &owner; });
  waiters.push_back({&owner, std::move(call)});
}

void ArtStore::_finish(const std::string& key, bool ready) {
  _wanted.erase(key);
  // The waiters are taken out before anything is called, so a callback can register again for this
  // key without changing the list being walked. On failure they are dropped uncalled, and
  // art_failed is the sole notice.
  auto waiters = std::move(_waiters[key]);
  _waiters.erase(key);
  if (!ready) return art_failed(key);
  art_ready(key, cached_path(key));
  for (const Waiter& waiter : waiters)
    if (waiter.owner) waiter.call(key);
}

// ----- The list of pictures

Task<HttpReply> ArtStore::_get(std::string file, size_t most_bytes, bool fresh) {
  HttpRequest request;
  request.url = base_url + "/" + file;
  request.timeout = timeout;
  request.most_bytes = most_bytes;
  request.gzip = accepts_gzip(has_feature("web"));
  if (fresh) request.headers.emplace_back("Cache-Control", "no-cache");
  return http(std::move(request));
}

// The wait doubles with each try: 1.5, 3, then 6 seconds by default. attempts must be at least 1,
// or the shift would be negative.
double ArtStore::_wait_after(int attempts) const { return retry_delay * (1 << (attempts - 1)); }

void ArtStore::_begin_manifest() {
  manifest_state = ManifestState::loading;
  _manifest_attempts = 0;
  start(_fetch_manifest());
}

Task<> ArtStore::_fetch_manifest() {
  while (true) {
    const HttpReply reply = co_await _get(std::string(MANIFEST), MAX_MANIFEST_BYTES, true);
    Manifest fetched = reply.ok() ? parse_manifest(reply.body) : Manifest();
    if (!fetched.empty()) {
      // The new list must be in use before the next steps: _prune deletes the pictures it does not
      // name, and _end_manifest queues files by it. The reply is saved as it came, for the
      // constructor to parse on the next run.
      _use(std::move(fetched));
      write_file(_path(MANIFEST), reply.body);
      _prune();
      _end_manifest(true);
      co_return;
    }
    if (!_manifest.empty() || ++_manifest_attempts >= max_attempts) break;  // the list from the last run will do
    co_await real_seconds(_wait_after(_manifest_attempts));
  }
  _manifest_failed_at = steady_seconds();
  _end_manifest(false);
}

void ArtStore::_prune() const {
  std::set<std::string> named;
  for (const auto& [key, entry] : _manifest) named.insert(entry.file);
  for (const std::string& file : list_files(_path("")))
    if (ends_with(file, PART) || (ends_with(file, PICTURE) && !named.contains(file))) delete_file(_path(file));
}

void ArtStore::_end_manifest(bool usable) {
  // An older list still makes the state ready when the server failed; the signal's argument tells
  // the two cases apart.
  manifest_state = _manifest.empty() ? ManifestState::unavailable : ManifestState::ready;
  manifest_changed(usable);
  // Walks a copy, because _finish erases from _wanted and its listeners may request more.
  for (const auto& [key, urgent] : std::map<std::string, bool>(_wanted)) {
    if (!cached_path(key).empty())
      _finish(key, true);
    else if (_entry(key))
      _queue(key, urgent);
    else
      _finish(key, false);
  }
  _start_transfers();
}

// ----- Transfers

void ArtStore::_queue(const std::string& key, bool urgent) {
  const Entry* entry = _entry(key);
  // An abandoned file fails at once, without another download.
  if (!entry || _abandoned.contains(entry->file)) return _finish(key, false);
  const std::string& file = entry->file;
  if (_active.contains(file) || holds(_urgent, file)) return;
  if (urgent) {
    // An urgent request moves a file that was waiting in the background, so that it is not fetched
    // twice.
    remove(_background, file);
    _urgent.push_back(file);
  } else if (!holds(_background, file)) {
    _background.push_back(file);
  }
}

void ArtStore::_start_transfers() {
  if (!enabled() || !in_tree()) return;
  if (manifest_state == ManifestState::none && !_wanted.empty()) _begin_manifest();
  if (manifest_state != ManifestState::ready) return;
  const auto start_from = [this](std::vector<std::string>& files, int most) {
    while (!files.empty() && static_cast<int>(_active.size()) < most) {
      const std::string file = files.front();
      files.erase(files.begin());
      _active.insert(file);
      max_active = std::max(max_active, static_cast<int>(_active.size()));
      start(_fetch(file));
    }
  };
  start_from(_urgent, max_concurrent);
  // The background limit counts urgent transfers too: with one of them running, one background
  // file may start, and with two or more none does.
  start_from(_background, std::min(max_concurrent, BACKGROUND_CONCURRENT));
}

Task<> ArtStore::_fetch(std::string file) {
  const int attempts = ++_attempts[file];
  const HttpReply reply = co_await _get(file, MAX_FILE_BYTES, false);
  // The slot is given up before the result is handled, so the call at the end can fill it, even
  // while this file waits for its retry.
  _active.erase(file);
  std::vector<std::string> keys;
  for (const auto& [key, entry] : _manifest)
    if (entry.file == file) keys.push_back(key);
  if (!keys.empty() && _store(file, reply)) {
    ++downloads;
    _attempts.erase(file);
    // Several keys may share one file, and one download finishes them all.
    for (const std::string& key : keys) _finish(key, true);
  } else if (attempts < max_attempts) {
    start(_retry(file, _wait_after(attempts)));
  } else {
    ++failures;
    // Marked before _finish, so that is_pending is already false for whoever hears art_failed.
    _abandoned.insert(file);
    _attempts.erase(file);
    for (const std::string& key : keys) _finish(key, false);
  }
  _start_transfers();
}

bool ArtStore::_store(const std::string& file, const HttpReply& reply) {
  if (!reply.ok() || reply.body.empty()) return false;
  const auto entry =
      std::find_if(_manifest.begin(), _manifest.end(), [&](const auto& known) { return known.second.file == file; });
  // The digest is checked before the write, so a reply that does not match leaves no file. A
  // failed write counts as a failed try.
  return entry != _manifest.end() && sha256(reply.body) == entry->second.sha256 && write_file(_path(file), reply.body);
}

Task<> ArtStore::_retry(std::string file, double wait) {
  if (wait > 0) co_await real_seconds(wait);
  // A retry joins the urgent queue even if the file came from the background. The test skips a
  // file that a request has queued there or started during the wait.
  if (!holds(_urgent, file) && !_active.contains(file)) _urgent.push_back(file);
  _start_transfers();
}

}  // namespace qm
