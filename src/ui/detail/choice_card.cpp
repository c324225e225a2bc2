#include "ui/detail/choice_card.h"

#include "cardkit/livery.h"
#include "ui/cards/card_figure.h"
#include "ui/cards/rail.h"
#include "ui/toolkit/palette.h"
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
  _cell->show_card(card, {.art_only = true, .look = look});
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
  draw_quiet_rail(canvas, {-5, INSIDE.top + _cell->custom_minimum().y * RAIL}, size().x + 10, false);
}

}  // namespace qm
