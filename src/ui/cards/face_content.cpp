// Makes the record of a face's content from a card's definition and, on the board, the live numbers of its unit.
#include "base/text.h"
#include "core/battle/battle_unit.h"
#include "core/catalogue/characters.h"
#include "core/catalogue/rule_tables.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/mastery_emblem.h"

namespace qm {

namespace {

// One essence as a card's price names it, with its hex colour and its word in both languages. An
// empty colour means the essence has none of its own.
struct EssenceWord {
  std::string_view value, color, english, spanish;
};
constexpr EssenceWord ESSENCE_WORDS[] = {{"green", "7cc47c", "Green", "Verde"},
                                         {"red", "ee1630", "Red", "Roja"},
                                         {"yellow", "fad140", "Yellow", "Amarilla"},
                                         {"blue", "4aa8f5", "Blue", "Azul"},
                                         {"any", "", "any Essence", "cualquier Esencia"}};
constexpr std::string_view ANY = "any";

struct Part {
  std::string value;
  int amount;
};
using Parts = std::vector<Part>;

// Matches by prefix, so a regional code such as "es_MX" counts too; other languages get the
// English words.
bool in_spanish() { return starts_with(I18n::active_language(), "es"); }
const EssenceWord* word_for(std::string_view value) {
  for (const EssenceWord& word : ESSENCE_WORDS)
    if (word.value == value) return &word;
  return nullptr;
}
// A value missing from the table is shown as its raw key, so it still appears in the text.
std::string name_for(const std::string& value) {
  const EssenceWord* word = word_for(value);
  return word ? std::string(in_spanish() ? word->spanish : word->english) : value;
}
std::string color_for(std::string_view value) {
  const EssenceWord* word = word_for(value);
  return word ? std::string(word->color) : "";
}

// Green 2 and any 1 become "2 Green Essence and 1 any Essence", or in Spanish "2 de Esencia Verde
// y 1 de cualquier Esencia".
std::string phrase(const Parts& parts) {
  const bool spanish = in_spanish();
  std::vector<std::string> texts;
  for (const Part& part : parts) {
    // The table's words for "any" already contain the word for essence, so their pattern leaves it
    // out.
    const char* pattern = part.value == ANY ? (spanish ? "%d de %s" : "%d %s")
                          : spanish         ? "%d de Esencia %s"
                                            : "%d %s Essence";
    texts.push_back(fill(pattern, {part.amount, name_for(part.value)}));
  }
  return join(texts, spanish ? " y " : " and ");
}

// For each value, the most that any of the prices asks for, in the order of first use, "any" last
Parts largest(const std::vector<const Json*>& prices) {
  // Prices {green 2, any 1} and {green 1, red 3} give green 2, red 3, any 1: amounts are compared
  // per value, not added up.
  Parts parts;
  for (const Json* price : prices) {
    // A card or route without a price arrives here as null and adds nothing.
    if (!price || !price->is_object()) continue;
    for (const auto& member : price->items()) {
      const int amount = static_cast<int>(get_int(*price, member.key()));
      auto known =
          std::find_if(parts.begin(), parts.end(), [&](const Part& part) { return part.value == member.key(); });
      if (known == parts.end())
        parts.push_back({member.key(), amount});
      else
        known->amount = std::max(known->amount, amount);
    }
  }
  // The partition must be stable, or the order of first use among the other values would be lost.
  std::stable_partition(parts.begin(), parts.end(), [](const Part& part) { return part.value != ANY; });
  return parts;
}

// Covers playing the card and each of its evolution routes. Green 2 to play and green 3 to evolve
// give green 3, the most needed at one time.
Parts price_of(CardRef card) {
  if (!card->raw) return {};
  std::vector<const Json*> prices{find(*card->raw, "essence_cost")};
  for (const Json& route : get_list(*card->raw, "evolutions")) prices.push_back(find(route, "cost"));
  return largest(prices);
}

// Writes numbered keys that count from 1, such as requirements_1_amount. The count is written even
// when it is 0, but the text key is then left out, so readers should look at the count first.
void add_parts(Json& record, const std::string& prefix, const Parts& parts, bool names) {
  record[prefix + "_count"] = static_cast<int>(parts.size());
  for (size_t i = 0; i < parts.size(); ++i) {
    const std::string key = prefix + "_" + std::to_string(i + 1);
    record[key + "_amount"] = parts[i].amount;
    record[key + "_color"] = color_for(parts[i].value);
    record[key + "_any"] = parts[i].value == ANY;
    if (names) record[key + "_name"] = name_for(parts[i].value);
  }
  if (names && !parts.empty()) record[prefix + "_text"] = phrase(parts);
}

// Any tone other than "up" and "same" ends as "Nerf".
std::string_view modifier(std::string_view tone) { return tone == "up" ? "Buff" : tone == "same" ? "Normal" : "Nerf"; }
// A colour given with the live numbers decides alone, and one that is neither buff nor nerf means
// "Normal". Without a colour the shown number is compared with the printed one.
std::string_view modifier(const std::optional<Color>& color, int shown, int printed) {
  if (!color) return modifier(TextColors::stat_tone(shown, printed));
  return *color == CardFaceLab::NUMBER_BUFF ? "Buff" : *color == CardFaceLab::NUMBER_NERF ? "Nerf" : "Normal";
}

// A text that is a whole number becomes that number.
Json printed(const std::string& text, int value) {
  // An empty text means that nothing special is to be shown, so the plain value is used.
  if (text.empty()) return value;
  const size_t sign = text[0] == '-' || text[0] == '+';
  // "+3" becomes 3, while "+" alone and "2/3" stay texts. The limit of nine characters keeps the
  // number within an int, since 999999999 still fits.
  const bool digits =
      text.size() > sign && text.size() < 10 && text.find_first_not_of("0123456789", sign) == std::string::npos;
  return digits ? Json(std::atoi(text.c_str())) : Json(text);
}

// Live numbers win over the printed ones, which fill in where a stat is missing. A structure keeps
// the empty attack that content_for() put into the record, though its attack_mod is still written.
void add_unit(Json& record, CardRef card, const ShownStats& stats) {
  const int attack = stats.atk.value_or(card->attack), health = stats.hp.value_or(card->health);
  if (!card->structure) record["attack"] = printed(stats.atk_text, attack);
  record["attack_mod"] = modifier(stats.atk_color, attack, card->attack);
  record["health"] = printed(stats.hp_text, health);
  record["health_mod"] = modifier(stats.hp_color, health, card->health);
  record["shield"] = std::max(0, stats.shield);
}

// ---- Counters ----

int counter_value(CardRef card, Counter counter) {
  // The card's own value for the counter goes before the general threshold of that counter.
  for (const auto& [own, value] : card->counters)
    if (own == counter) return value;
  return counter_threshold(counter);
}

// Builds the bar from the card's discharge abilities alone, for cards that have no live bars. Its
// value and top stay at their defaults.
ChargeBar printed_bar(CardRef card, Counter counter) {
  ChargeBar bar;
  bar.counter = counter;
  for (AbilityRef ability : card->abilities) {
    if (ability->effect != Effect::discharge || ability->counter != counter) continue;
    // Only an ability triggered by a threshold brings its own number; other discharges happen at
    // the counter's value for this card.
    const int threshold =
        ability->trigger == Trigger::on_counter_threshold ? ability->threshold : counter_value(card, counter);
    // Two abilities at the same threshold share one entry here, but both are kept as discharges so
    // that icon_at() can look through them.
    if (!contains(bar.thresholds, threshold)) bar.thresholds.push_back(threshold);
    bar.discharges.push_back({threshold, ability, -1, true});
  }
  // add_counters() takes the last threshold as the length of the bar, so the greatest must come
  // last.
  std::sort(bar.thresholds.begin(), bar.thresholds.end());
  return bar;
}

// Gives one bar per counter: first the counters the card lists, then those that only its charge
// abilities name. The lambda drops repeats, so a counter found in both places keeps its first
// position.
std::vector<ChargeBar> printed_bars(CardRef card) {
  std::vector<ChargeBar> bars;
  const auto add = [&](Counter counter) {
    for (const ChargeBar& bar : bars)
      if (bar.counter == counter) return;
    bars.push_back(printed_bar(card, counter));
  };
  for (const auto& [counter, value] : card->counters) add(counter);
  for (AbilityRef ability : card->abilities)
    if (ability->is_charge()) add(ability->counter);
  return bars;
}

// The first discharge at this threshold that has effects decides, and only by its first effect.
std::string_view icon_at(const ChargeBar& bar, int threshold) {
  for (const auto& discharge : bar.discharges) {
    // A discharge without effects is passed over, so a later one at the same threshold can still
    // give the icon.
    if (discharge.threshold != threshold || discharge.ability->effects.empty()) continue;
    switch (discharge.ability->effects[0]->effect) {
      case Effect::heal: return "Heart";
      case Effect::damage: return "Star";
      case Effect::shield: return "Shield";
      case Effect::draw_cards: return "Rectangle";
      default: return "Circle";
    }
  }
  return "Circle";
}

// Writes one counter under keys that start with "counter_" and its name. Each entry of `levels` is
// the price of one step; an empty entry is a step without a price, which gets empty cost and
// colour texts and no total.
void add_counter(Json& record, Counter counter, int value, int steps, const std::vector<int>& thresholds,
                 const std::vector<Parts>& levels) {
  const std::string key = "counter_" + std::string(text_of(counter));
  record[key] = value;
  record[key + "_max"] = steps;
  const bool colored = counter == Counter::charge || counter == Counter::evolution;
  record[key + "_color"] = colored ? CardSkins::counter_color(counter).to_hex() : "";
  std::vector<std::string> texts;
  for (int threshold : thresholds) texts.push_back(std::to_string(threshold));
  record[key + "_thresholds"] = join(texts, ",");
  for (size_t i = 0; i < thresholds.size(); ++i) record[key + "_threshold_" + std::to_string(i + 1)] = thresholds[i];
  record[key + "_level_count"] = static_cast<int>(levels.size());
  for (size_t n = 0; n < levels.size(); ++n) {
    const std::string level = key + "_level_" + std::to_string(n + 1);
    record[level + "_cost"] = levels[n].empty() ? "" : phrase(levels[n]);
    // The first part gives the level its colour. As "any" is sorted last, it decides only when it
    // is the sole part, and then the colour is empty.
    record[level + "_color"] = levels[n].empty() ? "" : color_for(levels[n][0].value);
    add_parts(record, level, levels[n], false);
    // Green 2 and any 1 make a total of 3.
    int total = 0;
    for (const Part& part : levels[n]) total += part.amount;
    if (!levels[n].empty()) record[level + "_total"] = total;
  }
}

// Evolution comes from the card's routes as a counter with a single step; the others come from the
// live bars or, without those, from the printed ones.
void add_counters(Json& record, CardRef card, const ShownStats& stats) {
  const bool evolves = !card->evolutions.empty();
  if (evolves) {
    std::vector<const Json*> prices;
    // Before the unit evolves all routes count, and largest() merges their prices. Afterwards only
    // the route it took is left.
    for (const Route& route : card->evolutions)
      if (route.raw && (!stats.evolution || route.id == stats.evolution->id))
        prices.push_back(find(*route.raw, "cost"));
    add_counter(record, Counter::evolution, stats.evolution ? 1 : 0, 1, {}, {largest(prices)});
  }
  for (const ChargeBar& bar : stats.charge_bars ? *stats.charge_bars : printed_bars(card)) {
    // The routes have already written this counter, and a second call would overwrite the same
    // keys.
    if (evolves && bar.counter == Counter::evolution) continue;
    // A bar without a top of its own ends at its greatest threshold: top 0 with thresholds 3 and 5
    // gives 5 steps. Without thresholds the counter's value is used.
    const int steps = bar.top >= 1              ? bar.top
                      : !bar.thresholds.empty() ? bar.thresholds.back()
                                                : counter_value(card, bar.counter);
    // These steps have no price, so each gets an empty level. A negative count must be cut to 0
    // before it becomes the size of a vector.
    add_counter(record, bar.counter, bar.value, steps, bar.thresholds, std::vector<Parts>(std::max(0, steps)));
    const std::string key = "counter_" + std::string(text_of(bar.counter)) + "_threshold_";
    // The index must run as in add_counter(), so that each icon stands beside the threshold with
    // the same number.
    for (size_t i = 0; i < bar.thresholds.size(); ++i)
      record[key + std::to_string(i + 1) + "_icon"] = icon_at(bar, bar.thresholds[i]);
  }
}

// Removes everything in brackets, markup or not.
std::string without_tags(const std::string& text) {
  std::string plain;
  for (size_t at = 0; at < text.size();) {
    // "[b]Draw[/b] 2" becomes "Draw 2". A bracket that is not closed is kept together with all the
    // text after it.
    const size_t open = text.find('[', at), close = open == std::string::npos ? open : text.find(']', open);
    plain += text.substr(at, close == std::string::npos ? close : open - at);
    if (close == std::string::npos) break;
    at = close + 1;
  }
  return plain;
}

bool flag(CardRef card, std::string_view key) { return card->raw && get_bool(*card->raw, key); }

}  // namespace

// Fills the record with neutral values first, so that a face finds these keys for each type of
// card; the steps below then overwrite what applies. Characters and reprisals get the type
// "Spell", as they have no cost and no module face.
Json CardSkins::content_for(const FaceRequest& request) {
  const CardRef card = request.card;
  const bool unit = card->is_unit();
  const bool spell = card->is_spell() || is_costless(card);
  Json record = {{"type", unit    ? "Unit"
                          : spell ? "Spell"
                                  : "Module"},
                 {"element", text_of(card->faction)},
                 {"tag", tag_for(card)},
                 {"rules", ""},
                 {"rules_bbcode", ""},
                 {"cost", ""},
                 {"cost_mod", "Normal"},
                 {"attack", ""},
                 {"attack_mod", "Normal"},
                 {"health", ""},
                 {"health_mod", "Normal"},
                 {"shield", 0}};

  TextLines lines = EffectText::lines_for(card);
  if (request.stats.evolution) {
    const TextLines more = EffectText::evolution_lines(*request.stats.evolution);
    lines.insert(lines.end(), more.begin(), more.end());
  }
  const std::string rules = EffectText::bbcode(lines);
  record["rules_bbcode"] = rules, record["rules"] = without_tags(rules);

  // Also decides about the essence requirements further down: a card that shows no cost shows no
  // requirements either.
  const bool costs = request.show_cost && !flag(card, "permanent") && !flag(card, "objective") && !is_costless(card);
  if (costs) {
    // A negative cost in the request means that none was given; 0 is a real cost.
    const int cost = request.cost >= 0 ? request.cost : card->cost;
    record["cost"] = cost;
    // The arguments are swapped compared with modifier() for stats: printed 3 and now 2 are passed
    // as if 3 were shown and 2 printed.
    record["cost_mod"] = modifier(TextColors::stat_tone(card->cost, cost));  // a cheaper card is the better one
  }
  if (unit) add_unit(record, card, request.stats);
  if (card->type == CardType::character) {
    std::vector<std::string> lives;
    for (int life : Characters::lives_of(card->id)) lives.push_back(std::to_string(life));
    record["lives"] = join(lives, ",");
  }
  add_parts(record, "requirements", costs ? price_of(card) : Parts(), true);
  add_counters(record, card, request.stats);
  const int mastery = mastery_of(card, request.look);
  // In reveal mode the face leaves the emblem out, because MasteryCrestFx shows it over the face
  // instead.
  const bool shows = MasteryEmblem::shows(mastery) && MasteryEmblem::show_mode() != MasteryEmblem::SHOW_REVEAL;
  record["mastery"] = shows ? Json(mastery) : Json("");
  return record;
}

// Joins the kind and, after a dot, the family or else the faction. An objective replaces the kind
// found before, and a faction outside CARD_FACTIONS adds nothing.
std::string CardSkins::tag_for(CardRef card) {
  std::string_view key = "card_face.kind_module";
  if (card->is_unit())
    key = card->structure ? "card_face.kind_structure" : "card_face.kind_unit";
  else if (card->is_spell())
    key = "card_face.kind_spell";
  else if (card->type == CardType::character)
    key = "card_face.kind_character";
  else if (card->type == CardType::reprisal)
    key = "card_face.kind_reprisal";
  if (flag(card, "objective")) key = "effect.objective";
  std::string tag = tr(key);
  if (card->family != Family::none)
    tag += "  ·  " + I18n::family_name(text_of(card->family));
  else if (contains(CARD_FACTIONS, card->faction))
    tag += "  ·  " + I18n::faction_name(text_of(card->faction));
  return upper(tag);
}

// The first source that applies wins: the given look, even with level 0, then a level above 0 in
// the card's data, then the player's progress.
int CardSkins::mastery_of(CardRef card, const std::optional<Look>& look) {
  if (look) return look->mastery;
  if (const int own = card->raw ? static_cast<int>(get_int(*card->raw, "mastery_level")) : 0; own > 0) return own;
  // Without these checks such cards would be looked up in the player's progress, which has no say
  // for them.
  if (card->empty() || flag(card, "look") || !Economy::limited()) return 0;
  return static_cast<int>(get_int(Economy::mastery(ProgressionData::item_of(card)), "level"));
}

bool CardSkins::is_costless(CardRef card) {
  return card->type == CardType::character || card->type == CardType::reprisal;
}
// Covers the card's own lines only; content_for() adds those of an evolution.
std::string CardSkins::rules_bbcode(CardRef card) { return EffectText::bbcode(EffectText::lines_for(card)); }
std::string CardSkins::rules_text(CardRef card) { return without_tags(rules_bbcode(card)); }

}  // namespace qm
