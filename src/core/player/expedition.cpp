#include "core/player/expedition.h"

#include <algorithm>
#include <unordered_map>

#include "base/files.h"
#include "base/json.h"
#include "base/random.h"
#include "core/catalogue/card_renames.h"
#include "core/catalogue/card_sets.h"
#include "core/player/deck_records.h"
#include "core/player/deck_store.h"
#include "core/player/saved_record.h"

namespace qm {

namespace {

std::vector<std::string> shuffled(std::vector<std::string> list, int64_t seed) {
  Rng rng(static_cast<uint64_t>(seed));
  rng.shuffle(list);
  return list;
}

std::vector<std::string> first(std::vector<std::string> list, size_t count) {
  list.resize(std::min(list.size(), count));
  return list;
}

std::vector<std::string> card_names(const Json& list) {
  std::vector<std::string> names;
  for (const Json& name : list)
    if (name.is_string()) names.push_back(CardRenames::current(name.get_ref<const std::string&>()));
  return names;
}

// The next seed. Unsigned, since a saved run may hold any number.
int64_t after(int64_t seed) { return static_cast<int64_t>(static_cast<uint64_t>(seed) + 1); }

// Replaces each rival's deck that an update removed by one that the run does not use yet, if there is any.
void replace_lost_rivals(ExpeditionRun& run) {
  const std::vector<std::string> decks = shuffled(Expedition::deck_ids(), after(run.seed));
  const auto is_free = [&run](const std::string& id) { return id != run.starter && !contains(run.rivals, id); };
  for (std::string& rival : run.rivals) {
    if (!Expedition::deck_of(rival).empty() || decks.empty()) continue;
    const auto free = std::find_if(decks.begin(), decks.end(), is_free);
    rival = free == decks.end() ? decks.front() : *free;
  }
}

}  // namespace

// Starting

std::vector<std::string> Expedition::deck_ids() {
  std::vector<std::string> ids;
  for (const DeckRecord& deck : computer_decks())
    if (DeckStore::problem(deck.names).empty()) ids.push_back(deck.id);
  std::sort(ids.begin(), ids.end());
  return ids;
}

std::vector<std::string> Expedition::starters(int64_t seed) {
  return first(shuffled(deck_ids(), seed), STARTER_CHOICES);
}
std::vector<std::string> Expedition::deck_of(std::string_view id) { return computer_deck(id).names; }

ExpeditionRun Expedition::new_run(int64_t seed, const std::string& starter) {
  ExpeditionRun run;
  run.seed = seed;
  run.starter = starter;
  run.deck = deck_of(starter);
  std::vector<std::string> rivals = shuffled(deck_ids(), after(seed));
  rivals.erase(std::remove(rivals.begin(), rivals.end(), starter), rivals.end());
  run.rivals = first(std::move(rivals), FIGHTS);
  return run;
}

// The current fight

std::string_view Expedition::level(const ExpeditionRun& run) { return LEVELS[std::clamp(run.fight, 0, FIGHTS - 1)]; }

std::string Expedition::rival(const ExpeditionRun& run) {
  if (run.rivals.empty()) return "";
  return run.rivals[std::clamp(run.fight, 0, static_cast<int>(run.rivals.size()) - 1)];
}

int Expedition::losses_left(const ExpeditionRun& run) { return std::max(0, MAX_LOSSES - run.losses); }

int64_t Expedition::match_seed(const ExpeditionRun& run) {
  // Unsigned: a seed from an edited file may be so large that this overflows.
  return static_cast<int64_t>(uint64_t(run.seed) * 31 + uint64_t(run.fight) * 7 + uint64_t(run.losses) * 101 + 13);
}

PreparedMatch Expedition::prepare(const ExpeditionRun& run) {
  const DeckRecord& rival_deck = computer_deck(rival(run));
  const Cards& cards = CardDB::load_cards();
  PreparedMatch match;
  match.deck = CardDB::deck_from_names(cards, run.deck);
  match.rival_deck = CardDB::deck_from_names(cards, rival_deck.names);
  match.loadout = Characters::default_loadout();
  match.rival_loadout = rival_deck.match_loadout();
  match.rival_level = level(run);
  match.rival_personality = rival_deck.personality;
  match.seed = match_seed(run);
  return match;
}

// Its result, and the reward

void Expedition::record(ExpeditionRun& run, bool won, const Cards& cards) {
  if (run.phase != RunPhase::fight) return;
  if (won) {
    ++run.wins;
    ++run.fight;
  } else {
    ++run.losses;
  }
  if (run.fight >= FIGHTS || run.losses >= MAX_LOSSES) {
    run.phase = RunPhase::over;
    run.result = won ? RunResult::won : RunResult::lost;
  } else if (won) {
    run.phase = RunPhase::reward;
    run.options = reward_options(run, cards);
  }
}

std::vector<std::string> Expedition::reward_options(const ExpeditionRun& run, const Cards& cards) {
  std::unordered_map<std::string_view, int> held;
  for (const std::string& name : run.deck) ++held[name];
  std::vector<std::string> names;
  for (CardRef card : CardSets::pool(cards))
    if ((card->is_unit() || card->is_spell()) && held[card->name] < COPY_LIMIT) names.push_back(card->name);
  std::sort(names.begin(), names.end());
  return first(shuffled(std::move(names), static_cast<int64_t>(uint64_t(run.seed) * 17 + uint64_t(run.fight))),
               REWARD_CHOICES);
}

bool Expedition::pick_reward(ExpeditionRun& run, const std::string& card) {
  if (run.phase != RunPhase::reward || !contains(run.options, card)) return false;
  run.deck.push_back(card);
  run.options.clear();
  run.phase = RunPhase::fight;
  return true;
}

// The run file

std::string Expedition::path() { return user_path("expedition.json"); }

void Expedition::save(const ExpeditionRun& run) {
  save_record(path(), {{"seed", run.seed},
                       {"starter", run.starter},
                       {"deck", run.deck},
                       {"rivals", run.rivals},
                       {"fight", run.fight},
                       {"wins", run.wins},
                       {"losses", run.losses},
                       {"phase", text_of(run.phase)},
                       {"options", run.options},
                       {"result", text_of(run.result)}});
}

ExpeditionRun Expedition::load_run() {
  const Json record = load_saved_record(path());
  if (!find(record, "rivals") || !find(record, "deck")) return {};
  ExpeditionRun run;
  run.seed = get_int(record, "seed");
  run.starter = get_text(record, "starter");
  run.deck = card_names(get_list(record, "deck"));
  for (const Json& rival : get_list(record, "rivals"))
    if (rival.is_string()) run.rivals.push_back(rival);
  replace_lost_rivals(run);
  const auto count = [&](const char* key, int most) {
    return static_cast<int>(std::clamp<int64_t>(get_int(record, key), 0, most));
  };
  run.fight = count("fight", FIGHTS);
  run.wins = count("wins", FIGHTS);
  run.losses = count("losses", MAX_LOSSES);
  run.phase = word_of(get_text(record, "phase"), RunPhase::fight);
  run.options = card_names(get_list(record, "options"));
  std::erase_if(run.options, [](const std::string& name) { return CardDB::card_named(name)->name.empty(); });
  if (run.phase == RunPhase::reward && run.options.empty()) run.phase = RunPhase::fight;  // nothing to choose from
  run.result = word_of(get_text(record, "result"), RunResult::none);
  return run;
}

void Expedition::clear() { delete_file(path()); }

}  // namespace qm
