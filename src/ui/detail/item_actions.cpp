/*
 * Runs the purchases of a collection and reports those that succeed to telemetry. Each request
 * goes through to_the_end(), which hands it to a scope that belongs to no control and lets the
 * caller wait for a completion only. A caller that goes away therefore takes neither the request
 * nor its follow-up steps with it.
 */
#include "ui/detail/item_actions.h"

#include "base/platform.h"
#include "core/player/card_look.h"
#include "core/player/progression_data.h"
#include "platform/telemetry.h"

namespace qm {

namespace {

using Then = std::function<void(const EconomyOutcome& outcome)>;

// The scope is never deleted, so no destructor meets running tasks at exit. The second static
// registers the reset handler just once, on the first call.
TaskScope& actions() {
  static auto* scope = new TaskScope;  // lives as long as the program
  static const bool registered = (on_reset([] { actions().stop_all(); }), true);
  (void)registered;
  return *scope;
}

// The follow-up comes before finish(), so a waiting caller finds its effects in place. A refused
// request finishes too, or the caller would wait forever.
Task<> run(Task<EconomyOutcome> action, Then succeeded, Completion<EconomyOutcome> done) {
  const EconomyOutcome outcome = co_await action;
  if (outcome.ok) succeeded(outcome);
  done.finish(outcome);
}

Task<EconomyOutcome> to_the_end(Task<EconomyOutcome> action, Then succeeded) {
  const Completion<EconomyOutcome> done;
  actions().start(run(std::move(action), std::move(succeeded), done));
  EconomyOutcome outcome = co_await done;
  co_return outcome;
}

Task<> tell_server(std::string item, std::string look) {
  co_await Economy::choose_preset(std::move(item), std::move(look));
}

}  // namespace

Task<EconomyOutcome> ItemActions::craft(std::string item) {
  return to_the_end(Economy::craft(item), [item](const EconomyOutcome&) {
    Telemetry::track("economy", "card_crafted", {{"item", item}, {"rarity", ProgressionData::rarity_of(item)}});
  });
}

Task<EconomyOutcome> ItemActions::convert_extras() {
  return to_the_end(Economy::convert_extras(), [](const EconomyOutcome& outcome) {
    Telemetry::track("economy", "extras_converted", {{"dust", get_int(outcome.data, "dust")}});
  });
}

Task<EconomyOutcome> ItemActions::buy_look(std::string item, std::string card, std::string look) {
  // The strings are captured by value because the answer can arrive after the caller's own are
  // gone. The look is put on only once the purchase has succeeded.
  return to_the_end(Economy::unlock_preset(item, look), [item, card, look](const EconomyOutcome&) {
    Telemetry::track("economy", "preset_bought", {{"item", item}, {"preset", look}});
    wear(item, card, look);
  });
}

void ItemActions::wear(const std::string& item, const std::string& card, const std::string& look) {
  CardLook::assign(card, look);
  if (Economy::limited() && Economy::signed_member())
    actions().start(tell_server(item, look == CardLook::DEFAULT_VARIANT ? "" : look));
}

}  // namespace qm
