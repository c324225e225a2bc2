/*
 * Checks the game's data files and prints cards as plain text. Checking gathers the findings of
 * each file's own rule class into one list, so a problem in one file does not hide those of
 * another, and the exit code tells whether the list stayed empty. Showing looks a name up among
 * the cards and then among the modules, prints the card's main lines and walks down its abilities,
 * each nested one two spaces further in. One helper words the prices of cards, abilities and
 * evolutions alike.
 */
#include "tools/catalogue_commands.h"

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/text.h"
#include "core/battle/board_layout.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/card_sets.h"
#include "core/catalogue/characters.h"
#include "core/catalogue/objectives.h"
#include "core/player/tutorial_script.h"

namespace qm {

namespace {

using Problems = std::vector<std::string>;

// Checking

void add(Problems& problems, const Problems& more) { problems.insert(problems.end(), more.begin(), more.end()); }

// With all_needed false, a JSON file that is absent is passed over; with true, each one is loaded
// whether it exists or not. A missing folder ends the check at once with that single problem.
Problems data_problems(const std::string& folder, bool all_needed) {
  if (!folder_exists(folder)) return {"there is no folder " + folder};
  Problems problems;
  // The file's content, or null when there is nothing to check.
  const auto read = [&](const char* name) {
    const std::string path = folder + "/" + name;
    if (!all_needed && !file_exists(path)) return Json();
    JsonError error;
    Json content = load_json(path, &error);
    if (!error.empty())
      problems.push_back(fill("%s is not valid JSON (line %d: %s)", {path, error.line, error.message}));
    return content;
  };
  const std::string cards_path = folder + "/cards.json";
  if (all_needed || file_exists(cards_path)) add(problems, CardDB::file_problems(cards_path));
  if (const Json modules = read("modules.json"); !modules.is_null()) add(problems, CardDB::equipment_problems(modules));
  // Kept outside the condition below because the character check needs the reward cards too, not
  // just the check of the objectives themselves.
  const Json objectives = read("objectives.json");
  if (!objectives.is_null()) add(problems, Objectives::catalog_problems(objectives));
  if (const Json characters = read("characters.json"); !characters.is_null()) {
    // Characters are checked against what they can be given: the cards of cards.json plus the
    // reward cards. If cards.json holds no list, an empty one takes its place, since push_back
    // needs an array.
    Json givable = load_json(cards_path);
    if (!givable.is_array()) givable = Json::array();
    for (const Json& prize : get_list(objectives, "reward_cards")) givable.push_back(prize);
    add(problems, Characters::catalog_problems(characters, givable));
  }
  if (const Json tutorial = read("tutorial.json"); !tutorial.is_null())
    for (const std::string& problem : TutorialScript::problems(tutorial)) problems.push_back("tutorial: " + problem);
  add(problems, BoardLayout::load_data(folder + "/boards"));
  return problems;
}

// Showing a card

template <class List>
std::string words(const List& list) {
  std::string text;
  for (const auto& word : list) text.append(text.empty() ? "" : ", ").append(text_of(word));
  return text;
}

// Parts with zero points are left out, and a price without points gives an empty text. Two red,
// one red or green and one of any colour read "2 red + 1 red or green + 1 any".
std::string price_text(const Price& price) {
  std::vector<std::string> pieces;
  for (EssenceKind color : ESSENCE_COLORS)
    if (const int points = price.fixed[static_cast<size_t>(color)])
      pieces.push_back(fill("%d %s", {points, text_of(color)}));
  for (const HybridPrice& hybrid : price.hybrids)
    pieces.push_back(fill("%d %s or %s", {hybrid.points, text_of(hybrid.first), text_of(hybrid.second)}));
  if (price.any) pieces.push_back(fill("%d any", {price.any}));
  return join(pieces, " + ");
}

// One line for the ability and one, further in, for each thing inside it.
void print_ability(const Ability& ability, const std::string& indent, bool is_part) {
  std::string line = indent;
  if (ability.trigger != Trigger::none) line.append(text_of(ability.trigger)).append(": ");
  line.append(text_of(ability.effect));
  if (ability.amount) line += fill(" %d", {ability.amount});
  if (ability.counter != Counter::none) line += fill(" %s", {text_of(ability.counter)});
  if (ability.essence != EssenceKind::none) line += fill(" %s", {text_of(ability.essence)});
  if (ability.keyword != Keyword::none) line += fill(" %s", {text_of(ability.keyword)});
  if (!ability.card.empty()) line += " '" + ability.card + "'";
  // The caller decides whether the target shows: nested parts pass true, a granted ability and a
  // card's own abilities pass false.
  if (is_part && ability.target != Aim::none) line += fill(" -> %s", {text_of(ability.target)});
  for (const ConditionValue& condition : ability.condition)
    line += fill(" [%s %d]", {text_of(condition.condition), condition.value});
  if (ability.price.present) line += " for " + price_text(ability.price);
  if (ability.limit.mode != Limit::Mode::unlimited)
    line += fill(ability.limit.per_turn ? " (%d a turn)" : " (%d a match)", {ability.limit.count});
  print_line(line);
  // The recursion ends at an ability with no parts and nothing granted, so an ability must not
  // contain itself, directly or through others.
  for (AbilityRef part : ability.effects) print_ability(*part, indent + "  ", true);
  if (ability.granted) print_ability(*ability.granted, indent + "  ", false);
  if (ability.token)
    print_line(
        fill("%s  token '%s' %d/%d", {indent, ability.token->name, ability.token->attack, ability.token->health}));
}

void print_card(CardRef card) {
  print_line(card->name);
  std::string kind = fill("  %s, %s", {text_of(card->type), text_of(card->faction)});
  if (card->is_unit()) kind += fill(", %s, %d/%d", {text_of(card->family), card->attack, card->health});
  if (card->is_spell()) kind += fill(", target %s", {text_of(card->target)});
  print_line(kind + fill(", cost %d", {card->cost}));
  print_line(fill("  set %s%s, %d in a deck",
                  {card->set, CardSets::card_released(card) ? "" : " (not released)", CardDB::copy_limit(card)}));
  if (!card->keywords.empty()) print_line("  keywords: " + words(card->keywords));
  if (card->essence_cost.present) print_line("  essence cost: " + price_text(card->essence_cost));
  // The mask is taken over a list of cards, here this one alone. A card that uses no colour gets
  // no colour line.
  const ColorSet used = CardDB::essence_mask({card});
  if (!used.empty())
    print_line("  colours: " + words(used.list()) + "; shown when played: " + words(card->shown_colors.list()));
  for (const auto& [counter, value] : card->counters)
    print_line(fill("  counter %s (%s): full at %d", {text_of(counter), counter_name(counter), value}));
  for (AbilityRef ability : card->abilities) print_ability(*ability, "  ", false);
  for (const Route& route : card->evolutions) {
    print_line(fill("  evolution '%s' for %s", {route.name, price_text(route.cost)}));
    // Effects of an evolution are printed as parts, with their target, except regeneration, whose
    // line leaves the target out.
    for (AbilityRef effect : route.effects) print_ability(*effect, "    ", effect->effect != Effect::regeneration);
  }
}

}  // namespace

// The exit code is 1 as soon as one problem was printed, so a script can stop on it.
int check_data_command(const std::vector<std::string>& args) {
  const Problems problems = args.empty() ? data_problems(data_path("data"), true) : data_problems(args.front(), false);
  for (const std::string& problem : problems) print_line(problem);
  return problems.empty() ? 0 : 1;
}

// Answers 2 when no name was given, 1 when nothing has that name and 0 when something was printed.
int card_command(const std::vector<std::string>& args) {
  if (args.empty()) {
    print_line("card NAME | --all");
    return 2;
  }
  if (args.front() == "--all") {
    for (CardRef card : CardDB::load_cards())
      print_line(
          fill("%-28s %-16s %-12s cost %-2d %2d/%-2d  %s", {card->name, text_of(card->type), text_of(card->faction),
                                                            card->cost, card->attack, card->health, card->set}));
    return 0;
  }
  // Joining the words again lets a name with spaces be typed without quotes.
  const std::string name = join(args, " ");
  const CardRef card = CardDB::card_named(name);
  // A failed lookup yields an empty card, not a null pointer, so it can be asked directly. Cards
  // come first: a module with the same name as a card would not be reached here.
  const CardRef found = card->empty() ? CardDB::equipment_named(name) : card;
  if (found->empty()) {
    print_line("No card is called '" + name + "'.");
    return 1;
  }
  print_card(found);
  return 0;
}

}  // namespace qm
