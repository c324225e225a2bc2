/*
 * Holds the catalogue of tokens with their built-in values and limits, and answers lookups with
 * the values that apply now. The first lookup fills a cache with one entry a token, in the order
 * of the catalogue: the override found for the current board and breakpoint, or else the default.
 * The typed getters read from that cache. A change of document, breakpoint or board clears it, and
 * the next lookup fills it again. value_error guards the document, so the conversions of
 * shown_value meet values of the right type.
 */
#include "core/presentation/presentation_tokens.h"

#include <unordered_map>

#include "base/files.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/vocab.h"

namespace qm {

// Steers edit_target() alone; lookups follow the board given to set_board().
std::string PresentationTokens::edit_board;

// The catalogue

namespace {

// Tokens keep a span over these lists, not a copy, so the lists must last as long as the table.
constexpr std::string_view PATTERNS[] = {"none", "grid", "dots", "stripes", "hex", "checker", "waves", "halftone"};
constexpr std::string_view MANA_STYLES[] = {"both", "crystals", "counter"};
constexpr std::string_view FRAME_STYLES[] = {"show", "hide"};
constexpr std::string_view ESSENCE_STYLES[] = {"counter", "crystals"};
constexpr std::string_view SWITCH[] = {"on", "off"};

constexpr Token number(std::string_view group, std::string_view key, double value, double min, double max) {
  return {.key = key, .type = TokenType::number, .group = group, .number = value, .min = min, .max = max};
}
// The limits hold for each item of the list, not for the list as a whole.
constexpr Token list(std::string_view group, std::string_view key, std::array<double, 3> value, double min,
                     double max) {
  return {.key = key, .type = TokenType::list, .group = group, .list = value, .min = min, .max = max};
}
constexpr Token color(std::string_view group, std::string_view key, Color value) {
  return {.key = key, .type = TokenType::color, .group = group, .color = value};
}
// The value is the family without a direction, such as "back"; PresentationTokens::curve() adds
// the direction.
constexpr Token curve(std::string_view group, std::string_view key, std::string_view value) {
  return {.key = key, .type = TokenType::curve, .group = group, .text = value};
}
constexpr Token font(std::string_view group, std::string_view key) {
  return {.key = key, .type = TokenType::font, .group = group};
}
constexpr Token choice(std::string_view group, std::string_view key, std::string_view value,
                       std::span<const std::string_view> options) {
  return {.key = key, .type = TokenType::choice, .group = group, .text = value, .options = options};
}

// Keys must be unique, because the index in token() keeps the last row of a repeated key. Defaults
// do not pass through value_error, so a new row must keep its own limits: "hand.own.scale" starts
// at 0.86 within 0.4 to 1.4, both ends allowed. The cache is built from this same array, so rows
// may be added or moved freely.
constexpr Token TOKENS[] = {
    // fan
    number("fan", "hand.own.scale", 0.86, 0.4, 1.4),
    number("fan", "hand.own.spread", 1.06, 0.2, 2),
    number("fan", "hand.own.tilt", 8, 0, 30),
    number("fan", "hand.own.drop", 16, 0, 80),
    number("fan", "hand.own.band", 236, 80, 420),
    number("fan", "hand.rival.scale", 0.7052, 0.3, 1.4),
    number("fan", "hand.rival.spread", 0.8, 0.2, 2),
    number("fan", "hand.rival.tilt", 8, 0, 30),
    number("fan", "hand.rival.drop", 14, 0, 80),
    number("fan", "hand.rival.band", 160, 40, 320),
    number("fan", "hand.fan.scale", 1.4, 1, 2.5),
    number("fan", "hand.hover.scale", 1.35, 1, 2.5),
    number("fan", "hand.fan.scale_touch", 1.55, 1, 2.5),
    number("fan", "hand.hover.scale_touch", 1.25, 1, 2.5),
    list("fan", "hand.hover.push", {76, 32, 14}, 0, 300),
    number("fan", "hand.hover.push_touch", 1.6, 0, 4),
    number("fan", "hand.pop.time", 0.16, 0, 1),
    number("fan", "hand.settle.time", 0.14, 0, 1),
    number("fan", "hand.fall.time", 0.12, 0, 1),
    curve("fan", "hand.pop.curve", "back"),
    curve("fan", "hand.settle.curve", "quad"),
    curve("fan", "hand.fall.curve", "expo"),
    // board
    number("board", "arena.slot.scale", 1, 0.5, 1),
    number("board", "arena.slot.max", 1.3, 0.6, 2),
    number("board", "arena.card.scale", 1, 0.5, 1.19),
    number("board", "arena.slot.gap", 4, 0, 60),
    number("board", "arena.lane.gap", 10, 2, 60),
    number("board", "arena.lane.pad", 4, 0, 40),
    // look
    color("look", "arena.look.frame.bg", {0.05f, 0.075f, 0.11f}),
    color("look", "arena.look.frame.border", {0.25f, 0.75f, 0.85f, 0.75f}),
    number("look", "arena.look.frame.border_width", 3, 0, 12),
    number("look", "arena.look.frame.radius", 16, 0, 48),
    color("look", "arena.look.frame.glow", {0.2f, 0.8f, 0.9f, 0.18f}),
    color("look", "arena.look.lane.bg", {0.02f, 0.04f, 0.07f, 0.45f}),
    color("look", "arena.look.lane.border", {0.25f, 0.8f, 0.9f, 0.12f}),
    number("look", "arena.look.lane.radius", 10, 0, 40),
    color("look", "arena.look.strip.bg", {0.03f, 0.17f, 0.21f, 0.94f}),
    color("look", "arena.look.strip.border", {0.25f, 0.8f, 0.9f, 0.55f}),
    color("look", "arena.look.divider", {0.25f, 0.8f, 0.9f, 0.5f}),
    choice("look", "arena.look.pattern", "hex", PATTERNS),
    color("look", "arena.look.pattern.color", {0.5f, 0.62f, 1, 0.5f}),
    number("look", "arena.look.pattern.opacity", 0.28, 0, 1),
    number("look", "arena.look.pattern.size", 44, 8, 240),
    // hud
    choice("hud", "hud.own.mana", "both", MANA_STYLES),
    choice("hud", "hud.rival.mana", "both", MANA_STYLES),
    choice("hud", "hud.own.frame", "show", FRAME_STYLES),
    choice("hud", "hud.rival.frame", "show", FRAME_STYLES),
    choice("hud", "hud.own.essence", "counter", ESSENCE_STYLES),
    choice("hud", "hud.rival.essence", "counter", ESSENCE_STYLES),
    number("hud", "objectives.card.scale", 0.66, 0.3, 1.2),
    number("hud", "objectives.gap", 6, 0, 60),
    // colors
    color("colors", "color.bg", {0.045f, 0.04f, 0.095f}),
    color("colors", "color.module_card", {0.38f, 0.85f, 1}),
    color("colors", "color.panel", {0.1f, 0.088f, 0.19f}),
    color("colors", "color.surface", {0.052f, 0.047f, 0.11f}),
    color("colors", "color.panel_light", {0.17f, 0.15f, 0.31f}),
    color("colors", "color.field", {0.03f, 0.03f, 0.06f}),
    color("colors", "color.accent", {0.96f, 0.78f, 0.35f}),
    color("colors", "color.edge", {0.34f, 0.38f, 0.62f}),
    color("colors", "color.text", {0.95f, 0.955f, 1}),
    color("colors", "color.ink", {0.1f, 0.075f, 0.03f}),
    color("colors", "color.muted", {0.63f, 0.65f, 0.8f}),
    color("colors", "color.shadow", {0, 0, 0.03f, 0.55f}),
    color("colors", "color.player", {0.25f, 0.78f, 1}),
    color("colors", "color.reward", {1, 0.52f, 0.78f}),
    color("colors", "color.enemy", {1, 0.36f, 0.48f}),
    color("colors", "color.highlight", {0.32f, 0.95f, 1}),
    color("colors", "color.good", {0.45f, 0.95f, 0.62f}),
    color("colors", "color.equipment", {1, 0.64f, 0.24f}),
    // shape
    number("shape", "radius.control", 9, 0, 40),
    number("shape", "radius.panel", 12, 0, 40),
    number("shape", "radius.modal", 16, 0, 40),
    // type
    number("type", "font.size.title", 64, 8, 120),
    number("type", "font.size.screen_title", 40, 8, 120),
    number("type", "font.size.section_title", 24, 8, 120),
    number("type", "font.size.base", 16, 8, 40),
    font("type", "font.family"),
    // motion
    number("motion", "motion.event.delay", 0.45, 0, 5),
    number("motion", "motion.fly.time", 0.32, 0, 5),
    number("motion", "motion.snap.time", 0.22, 0, 5),
    number("motion", "motion.strike.hold", 0.45, 0, 5),
    number("motion", "motion.turn_down.time", 0.32, 0, 5),
    number("motion", "motion.reveal.delay", 1, 0, 5),
    number("motion", "motion.deploy.delay", 0.75, 0, 5),
    number("motion", "motion.spell.delay", 1.1, 0, 5),
    number("motion", "motion.reprisal.delay", 1.9, 0, 5),
    number("motion", "motion.essence.delay", 0.35, 0, 5),
    number("motion", "motion.aim.delay", 0.4, 0, 5),
    number("motion", "motion.flip.time", 0.9, 0, 5),
    number("motion", "motion.window.delay", 1.4, 0, 5),
    number("motion", "motion.death.delay", 0.9, 0, 5),
    number("motion", "motion.modal.open.time", 0.18, 0, 2),
    number("motion", "motion.modal.close.time", 0.12, 0, 2),
    number("motion", "motion.modal.from_scale", 0.92, 0.3, 1.5),
    curve("motion", "motion.modal.open.curve", "back"),
    curve("motion", "motion.modal.close.curve", "sine"),
    choice("motion", "impact.auto", "on", SWITCH),
    number("motion", "impact.flash", 1, 0, 4),
    number("motion", "impact.zoom", 1, 0, 4),
    number("motion", "impact.chromatic", 1, 0, 4),
    number("motion", "impact.stop", 1, 0, 4),
    number("motion", "impact.shake", 1, 0, 4),
    number("motion", "impact.time", 0.22, 0.02, 1),
    curve("motion", "impact.curve", "quad"),
};

// The resolved values of every token, worked out anew when the document, the breakpoint or the board changes.
struct Shown {
  // The value as JSON, in the form of the document or of default_value(). `text` is filled for
  // tokens of all types, while `number`, `list` and `color` keep their defaults unless the token
  // has that type.
  Json value;
  double number = 0;
  std::string text;
  std::vector<double> list;
  Color color;
};
struct ShownTokens {
  std::string breakpoint = std::string(PresentationFile::BASE), board;
  // Empty means not worked out yet; whoever changes what the values depend on must clear it.
  std::vector<Shown> shown;
};
ShownTokens& tokens() {
  static ShownTokens one;
  // Registers the reset once, on the first call. The document has a callback of its own, but that
  // one does not know this cache, which would go on showing the old values.
  static const bool registered = (on_reset([] { PresentationTokens::reset(); }), true);
  (void)registered;
  return one;
}

PresentationDocument& token_document() {
  static PresentationDocument one(PresentationTokens::PATH, PresentationTokens::FORMAT, PresentationTokens::VERSION,
                                  PresentationTokens::value_error);
  return one;
}

// The # is optional: "#fa0" and "ffaa00" pass, "#12345" fails because five digits fit no form.
bool is_hex_color(std::string_view text) {
  if (starts_with(text, "#")) text.remove_prefix(1);
  const size_t digits = text.size();
  return (digits == 3 || digits == 4 || digits == 6 || digits == 8) &&
         text.find_first_not_of("0123456789abcdefABCDEF") == std::string_view::npos;
}

// A path inside the game's data folder whose file begins like a font.
bool is_font_path(const std::string& path) {
  // The path must not be empty, since front() needs a character; value_error tests for that first.
  // Whole parts are compared with "..", so "fonts/a..b.ttf" passes and "fonts/../b.ttf" does not.
  if (path.front() == '/' || path.find('\\') != std::string::npos || path.find(':') != std::string::npos ||
      contains(split(path, "/"), std::string("..")))
    return false;
  std::string content;
  // A file that cannot be read makes the entry invalid, so a font must be in place before the
  // document that names it is loaded.
  if (!read_file(data_path(path), content)) return false;
  const std::string_view start = std::string_view(content).substr(0, 4);
  using namespace std::string_view_literals;
  // The sv suffix keeps the zero bytes; as a plain literal the text would end at the first of
  // them. A file shorter than four bytes matches none of these.
  return start == "\0\1\0\0"sv || start == "OTTO" || start == "true" || start == "ttcf" || start == "wOFF" ||
         start == "wOF2";
}

// A colour becomes an array of its four components, unlike the hex string that a document uses.
// Curves, choices and fonts share the last case.
Json default_value(const Token& token) {
  switch (token.type) {
    case TokenType::number: return token.number;
    case TokenType::list: return token.list;
    case TokenType::color: return Json::array({token.color.r, token.color.g, token.color.b, token.color.a});
    default: return token.text;
  }
}

Shown shown_value(const Token& token) {
  const Json* override_ =
      PresentationFile::overriding(token_document().data(), token.key, tokens().breakpoint, tokens().board);
  Shown shown;
  shown.value = override_ ? *override_ : default_value(token);
  // Strings are taken as they are, without the quotes that canonical_json would add.
  shown.text = shown.value.is_string() ? shown.value.get<std::string>() : canonical_json(shown.value);
  if (token.type == TokenType::number) shown.number = shown.value.get<double>();
  if (token.type == TokenType::list) shown.list = shown.value.get<std::vector<double>>();
  // A default colour is copied from the token, because its text is the array from default_value()
  // and not a hex string to parse.
  if (token.type == TokenType::color) shown.color = override_ ? Color::hex(shown.text) : token.color;
  return shown;
}

const Shown& shown(std::string_view key) {
  auto& values = tokens().shown;
  // Fills the whole cache at once. shown_value() reads the breakpoint and the board from the same
  // object, so both must be set before the cache is cleared and filled again.
  if (values.empty())
    for (const Token& token : TOKENS) values.push_back(shown_value(token));
  const Token* token = PresentationTokens::token(key);
  // token() points into TOKENS and the cache has the same order, so the distance from the start is
  // the index: "hand.own.spread", the second row, gives 1.
  if (token) return values[token - TOKENS];
  QM_ERROR("Unknown presentation token: " + std::string(key));
  // Static, so that the getters can return references into it. An unknown key thus reads as 0, an
  // empty text or an empty list.
  static const Shown nothing;
  return nothing;
}

// Both limits are allowed values. value_error also calls this for the single items of a list.
std::string number_error(const Token& token, const Json& value) {
  if (!value.is_number()) return "must be a number";
  const double number = value.get<double>();
  if (number >= token.min && number <= token.max) return "";
  return fill("%s is outside %s..%s", {canonical_json(value), canonical_json(token.min), canonical_json(token.max)});
}

std::string option_error(std::span<const std::string_view> options, const Json& value) {
  if (value.is_string() && contains(options, value.get_ref<const std::string&>())) return "";
  return fill("must be one of %s", {join({options.begin(), options.end()}, ", ")});
}

}  // namespace

// A view of the table, not a copy: the pointers that token() returns lie within it.
const std::span<const Token> PresentationTokens::CATALOG = TOKENS;

const Token* PresentationTokens::token(std::string_view key) {
  // Built on the first call. Its keys are views of the texts in the table, which outlives it.
  static const auto index = [] {
    std::unordered_map<std::string_view, const Token*> tokens;
    for (const Token& token : TOKENS) tokens[token.key] = &token;
    return tokens;
  }();
  const auto found = index.find(key);
  return found == index.end() ? nullptr : found->second;
}

// Lookups

double PresentationTokens::num(std::string_view key) { return shown(key).number; }
// This and the other references point into the cache and last until the breakpoint, the board or
// the document changes; copy what has to live longer. Asking for the wrong type is no error:
// list() of a number token is empty.
const std::string& PresentationTokens::text(std::string_view key) { return shown(key).text; }
const std::vector<double>& PresentationTokens::list(std::string_view key) { return shown(key).list; }
Color PresentationTokens::color(std::string_view key) { return shown(key).color; }
const Json& PresentationTokens::value(std::string_view key) { return shown(key).value; }

std::string PresentationTokens::curve(std::string_view key, std::string_view direction) {
  const std::string& family = text(key);
  // "hand.pop.curve" with the direction "out" gives "back_out" by default. "linear" stays bare,
  // with or without a direction.
  return direction.empty() || family == "linear" ? family : family + "_" + std::string(direction);
}

// Works on the document it is given, not the loaded one, and does not check the value it finds. A
// key outside the catalogue falls back to a null value.
PresentationFile::Resolution PresentationTokens::resolve(const Json& document, std::string_view key,
                                                         std::string_view breakpoint, std::string_view board) {
  const Token* entry = token(key);
  return PresentationFile::resolve(document, key, breakpoint, entry ? default_value(*entry) : Json(), board);
}

// What the window and the match show now

const std::string& PresentationTokens::breakpoint_name() { return tokens().breakpoint; }
void PresentationTokens::set_breakpoint(std::string_view name) {
  // An unknown name falls back to "desktop", so the stored breakpoint is one of those in CHAINS.
  tokens().breakpoint = PresentationFile::is_breakpoint(name) ? name : BASE;
  tokens().shown.clear();
}

const std::string& PresentationTokens::board_name() { return tokens().board; }
// The id is not checked. One without a section in the document finds nothing there, and the lookup
// goes on to the breakpoint and the base.
void PresentationTokens::set_board(std::string_view id) {
  tokens().board = id;
  tokens().shown.clear();
}

// Has the same form as the source of a Resolution, "board:ID" or the name of a breakpoint, so the
// two can be compared.
std::string PresentationTokens::edit_target() { return edit_board.empty() ? breakpoint_name() : "board:" + edit_board; }

// The document

std::string PresentationTokens::value_error(const std::string& key, const Json& value) {
  const Token* entry = token(key);
  if (!entry) return "unknown token";
  switch (entry->type) {
    case TokenType::number: return number_error(*entry, value);
    case TokenType::list:
      // The default sets the length: "hand.hover.push" has three items, so an override needs three
      // as well.
      if (!value.is_array() || value.size() != entry->list.size())
        return fill("must be a list of %d numbers", {entry->list.size()});
      for (const Json& item : value)
        if (std::string problem = number_error(*entry, item); !problem.empty()) return problem;
      return "";
    case TokenType::color:
      return value.is_string() && is_hex_color(value.get_ref<const std::string&>())
                 ? ""
                 : "must be a colour such as #rrggbb or #rrggbbaa";
    case TokenType::curve: return option_error(CURVES, value);
    case TokenType::choice: return option_error(entry->options, value);
    case TokenType::font:
      // The empty text is let through before is_font_path(), which cannot take it.
      return value.is_string() && (value == "" || is_font_path(value.get<std::string>()))
                 ? ""
                 : "must be empty or the path of a font";
  }
  return "";
}

void PresentationTokens::load_file(const std::string& path) {
  // The document changes first and the cache is cleared after it, so the next lookup works from
  // the new entries.
  token_document().load_file(path);
  tokens().shown.clear();
}

void PresentationTokens::use(const Json& data) {
  token_document().use(data);
  tokens().shown.clear();
}

void PresentationTokens::reset() {
  token_document().reset();
  // Brings back "desktop" and no board, and empties the cache. The document is unloaded as well,
  // so the next lookup reads the file again.
  tokens() = {};
  edit_board.clear();
}

// Does not load anything: before the first lookup, load_file() or use() the list is empty.
const std::vector<std::string>& PresentationTokens::problems() { return token_document().problems(); }
// Judges a document by the same rules as loading does, but leaves the loaded one and the cache as
// they are.
std::vector<std::string> PresentationTokens::validate(const Json& data) {
  return PresentationFile::validate_sections(data, value_error);
}

}  // namespace qm
