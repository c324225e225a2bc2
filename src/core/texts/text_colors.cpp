/*
 * Maps effects, modifier kinds, battle events and changed numbers to categories, and wraps text in
 * color markup to match. Colors and symbols come from `entry`, which looks up a row of CATEGORIES
 * and falls back to the last one, so an unknown name still gets a look. `tag`, `rules_line` and
 * `stat_bbcode` assemble the text first and leave the color to `span`. The number helpers take a
 * byte position and return a length in bytes, with 0 for no match, so their results can be added
 * up. Nothing is kept between calls.
 */
#include "core/texts/text_colors.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "core/catalogue/event_kind.h"

namespace qm {

namespace {

// Names that share a category, separated by blanks.
struct Group {
  std::string_view category, names;
};
// `category_in` takes the first group that lists a name, so a name entered in two groups would
// count for the upper one.
constexpr Group EFFECT_CATEGORY[] = {
    {"attack", "bonus_attack buff_attack edge_bonus consume_bonus extra_base_damage combo_attack banner ritual"},
    {"damage",
     "destroy damage damage_lane return_damage damage_opposing damage_opposing_lane vulnerable fatigue mark_prey "
     "damage_enemy_base damage_all"},
    {"health", "bonus_health buff_health revive"},
    {"heal", "heal heal_lane heal_base regenerate cleanse reactivate_module"},
    {"shield", "shield shield_lane reactive_armor reduce_damage plated"},
    {"poison", "poison proliferate"},
    {"burn", "burn"},
    {"stun", "stun immobilize frostbite terror"},
    {"silence", "silence"},
    {"energy", "gain_counter discharge"},
    {"mana", "convert_essence steal_essence essence_price mana_crystal"},
    {"draw", "draw_cards draw_on_base_hit"},
    {"buff", "buff_all_own grant_ability"},
    {"keyword", "grant_keyword_all_own grant_keyword"},
    {"debuff", "debuff_attack debuff_health remove_module"},
};
// Effects whose amount can turn them round: buff_attack with -2 is a "debuff", with 2 an "attack".
// Other effects keep their category whatever the amount.
constexpr std::string_view SIGNED_EFFECTS = "bonus_attack buff_attack bonus_health buff_health";
constexpr Group KIND_CATEGORY[] = {{"buff", "buff"}, {"debuff", "debuff"}, {"shield", "shield"}, {"burn", "status"}};
struct Tone {
  std::string_view name, category, marker;
};
// "same" has to stay fourth, because `tone_named` returns that row for unknown names.
constexpr Tone COLOR_TONES[] = {
    {"up", "buff", "▲"}, {"down", "debuff", "▼"}, {"damaged", "damage", "✖"}, {"same", "neutral", ""}};

// Finds whole names only. "heal" is not found in "heal_lane", since a blank or the end must follow
// it; after such a partial hit the search goes on from the next byte. An empty name is in no list.
bool lists(std::string_view names, std::string_view name) {
  for (size_t at = names.find(name); at != std::string_view::npos && !name.empty(); at = names.find(name, at + 1)) {
    const size_t end = at + name.size();
    if ((at == 0 || names[at - 1] == ' ') && (end == names.size() || names[end] == ' ')) return true;
  }
  return false;
}

template <size_t N>
std::string_view category_in(const Group (&groups)[N], std::string_view name) {
  for (const Group& group : groups)
    if (lists(group.names, name)) return group.category;
  return "neutral";
}

const TextColors::Category& entry(std::string_view category) {
  // Stops at the end when nothing matches; the row before the end is then used, which is why
  // "neutral" must remain the last category.
  const auto* found = std::find_if(std::begin(TextColors::CATEGORIES), std::end(TextColors::CATEGORIES),
                                   [&](const auto& known) { return known.name == category; });
  return found == std::end(TextColors::CATEGORIES) ? *std::prev(found) : *found;
}

const Tone& tone_named(std::string_view name) {
  for (const Tone& tone : COLOR_TONES)
    if (tone.name == name) return tone;
  return COLOR_TONES[3];
}

// Numbers in a text: a sign if there is one, digits, and a part after a slash.

size_t sign_at(std::string_view text, size_t at) {  // its length in bytes
  // The typographic minus takes several bytes in UTF-8, so callers must skip the returned length
  // and not a single byte.
  constexpr std::string_view MINUS = "−";
  if (at < text.size() && (text[at] == '+' || text[at] == '-')) return 1;
  // `substr` throws for a start beyond the end, hence the limit on `at`.
  return text.substr(std::min(at, text.size()), MINUS.size()) == MINUS ? MINUS.size() : 0;
}
size_t digits_at(std::string_view text, size_t at) {
  size_t count = 0;
  while (at + count < text.size() && text[at + count] >= '0' && text[at + count] <= '9') ++count;
  return count;
}
// "3/4" is one number of 3 bytes. In "+2/+3" no digit follows the slash, so the length is 2 and
// "+3" is found later as a number of its own. A sign without digits is no number.
size_t number_at(std::string_view text, size_t at) {
  const size_t sign = sign_at(text, at), digits = digits_at(text, at + sign);
  if (digits == 0) return 0;
  size_t end = at + sign + digits;
  if (end < text.size() && text[end] == '/')
    if (const size_t more = digits_at(text, end + 1)) end += 1 + more;
  return end - at;
}

// Expects text without markup: digits inside a color tag would be wrapped too and break the tag.
std::string with_numbers_colored(std::string_view text, std::string_view hex) {
  std::string out;
  for (size_t at = 0; at < text.size();) {
    if (const size_t number = number_at(text, at)) {
      out += TextColors::span(hex, text.substr(at, number));
      at += number;
    } else {
      out += text[at++];
    }
  }
  return out;
}

// The words of a line that say what it does, up to a colon or the first number; empty when there are too many.
size_t lead_length(std::string_view line) {
  constexpr size_t MOST_WORDS = 2;
  // A colon wins over the limit on words and over earlier numbers. The search starts at 1, so a
  // line never gets an empty lead from a colon at its very start.
  if (const size_t colon = line.find(": ", 1); colon != std::string_view::npos) return colon;
  size_t number = 0;
  while (number < line.size() && number_at(line, number) == 0) ++number;
  if (number == line.size()) return line.size();
  // For "Draw 2 cards" the number is at 5, the words before it are "Draw", and the result is 4.
  // Three words before the number give 0.
  const std::string_view before = line.substr(0, number), words = trim(before);
  if (words.empty() || split(words, " ", false).size() > MOST_WORDS) return 0;
  // Counts leading blanks as part of the lead. The subtraction relies on `trim` returning a view
  // into the same line.
  return static_cast<size_t>(words.data() - line.data()) + words.size();
}

}  // namespace

// Categories

std::string_view TextColors::hex(std::string_view category) { return entry(category).hex; }
Color TextColors::color(std::string_view category) { return Color::hex(hex(category)); }
std::string_view TextColors::symbol(std::string_view category) { return entry(category).symbol; }

std::string_view TextColors::category_of_effect(std::string_view effect, int amount) {
  return amount < 0 && lists(SIGNED_EFFECTS, effect) ? "debuff" : category_in(EFFECT_CATEGORY, effect);
}
std::string_view TextColors::category_of_kind(std::string_view kind) { return category_in(KIND_CATEGORY, kind); }

// Markup

std::string TextColors::span(std::string_view hex, std::string_view text) {
  return "[color=#" + std::string(hex) + "]" + std::string(text) + "[/color]";
}

// The symbol goes in before the bold markup, so a keyword's symbol is bold as well.
std::string TextColors::tag(std::string_view category, std::string_view text, bool with_symbol) {
  const Category& known = entry(category);
  std::string body(text);
  if (with_symbol && !known.symbol.empty()) body = std::string(known.symbol) + " " + body;
  if (known.name == "keyword") body = "[b]" + body + "[/b]";
  return span(known.hex, body);
}

// With "damage", "Deal 3 damage" becomes "✖ Deal" in the category's color, then " 3 damage" in
// neutral with the 3 colored again. Without a lead the symbol is dropped too, and only the numbers
// show the category.
std::string TextColors::rules_line(std::string_view category, std::string_view text, bool with_symbol) {
  const Category& known = entry(category);
  // These two get a single color for the whole line. Past this point the category has a symbol, so
  // it needs no check for an empty one.
  if (known.name == "keyword" || known.name == "neutral") return tag(category, text, with_symbol);
  const size_t lead = lead_length(text);
  std::string head(text.substr(0, lead));
  if (with_symbol && !head.empty()) head = std::string(known.symbol) + " " + head;
  const std::string rest = span(hex("neutral"), with_numbers_colored(text.substr(lead), known.hex));
  return head.empty() ? rest : span(known.hex, head) + rest;
}

// Tones

std::string_view TextColors::stat_tone(int shown, int printed) {
  return shown > printed ? "up" : shown < printed ? "down" : "same";
}
// Damage hides a changed maximum: 3 of 5 with 4 printed is "damaged", while 5 of 5 is "up".
std::string_view TextColors::health_tone(int health, int maximum, int printed) {
  return health < maximum ? "damaged" : stat_tone(maximum, printed);
}
Color TextColors::tone_color(std::string_view tone) { return color(tone_named(tone).category); }
std::string_view TextColors::tone_marker(std::string_view tone) { return tone_named(tone).marker; }

std::string TextColors::stat_bbcode(std::string_view text, std::string_view tone) {
  const Tone& known = tone_named(tone);
  std::string body(text);
  if (!known.marker.empty()) body += " " + std::string(known.marker);
  return span(hex(known.category), body);
}

// The battle log

std::string_view TextColors::log_category(EventKind kind) {
  using enum EventKind;
  switch (kind) {
    case turn:
    case game_over: return "keyword";
    case draw: return "draw";
    case hit:
    case death_hit:
    case base_hit:
    case base_damage:
    case reflect:
    case recoil:
    case life_lost:
    case fatigue:
    case death:
    case clash:
    case breach:
    case invalid:
    case destroy: return "damage";
    case poison: return "poison";
    case burn: return "burn";
    case shield:
    case guard:
    case barrier: return "shield";
    case heal:
    case heal_base:
    case cleanse: return "heal";
    case buff:
    case evolve: return "buff";
    case debuff: return "debuff";
    case stunned: return "stun";
    case energy:
    case charge:
    case discharge: return "energy";
    case consume: return "attack";
    case reborn: return "health";
    case stealth_end: return "silence";
    case crystal:
    case essence:
    case essence_held:
    case essence_reveal: return "mana";
    default: return "neutral";
  }
}

std::string TextColors::log_line(EventKind kind, std::string_view text) {
  using enum EventKind;
  // Checked before the category, so these kinds get the muted color and no symbol.
  constexpr std::array MUTED = {reveal, order_reveal, window, setup, status_blocked, sync, mulligan};
  return contains(MUTED, kind) ? span(MUTED_HEX, text) : tag(log_category(kind), text);
}

// Contrast

double TextColors::luminance(Color color) {
  // Undoes the sRGB curve, because only linear channels may be weighted and added. Channels are
  // expected from 0 to 1.
  const auto linear = [](double c) { return c <= 0.03928 ? c / 12.92 : std::pow((c + 0.055) / 1.055, 2.4); };
  return 0.2126 * linear(color.r) + 0.7152 * linear(color.g) + 0.0722 * linear(color.b);
}
double TextColors::contrast(Color a, Color b) {
  const double one = luminance(a), other = luminance(b);
  // The order of the colors does not matter. Black and white give 1.05 / 0.05 = 21, equal colors
  // give 1.
  return (std::max(one, other) + 0.05) / (std::min(one, other) + 0.05);
}

}  // namespace qm
