/*
 * Holds a player's request open across its wait: the flag and button are locked before the await
 * and released after it.
 */
#include "ui/detail/server_request.h"

#include "ui/detail/item_texts.h"

namespace qm {

ServerRequest::ServerRequest(Tell tell, std::function<void()> show) : _tell(std::move(tell)), _show(std::move(show)) {}

Task<EconomyOutcome> ServerRequest::ask(Task<EconomyOutcome> wish, Button* pressed) {
  if (_busy) co_return EconomyOutcome();
  _busy = true;
  // Held as a Ref because the button may be gone when the answer arrives.
  const Ref<Button> button(pressed);
  if (button) button->set_disabled(true);
  _tell("");
  if (_show) _show();
  const EconomyOutcome outcome = co_await wish;
  _busy = false;
  if (button && !outcome.ok) button->set_disabled(false);  // after a success the screen is rebuilt
  if (_show) _show();
  if (!outcome.ok) _tell(ItemTexts::message_for(outcome.code, outcome.message));
  co_return outcome;
}

}  // namespace qm
