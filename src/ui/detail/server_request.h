// The way in which a screen asks the server for something that the player wishes: one wish at a time. Until the answer
// is there the button rests and further wishes are not heard; a refusal is told in the player's words.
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
  // `tell` gets the refusal, and an empty text before each wish. `show`: another look, as a wish begins and ends.
  using Tell = std::function<void(const std::string& refusal)>;
  explicit ServerRequest(Tell tell, std::function<void()> show = nullptr);
  bool busy() const { return _busy; }
  Task<EconomyOutcome> ask(Task<EconomyOutcome> wish, Button* pressed = nullptr);  // not asked at all while busy

 private:
  const Tell _tell;
  const std::function<void()> _show;
  bool _busy = false;
};

}  // namespace qm
