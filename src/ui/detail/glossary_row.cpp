#include "ui/detail/glossary_row.h"

#include <algorithm>
#include <map>

#include "core/catalogue/card_db.h"
#include "core/catalogue/card_sets.h"
#include "core/texts/explain.h"
#include "scene/stage.h"
#include "ui/cards/art_variant.h"
#include "ui/toolkit/lit_style.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color NIGHT = Color::hex("140b22");
constexpr float COIN = 64;

// Light in the word's colour that ends in the dark, and a line of it below.
class WordGround : public Style {
 public:
  explicit WordGround(Color color) : _color(color) { content = {16, 12, 0, 12}; }
  void draw(Canvas& canvas, const Rect& rect) const override {
    constexpr float REACH = 620, LIGHT = 0.125f, LINE = 0.45f, LINE_END = 0.12f;
    const auto band = [&canvas](const Rect& box, Color from, Color to) {
      const Vec2 right{box.size.x, 0};
      canvas.polygon({box.position, box.position + right, box.position + box.size, box.position + box.size - right},
                     {from, to, to, from});
    };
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
  static const Witnesses ALL = [] {
    Witnesses found;
    for (const bool units : {true, false})  // these have eyes
      for (CardRef card : CardSets::pool(CardDB::load_cards()))
        if (card->is_unit() == units)
          for (const std::string& term : Explain::keys_for_card(card)) found.emplace(term, card);
    return found;
  }();
  return ALL;
}

// Where a card's picture has its eyes, or what stands for them, as a share of its height.
float eyes_of(std::string_view card) {
  constexpr float USUAL = 0.3f;
  constexpr std::pair<std::string_view, float> OTHERS[] = {
      {"Arc Colossus", 0.15f},    {"Dread Visage", 0.44f}, {"Ember Spark", 0.42f}, {"Frost Spirit", 0.46f},
      {"Hive Scout", 0.44f},      {"Hush", 0.4f},          {"Lance Rider", 0.21f}, {"Mark the Quarry", 0.36f},
      {"Marked for Ruin", 0.39f}, {"Pale Wisp", 0.54f},    {"Thunder Stun", 0.4f}};
  for (const auto& [name, height] : OTHERS)
    if (name == card) return height;
  return USUAL;
}

}  // namespace

// A strip of the card's picture at the height of its eyes, out of the dark on its left.
class GlossaryRow::Eyes : public Control {
 public:
  static constexpr float WIDTH = 282, FADE_FROM = 0.08f, FADE_TO = 0.52f;

  explicit Eyes(CardRef card) : _card(card) {
    pointer = Pointer::ignore;
    set_minimum({WIDTH, 0});
    fit(Fit::end, Fit::fill);
  }
  bool load() {
    if (_asked || !shown() || !global_rect().overlaps({{}, Stage::get().size()})) return false;
    _asked = true;
    _show();
    if (!_picture) ArtVariant::when_ready(_card, *this, [this](const std::string&) { _show(); });
    return true;
  }
  void draw(Canvas& canvas) override {
    if (!_picture) return;
    const Vec2 picture = _picture->size();
    const float share = std::min(1.0f, size().y / size().x * picture.x / picture.y);
    const float top = std::clamp(eyes_of(_card->name) - share / 2, 0.0f, 1 - share);
    const auto band = [&](float from, float to, float alpha) {
      const auto at = [&](float x, float y, float strength) {
        return Vertex{size() * Vec2(x, y), {x, top + share * y}, Color(1, 1, 1, strength)};
      };
      const Vertex a = at(from, 0, alpha), b = at(to, 0, 1), c = at(to, 1, 1), d = at(from, 1, alpha);
      canvas.triangles({a, b, c, a, c, d}, _picture);
    };
    band(FADE_FROM, FADE_TO, 0);
    band(FADE_TO, 1, 1);
  }

 private:
  void _show() {
    _picture = ArtVariant::load_texture(ArtVariant::art_path(_card));
    redraw();
  }
  const CardRef _card;
  TextureRef _picture;
  bool _asked = false;
};

GlossaryRow::GlossaryRow(const Glossary::Entry& entry) : Panel(std::make_shared<WordGround>(entry.color)) {
  constexpr float GAP = 22;
  name = Explain::key(entry.section, entry.id);
  pointer = Pointer::pass;
  set_minimum({0, HEIGHT});
  const CardRef card = witness(entry);
  if (card) {
    auto& strip = add<Margin>(Sides(0, -12, 0, -11));  // as high as the row, but for its line
    strip.pointer = Pointer::ignore;
    _eyes = &strip.add<Eyes>(card);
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
  line.add<Spacer>(Vec2(card ? Eyes::WIDTH * (1 - Eyes::FADE_FROM * 2) : GAP, 0));
}

bool GlossaryRow::load_picture() { return _eyes && _eyes->load(); }

CardRef GlossaryRow::witness(const Glossary::Entry& entry) {
  if (entry.section == "equipment") return CardDB::equipment_named(entry.id);
  if (entry.section != "keywords" && entry.section != "mechanics" && entry.section != "statuses") return nullptr;
  for (const std::string_view section : {std::string_view(entry.section), std::string_view("keywords")})  // as some are
    if (const auto found = witnesses().find(Explain::key(section, entry.id)); found != witnesses().end())
      return found->second;
  return nullptr;
}

}  // namespace qm
