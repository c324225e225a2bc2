// Opens a provider's sign-in page when the game itself is a web page: in a new tab, or in place of the game where no
// tab may open. The game then ends there, and finishes the sign-in when it starts again.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/json.h"

namespace qm {

class WebAuthLauncher {
 public:
  static constexpr std::string_view PENDING_KEY = "qm_pending_oauth";  // in the page's storage

  static std::unique_ptr<WebAuthLauncher> create();  // null outside a browser

  bool is_standalone() const;                   // installed like a program: tabs open elsewhere, without a way back
  bool open_now(const std::string& url) const;  // in a new tab; only within a press. False: the browser refused
  void navigate(const std::string& url, const std::string& state, const std::string& provider,
                const std::string& purpose) const;  // in place of the game; the next start gets the rest
  void open_url(const std::string& url, const std::string& state, const std::string& provider,
                const std::string& purpose) const;  // in a new tab if possible, else in place of the game
  void finish() const { clear_pending(); }

  // A sign-in that the game left for: {state, provider, purpose, at}, or an empty object
  void save_pending(const std::string& state, const std::string& provider, const std::string& purpose) const;
  Json pending(double greatest_age = 300) const;
  void clear_pending() const;
};

}  // namespace qm
