// Fetches card pictures that this build lacks from an art server and keeps them in the player's folder. Every file is
// checked against the digest that the server's list gives for it. One store serves the whole program.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/http.h"
#include "scene/node.h"
#include "scene/picture.h"

namespace qm {

class ArtStore : public Node {
 public:
  static constexpr std::string_view BASE_URL_SETTING = "quillmark/art/base_url", NO_URL = "-", WEB_PATH = "/art";
  static constexpr size_t MAX_MANIFEST_BYTES = 512 * 1024;
  static constexpr const char* ENV_VAR = "QUILLMARK_ART_URL";

  // The store of the program. Tests and tools set `cache_dir` and `base_url_override` before it is made.
  static ArtStore* shared();  // null without a stage
  static void reset(const std::string& cache_folder = "art_cache", const std::string& base_url = "");
  static inline std::string cache_dir = "art_cache";  // in the player's folder, unless it is an absolute path
  static inline std::string base_url_override;        // "-": no art server
  static inline std::string page_folder;              // of the web page that the game runs in; its host sets it
  static std::string resolve_base_url();

  struct Entry {
    std::string file, sha256;
    int64_t bytes = 0;
  };
  using Manifest = std::vector<std::pair<std::string, Entry>>;  // by picture key, in the order of the list
  static Manifest parse_manifest(std::string_view text);        // empty when it is not usable
  static bool accepts_gzip(bool web) { return !web; }

  ArtStore();

  // What there is
  bool enabled() const { return !base_url.empty(); }
  std::string cached_path(const std::string& key) const;  // empty until the picture is there
  bool lacks(const std::string& key) const;               // the server has no such picture
  bool is_pending(const std::string& key) const;
  // The texture stays loaded while somebody holds it.
  static TextureRef texture(const std::string& path) { return Texture::load(path); }

  // Requests. Urgent pictures go first; the others wait until few downloads are running.
  void request(const std::string& key, bool urgent = true);
  void prefetch(const std::vector<std::string>& keys);
  void warm(const std::vector<std::string>& keys);
  void notify_when_ready(const std::string& key, Node& owner, std::function<void(const std::string& key)> call);
  Signal<const std::string&, const std::string&> art_ready;  // key and path
  Signal<const std::string&> art_failed;
  Signal<bool> manifest_changed;  // whether the server has answered with a usable list

  enum class ManifestState { none, loading, ready, unavailable };
  ManifestState manifest_state = ManifestState::none;
  std::string base_url;

  // Limits
  int max_concurrent = 6, max_attempts = 3;
  double retry_delay = 1.5, timeout = 20;
  int downloads = 0, failures = 0, max_active = 0;  // statistics

  void entered() override;

 private:
  static constexpr int BACKGROUND_CONCURRENT = 2;
  static constexpr double MANIFEST_COOLDOWN = 8;  // times the retry delay

  void _use(Manifest manifest);
  const Entry* _entry(const std::string& key) const;
  std::string _path(std::string_view file) const;
  double _wait_after(int attempts) const;
  Task<HttpReply> _get(std::string name, size_t most_bytes, bool fresh);
  Task<> _fetch_manifest();
  Task<> _fetch(std::string file);
  Task<> _retry(std::string file, double wait);
  void _begin_manifest();
  void _end_manifest(bool usable);
  void _prune() const;
  void _queue(const std::string& key, bool urgent);
  void _start_transfers();
  bool _store(const std::string& file, const HttpReply& reply);
  void _finish(const std::string& key, bool ready);

  Manifest _manifest;
  std::unordered_map<std::string_view, const Entry*> _by_key;  // into the manifest
  std::vector<std::string> _urgent, _background;               // files
  std::set<std::string> _active, _abandoned;
  std::map<std::string, int> _attempts;
  std::map<std::string, bool> _wanted;  // key -> urgent
  struct Waiter {
    Ref<Node> owner;
    std::function<void(const std::string&)> call;
  };
  std::map<std::string, std::vector<Waiter>> _waiters;
  int _manifest_attempts = 0;
  double _manifest_failed_at = 0;
};

}  // namespace qm
