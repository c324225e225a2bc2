#include "ui/detail/choice_card.h"

#include "cardkit/livery.h"
#include "ui/cards/card_figure.h"
#include "ui/toolkit/panel_art.h"

namespace qm {

namespace {

constexpr Sides INSIDE{6, 10, 6, 10};
constexpr float RAIL = 0.985f;  // of the card's height

StyleRef no_frame() {
  static const StyleRef style = [] {
    auto made = std::make_shared<EmptyStyle>();
    made->content = INSIDE;
    return made;
  }();
  return style;
}

}  // namespace

ChoiceCard::ChoiceCard(CardRef card, float scale, float width, const std::optional<Look>& look)
    : Panel(no_frame()), _card(card) {
  pointer = Pointer::pass;
  _country = &add<Control>();
  _country->pointer = Pointer::ignore;
  _country->clip = Clip::rect;
  _country->hide();
  _lines = &add<Column>(5.0f);
  _lines->set_minimum({width, 0});
  _cell = &_lines->add<CardCell>(scale);
  _cell->fit(Fit::center, Fit::begin);
  _cell->card().art_face = _cell->card().art_only = true;
  _cell->card().look = look;
  _cell->show_card(card);
}

void ChoiceCard::set_chosen(bool on) {
  if (_chosen == on) return;
  _chosen = on;
  override_style("panel", on ? PanelArt::style("panel", "gold", "normal", INSIDE) : no_frame());
  _country->set_visible(on);
  if (!on || !_country->children().empty()) return;
  auto& ground = _country->add<CardFigure>(_card, CardFigure::Layer::ground);
  ground.tint = {0.45f, 0.45f, 0.45f};
  _country->on_resized.connect(
      [this, &ground] { ground.set_width(std::max(_country->size().x, _country->size().y / CardFigure::RATIO)); });
}

void ChoiceCard::draw(Canvas& canvas) {
  Panel::draw(canvas);
  if (_chosen) return;
  constexpr std::pair<float, Color> LINES[] = {
      {1, Livery::CUT}, {1, Color::hex("efd499").with_alpha(0.5f)}, {2, Color::hex("785c30").with_alpha(0.5f)}};
  float y = std::round(INSIDE.top + _cell->custom_minimum().y * RAIL);
  for (const auto& [height, color] : LINES) {
    canvas.rect({-5, y, size().x + 10, height}, color);
    y += height;
  }
}

}  // namespace qm
