// Cards that nobody would print but that pass every check of the card data: what authors may write, the rules must be
// able to play. A seed decides everything.
#pragma once

#include <string>

#include "base/json.h"
#include "base/random.h"
#include "core/catalogue/card_db.h"

namespace qm {

// The constructor fills both lists, and callers just read them. Fields are drawn at random and
// checked against the card data's own rules; what fails is taken out again, so the generator needs
// no copy of those rules. Results repeat for a seed only while the order of the draws stays the
// same: one more draw anywhere shifts everything after it.
class MadeUpCards {
 public:
  // Numbers start at seed * 1000, so seed 2 names its cards from 2000 to 2499; with more than 1000
  // cards the names of neighbouring seeds would overlap. Equipment is drawn after the cards, so
  // changing the number of cards changes the equipment too, but not the other way round.
  explicit MadeUpCards(uint64_t seed, int cards = 500, int modules = 100) : _chance(seed) {
    for (int i = 0; i < cards; ++i) all.push_back(_card("Made-up " + std::to_string(seed * 1000 + i)));
    for (int i = 0; i < modules; ++i) equipment.push_back(_equipment("Gear " + std::to_string(seed * 1000 + i)));
  }

  Cards all, equipment;

 private:
  // Choosing
  template <class List>
  auto _one_of(const List& list) {
    // The list must not be empty, or the range would run from 0 to -1. Indexing from begin() lets
    // lists without their own operator[] work too.
    return list.begin()[_chance.range(0, static_cast<int>(list.size()) - 1)];
  }
  template <class Word>
  std::string _word() {
    // Vocabularies may hold empty texts, which are drawn again. At least one text must be
    // non-empty, or this never ends.
    for (;;)
      if (const std::string_view text = _one_of(Vocabulary<Word>::TEXTS); !text.empty()) return std::string(text);
  }
  int _few() { return _chance.range(1, 3); }

  // Cards
  CardRef _card(const std::string& name) {
    // The second chance is drawn only when the first fails: 65% units, 0.35 * 0.6 = 21% spells and
    // the remaining 14% modules.
    const CardType type = _chance.chance(0.65)  ? CardType::unit
                          : _chance.chance(0.6) ? CardType::spell
                                                : CardType::tactical_module;
    const bool unit = type == CardType::unit;
    Json card = {{"name", name},    {"type", text_of(type)}, {"faction", _word<Faction>()}, {"cost", _few() - 1},
                 {"attack", 0},     {"health", 0},           {"rules_text", "Odd."},        {"icon_color", "#000000"},
                 {"icon_text", "?"}};
    if (unit) _make_unit(card);
    if (type == CardType::spell) _try(card, "target", _word<SpellTarget>());
    if (type == CardType::tactical_module && _chance.chance(0.3)) card["duration"] = "this_turn";
    if (_chance.chance(0.2)) _try(card, "essence_cost", _price());
    // The check reads the card by reference, so it sees each ability as soon as _add_abilities has
    // put it in.
    const auto sound = [&] { return CardDB::schema_problems(card, name).empty(); };
    // Abilities come last because their check covers the whole card, with the fields set above.
    _add_abilities(card, type == CardType::spell, card_effects, sound);
    return intern_card(CardDB::normalize_card(card));
  }
  void _make_unit(Json& card) {
    card["family"] = _word<Family>();
    card["health"] = _chance.range(1, 7);
    // Structures get no attack and no siege, and cost 1 to 3 where other cards cost 0 to 2.
    if (_chance.chance(0.2)) {
      card["structure"] = true;
      card["cost"] = _few();
    } else {
      card["attack"] = _chance.range(0, 5);
      if (_chance.chance(0.1)) card["siege"] = _few();
    }
    if (_chance.chance(0.4)) _try(card, "keywords", {_word<Keyword>(), _word<Keyword>()});
    if (_chance.chance(0.1)) card["contract"] = _few();
    if (_chance.chance(0.2)) card["counters"] = {{_word<Counter>(), _few()}};
    for (int i = 0; i < 10 && _chance.chance(0.6); ++i)
      _try(card, "evolutions", {{{"id", "way"}, {"name", "Way"}, {"cost", _price()}, {"effects", _parts()}}});
  }
  CardRef _equipment(const std::string& name) {
    Json module = {{"name", name}, {"kind", "equipment"}, {"description", "Odd."}};
    if (_chance.chance(0.3)) module["keywords"] = {_word<Keyword>()};
    // The check takes a list of equipment, so the one module is wrapped in an array. Unlike a
    // card, equipment is interned as written, without normalize_card.
    const auto sound = [&] { return CardDB::equipment_problems(Json::array({module})).empty(); };
    _add_abilities(module, false, equipment_effects, sound);
    return intern_card(module);
  }
  // Keeps the field only when the card stays sound with it.
  void _try(Json& card, const char* field, const Json& value) {
    // Any problem of the card counts, not just one of this field, so the card must already be
    // sound before the call.
    card[field] = value;
    if (!CardDB::schema_problems(card, "").empty()) card.erase(field);
  }

