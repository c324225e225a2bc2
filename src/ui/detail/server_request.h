// Sends a player's requests to the server, one at a time. Until the answer arrives, the button is disabled and further
// requests are ignored; a refusal is reported in the player's language.
//
//   const EconomyOutcome outcome = co_await _request.ask(Economy::craft(item), button);
//   if (outcome.ok) ...
#pragma once

#include <functional>
#include <string>

#include "core/player/economy.h"
#include "scene/widgets.h"

namespace qm {

class ServerRequest {
 public:
  // `tell` gets the refusal, and an empty text before each request. `show` redraws the screen when a request begins or
  // ends.
  using Tell = std::function<void(const std::string& refusal)>;
  explicit ServerRequest(Tell tell, std::function<void()> show = nullptr);
  bool busy() const { return _busy; }
  Task<EconomyOutcome> ask(Task<EconomyOutcome> wish, Button* pressed = nullptr);  // sends nothing while busy

 private:
  const Tell _tell;
  const std::function<void()> _show;
  bool _busy = false;
};

}  // namespace qm
