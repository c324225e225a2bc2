#include "app/in_page.h"

#include "base/page.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/player/match_config.h"
#include "ui/cards/art_store.h"

namespace qm {

void settle_in_page() {
  if (!has_page()) return;
  const std::string folder = run_in_page("new URL('.', location.href).href");
  ArtStore::page_folder = folder;
  ArtStore::cache_dir = "/art_cache";  // not among the player's files, which the page keeps
  if (!starts_with(folder, "http")) return;
  // Without services of its own, a build finds them at the page's address; "https" there means "wss" for matches. The
  // address keeps its last slash: without it, proxies redirect to the folder, and web sockets don't follow.
  if (!has_build_setting(MatchConfig::AUTH_URL_SETTING)) set_build_setting(MatchConfig::AUTH_URL_SETTING, folder);
  if (!has_build_setting(MatchConfig::SERVER_URL_SETTING))
    set_build_setting(MatchConfig::SERVER_URL_SETTING, "ws" + folder.substr(4));
}

}  // namespace qm