  // Abilities
  template <class Effects, class Sound>
  void _add_abilities(Json& holder, bool cast, Effects effects, Sound sound) {
    // The reference points into the holder itself, and sound must check that same holder;
    // otherwise a bad ability would go unnoticed.
    Json& abilities = holder["abilities"] = Json::array();
    const size_t wanted = _few();
    // Triggers without effects and rejected abilities use up attempts as well. After 60 the card
    // keeps what it has, which may be fewer abilities than wanted or none.
    for (int attempt = 0; attempt < 60 && abilities.size() < wanted; ++attempt) {
      const Trigger trigger = cast ? Trigger::on_cast : known_word(_word<Trigger>(), Trigger::none);
      if (effects(trigger).empty()) continue;
      abilities.push_back(_ability(trigger, effects(trigger)));
      if (!sound()) abilities.erase(abilities.size() - 1);
    }
  }
  Json _ability(Trigger trigger, Words<Effect> effects, int depth = 0) {
    // Composed effects are favoured: half the time they are taken outright, otherwise they are one
    // choice among the rest. With ten effects that makes 0.5 + 0.5 / 10 = 55%.
    const Effect effect =
        contains(effects, Effect::composed) && _chance.chance(0.5) ? Effect::composed : _one_of(effects);
    // These two effects carry a list of parts in place of an amount.
    const bool parts = effect == Effect::composed || effect == Effect::discharge;
    // Limits and prices are tried on these effects only, and the others may get a mode instead.
    const bool counted = parts || effect == Effect::gain_counter || effect == Effect::gain_essence;
    Json ability = {{"trigger", text_of(trigger)}, {"effect", text_of(effect)}};
    _add_parameters(ability, effect, depth);
    if (parts)
      ability["effects"] = _parts(depth);
    else
      ability["amount"] = _few();
    if (contains(CHARGE_EFFECTS, effect)) ability["counter"] = _word<Counter>();
    if (trigger == Trigger::on_counter_threshold) ability["threshold"] = _few();
    if (counted && _chance.chance(0.3)) ability["limit"] = _limit();
    if (counted && _chance.chance(0.15)) ability["price"] = {{_word<EssenceKind>(), 1}};
    if (!counted && _chance.chance(0.1)) ability["mode"] = _word<UseMode>();
    if (_chance.chance(0.25)) ability["condition"] = _condition();
    return ability;
  }
  Json _limit() {
    Json limit = _chance.chance(0.5) ? Json{{"mode", "once"}} : Json{{"mode", "times"}, {"count", 2}};
    if (_chance.chance(0.5)) limit["period"] = "turn";
    return limit;
  }
  Json _condition() {
    const Condition condition = known_word(_word<Condition>(), Condition::at_night);
    // A flag condition is written as true, the others as a number from 1 to 3.
    return {{text_of(condition), contains(FLAG_CONDITIONS, condition) ? Json(true) : Json(_few())}};
  }
  Json _price() { return {{_word<EssenceKind>(), _few()}}; }

