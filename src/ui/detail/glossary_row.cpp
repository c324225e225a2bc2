/*
 * Builds one glossary term as a row: a coin, two texts and, if some card has the term, a strip
 * with that card's eyes. The card comes from a table of terms that is filled once from the whole
 * card pool and shared by all rows. The strip is made at once, but its picture waits for
 * load_picture(), which keeps building a long list quick.
 */
#include "ui/detail/glossary_row.h"

#include <algorithm>
#include <map>

#include "core/catalogue/card_db.h"
#include "core/catalogue/card_sets.h"
#include "core/texts/explain.h"
#include "ui/detail/card_eyes.h"
#include "ui/toolkit/lit_style.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color NIGHT = Color::hex("140b22");
constexpr float COIN = 64;

// Light in the term's color that fades into the dark, over a line in the same color
class WordGround : public Style {
 public:
  explicit WordGround(Color color) : _color(color) { content = {16, 12, 0, 12}; }
  void draw(Canvas& canvas, const Rect& rect) const override {
    constexpr float REACH = 620, LIGHT = 0.125f, LINE = 0.45f, LINE_END = 0.12f;
    const auto band = [&canvas](const Rect& box, Color from, Color to) {
      const Vec2 right{box.size.x, 0};
      // The corners run clockwise from the top left, so {from, to, to, from} colors the left edge
      // with one and the right edge with the other.
      canvas.polygon({box.position, box.position + right, box.position + box.size, box.position + box.size - right},
                     {from, to, to, from});
    };
    // In a row 900 wide the light ends at 620; in one 500 wide the whole fade is squeezed into
    // 500.
    band({rect.position, {std::min(REACH, rect.size.x), rect.size.y}}, _color.with_alpha(LIGHT), _color.with_alpha(0));
    band({{rect.left(), rect.bottom() - 1}, {rect.size.x, 1}}, _color.with_alpha(LINE), _color.with_alpha(LINE_END));
  }
  std::shared_ptr<Style> copy() const override { return std::make_shared<WordGround>(*this); }

 private:
  Color _color;
};

std::unique_ptr<Control> coin(const Glossary::Entry& entry) {
  auto style = std::make_shared<LitStyle>(LitStyle::Shape::disc);
  style->fill = entry.color.mixed(NIGHT, 0.72f);
  style->border_color = entry.color.lightened(0.25f);
  style->border = 3;
  style->radius = COIN / 2;
  style->shadow_color = UITheme::SHADOW;
  style->shadow_size = 5;
  auto made = std::make_unique<Panel>(style);
  made->set_minimum({COIN, COIN});
  made->fit(Fit::center, Fit::center);
  auto& sign = made->adopt(UITheme::text_label(entry.symbol.empty() ? "·" : entry.symbol, 30, entry.color));
  sign.set_align(Align::center, Align::center);
  return made;
}

using Witnesses = std::map<std::string, CardRef, std::less<>>;

const Witnesses& witnesses() {
  // Filled on the first call and then kept. emplace() leaves an existing key alone, so the first
  // card found for a term stays: a unit before any other card, then by the order of the pool.
  static const Witnesses ALL = [] {
    Witnesses found;
    for (const bool units : {true, false})  // units first: they have eyes
      for (CardRef card : CardSets::pool(CardDB::load_cards()))
        if (card->is_unit() == units)
          for (const std::string& term : Explain::keys_for_card(card)) found.emplace(term, card);
    return found;
  }();
  return ALL;
}

}  // namespace

GlossaryRow::GlossaryRow(const Glossary::Entry& entry) : Panel(std::make_shared<WordGround>(entry.color)) {
  constexpr float GAP = 22;
  // GlossaryScreen filters and finds its rows by this name, so both must form it with
  // Explain::key().
  name = Explain::key(entry.section, entry.id);
  pointer = Pointer::pass;
  set_minimum({0, HEIGHT});
  const CardRef card = witness(entry);
  if (card) {
    auto& strip = add<Margin>(Sides(0, -12, 0, -11));  // as high as the row, without its line
    strip.pointer = Pointer::ignore;
    _eyes = &strip.add<CardEyes>(card);
  }
  auto& line = add<Row>(GAP);
  line.adopt(coin(entry));
  auto& texts = line.add<Column>(2.0f);
  texts.expand(true, false).fit(Fit::fill, Fit::center);
  for (auto& text : {&texts.adopt(UITheme::text_label(entry.title, 24, entry.color, 800)),
                     &texts.adopt(UITheme::text_label(entry.body, 19, UITheme::TEXT))}) {
    text->set_wrap(Wrap::words);
    text->set_minimum({100, 0});
  }
  // Keeps the texts off the eyes: the room is the strip's width less twice its FADE_FROM share, so
  // they may only reach into the margin of the strip.
  line.add<Spacer>(Vec2(card ? CardEyes::WIDTH * (1 - CardEyes::FADE_FROM * 2) : GAP, 0));
}

// Also false for a row without eyes, so the caller simply goes on to the next row.
bool GlossaryRow::load_picture() { return _eyes && _eyes->load(); }

CardRef GlossaryRow::witness(const Glossary::Entry& entry) {
  if (entry.section == "equipment") return CardDB::equipment_named(entry.id);
  if (entry.section != "keywords" && entry.section != "mechanics" && entry.section != "statuses") return nullptr;
  // The term's own section is tried first. A status that the cards list under keywords is then
  // found by the second key.
  for (const std::string_view section : {std::string_view(entry.section), std::string_view("keywords")})  // as some are
    if (const auto found = witnesses().find(Explain::key(section, entry.id)); found != witnesses().end())
      return found->second;
  return nullptr;
}

}  // namespace qm
