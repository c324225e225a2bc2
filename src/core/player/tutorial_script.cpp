#include "core/player/tutorial_script.h"

#include <algorithm>

#include "base/text.h"

namespace qm {

namespace {

template <class List>
bool has(const List& list, std::string_view word) {
  return std::find(list.begin(), list.end(), word) != list.end();
}

// A member as a text: a number by its digits, nothing when it is missing.
std::string read(const Json& step, const char* key) {
  const auto found = step.find(key);
  if (found == step.end() || found->is_null()) return "";
  return found->is_string() ? found->get<std::string>() : found->dump();
}

void check_step(const Json& step, bool on_tour, std::vector<std::string>& found) {
  const std::string id = read(step, "id"), target = read(step, "target");
  if (!step.contains("wait_for") || !TutorialScript::is_known_wait(step["wait_for"]))
    found.push_back(fill("%s: unknown wait_for %s", {id, read(step, "wait_for")}));
  if (!starts_with(read(step, "text"), "tutorial.")) found.push_back(fill("%s: text is not a tutorial key", {id}));
  if (!target.empty() && !has(TutorialScript::BATTLE_TARGETS, target) && !has(TutorialScript::SCREEN_TARGETS, target))
    found.push_back(fill("%s: unknown target %s", {id, target}));
  if (!step.contains("block_input") || !step["block_input"].is_boolean())
    found.push_back(fill("%s: block_input is not true or false", {id}));
  if (on_tour && TutorialScript::scene_of(step).empty())
    found.push_back(fill("%s: unknown screen %s", {id, read(step, "screen")}));
}

}  // namespace

Json TutorialScript::load_data(const std::string& path) {
  Json script = load_json(path);
  return script.is_object() ? script : Json::object();
}

Json TutorialScript::battle_steps() { return get_list(load_data(), "battle"); }
Json TutorialScript::after_steps() { return get_list(load_data(), "after"); }

std::string TutorialScript::scene_of(const Json& step) {
  const std::string screen = read(step, "screen");
  for (const Place& place : SCREENS)
    if (place.name == screen) return std::string(place.scene);
  return "";
}

bool TutorialScript::is_known_wait(const Json& wait) {
  if (!wait.is_string()) return false;
  const std::string name = wait;
  return has(SIGNALS, name) || has(EVENT_KINDS, name);
}

std::vector<std::string> TutorialScript::problems(const Json& script) {
  std::vector<std::string> found;
  for (const char* list : {"battle", "after"}) {
    if (!script.is_object() || !script.contains(list) || !script[list].is_array()) {
      found.push_back(fill("%s: not a list", {list}));
      continue;
    }
    for (const Json& step : script[list]) {
      if (!step.is_object() || read(step, "id").empty())
        found.push_back(fill("%s: a step without an id", {list}));
      else
        check_step(step, list == std::string_view("after"), found);
    }
  }
  return found;
}

}  // namespace qm