  // Parts
  Json _parts(int depth = 0) {
    Json parts = Json::array();
    for (int i = _chance.range(1, 2); i > 0; --i) parts.push_back(_part(depth));
    return parts;
  }
  Json _part(int depth) {
    // Draws by enum value, so it relies on the effects for parts lying between damage and banner
    // in Effect. A value that is not allowed in a part is left to the check of the whole card.
    const auto effect =
        static_cast<Effect>(_chance.range(static_cast<int>(Effect::damage), static_cast<int>(Effect::banner)));
    Json part = {{"effect", text_of(effect)}};
    if (!contains(DISCHARGE_NO_AMOUNT, effect)) part["amount"] = _few();
    const Aim usual = default_aim(effect);
    // Half the parts that aim keep the usual target. The rest take any word at all, fitting or
    // not, and the check sorts them out.
    if (usual != Aim::none) part["target"] = _chance.chance(0.5) ? std::string(text_of(usual)) : _word<Aim>();
    if (contains(PART_DURATIONS, effect) && _chance.chance(0.6))
      part["duration"] = _chance.chance(0.5) ? "turn" : "permanent";
    _add_parameters(part, effect, depth);
    return part;
  }
  // Shared by abilities and parts, since an effect needs the same extra fields in both. Effects
  // not listed get none.
  void _add_parameters(Json& record, Effect effect, int depth) {
    switch (effect) {
      case Effect::grant_keyword: record["keyword"] = _word<Keyword>(); break;
      case Effect::grant_keyword_all_own:
        record["keyword"] = text_of(_one_of(GRANTABLE_KEYWORDS));
        record["duration"] = "this_turn";
        break;
      case Effect::buff_all_own:
        record["stat"] = _word<Stat>();
        record["duration"] = _chance.chance(0.5) ? "this_turn" : "permanent";
        break;
      case Effect::move_lane: record["lane"] = _word<LaneMove>(); break;
      case Effect::remove_module:
      case Effect::reactivate_module: record["scope"] = _word<ModuleScope>(); break;
      case Effect::ritual:
      case Effect::plated: record["cap"] = _few(); break;
      case Effect::gain_essence:
      case Effect::steal_essence: record["essence"] = _word<EssenceKind>(); break;
      case Effect::convert_essence:
        record["from"] = _word<EssenceKind>();
        record["to"] = _word<EssenceKind>();
        break;
      case Effect::mutate: record["card"] = _one_of(CardDB::load_cards())->name; break;
      case Effect::summon: record["token"] = _token(depth); break;
      case Effect::grant_ability: {
        const Trigger trigger = _one_of(COMPOSED_UPGRADE_TRIGGERS);
        // Abilities and tokens can nest through their parts, and depth ends that: an ability at
        // depth 0 may hold one at 1, and that one at 2, where no further ability is added.
        if (depth < 2) record["ability"] = _ability(trigger, card_effects(trigger), depth + 1);
        break;
      }
      default: break;
    }
  }
  Json _token(int depth) {
    Json token = {{"name", "Token " + std::to_string(_chance.range(0, 999999))},
                  {"type", "unit"},
                  {"faction", _word<Faction>()},
                  {"family", _word<Family>()},
                  {"cost", 1},
                  {"attack", _few()},
                  {"health", _few()},
                  {"rules_text", "Odd."}};
    // Tokens draw from the same triggers as granted abilities and count towards the same depth, so
    // a token that summons tokens also comes to an end.
    const Trigger trigger = _one_of(COMPOSED_UPGRADE_TRIGGERS);
    if (depth < 2 && _chance.chance(0.5)) token["abilities"] = {_ability(trigger, card_effects(trigger), depth + 1)};
    return token;
  }

  // Declared after the lists but initialised before the constructor's body, where the first draw
  // happens.
  Rng _chance;
};

}  // namespace qm
