#include "ui/hud/card_pile.h"

#include "cardkit/kit_card.h"
#include "core/i18n.h"
#include "core/player/cosmetics.h"
#include "core/texts/text_colors.h"
#include "ui/cards/card_back_view.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/card_view.h"
#include "ui/cards/explain_popup.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

const Vec2 TOP_CARD = CardPile::LAYER_STEP * static_cast<float>(CardPile::MAX_LAYERS);  // its top left corner

// Only the picture: a name would lie under the number of cards, and the card's own numbers are too small to read.
std::unique_ptr<CardView> picture_of(CardRef card) {
  auto view = CardView::ghost_of(card, {.art_only = true, .face_sway = CardFaceLab::SWAY_CALM});
  for (CardFaceLab* face : view->faces())
    face->loaded.connect([face] {
      face->lab()->show_title(false);
      for (const char* number : {"cost", "attack", "health"}) face->lab()->erase_info(number);
    });
  return view;
}

}  // namespace

Vec2 CardPile::card_size() { return CardView::SIZE * CARD_SCALE; }
Vec2 CardPile::pile_size() { return card_size() + TOP_CARD; }
int CardPile::layers(int count) { return count <= 1 ? 0 : std::min((count + 1) / 2, MAX_LAYERS); }

CardPile::CardPile(Kind kind_) : CardPile(kind_, UITheme::MUTED) {}

CardPile::CardPile(Kind kind_, Color accent) : kind(kind_), _accent(accent) {
  set_minimum(pile_size());
  set_size(pile_size());
  _count = &add<Label>();
  _count->pointer = Pointer::ignore;
  _count->set_rect({{TOP_CARD.x, card_size().y - 28}, {card_size().x, 24}});
  _count->set_align(Align::center, Align::center);
  if (const FontRef font = GlyphFonts::display_font()) _count->override_font("font", font);
  _count->override_font_size("font_size", 15);
  _count->override_color("outline_color", {0, 0, 0, 0.9f});
  _count->override_number("outline_size", 5);
  set_clickable(kind == GRAVEYARD);
  _rebuild();
}

// Showing

void CardPile::set_deck(int cards, int fatigue_) {
  kind = DECK;
  if (fatigue_ != fatigue) fatigue = fatigue_, _rebuild();
  _show(std::max(cards, 0), no_card());
}

void CardPile::set_graveyard(const Cards& cards) {
  kind = GRAVEYARD;
  _show(static_cast<int>(cards.size()), cards.empty() ? no_card() : cards.back());
}

void CardPile::set_back(std::string_view id) {
  const std::string valid = Cosmetics::sanitize_card_back(std::string(id));
  if (valid == back_id) return;
  back_id = valid;
  if (kind == DECK) _rebuild();
}

void CardPile::set_large(float share) {
  constexpr float NUMBER = 25;  // at the usual size of a unit
  const float scale = share > 0 ? share : 1;
  set_minimum(pile_size() * scale);
  set_scale({scale, scale});
  _count->override_font_size("font_size", share > 0 ? std::round(NUMBER / scale) : 15);
  const float high = share > 0 ? 34 : 24, foot = share > 0 ? 0 : 4;
  _count->set_rect({{TOP_CARD.x, card_size().y + TOP_CARD.y * (share > 0) - high - foot}, {card_size().x, high}});
}

void CardPile::_show(int cards, CardRef top) {
  if (cards == count && top->name == top_card->name && top->empty() == top_card->empty() && _top) return;
  count = cards;
  top_card = top;
  _rebuild();
}

void CardPile::_rebuild() {
  if (_top) _top->free_later();
  _top = nullptr;
  if (kind == DECK && count > 0) {
    CardBackView& back = add<CardBackView>();
    back.setup(back_id, true, _accent);
    back.set_size(CardView::SIZE);
    _top = &back;
  } else if (kind == GRAVEYARD && !top_card->empty()) {
    _top = &adopt(picture_of(top_card));
  }
  if (_top) {
    _top->set_scale({CARD_SCALE, CARD_SCALE});
    _top->set_position(TOP_CARD);
    _top->set_pointer_below(Pointer::ignore);
    _top->move_to(0);
  }

  const bool exhausted = kind == DECK && count == 0;
  _count->set_text(exhausted ? fill("-%d", {fatigue + 1}) : std::to_string(count));
  _count->override_color("font_color", exhausted ? TextColors::color("damage") : UITheme::TEXT);
  const std::string tip = exhausted      ? tr("battle.pile_deck_empty_n", fatigue + 1)
                          : kind == DECK ? tr("battle.pile_deck_n", count)
                                         : tr("battle.pile_graveyard_n", count);
  ExplainPopup::attach(*this, kind == DECK ? "battle:deck" : "battle:graveyard", tip, false);
  redraw();
  changed();
}

void CardPile::draw(Canvas& canvas) {
  const Polygon outline = CardFrame::pentagon(card_size(), side);
  const auto draw_card = [&](Vec2 at, Color fill, Color edge) {
    canvas.transform(Transform2D::moved(at));
    canvas.polygon(outline, fill);
    canvas.polyline(outline, edge, 1.5f, true);
  };
  if (count == 0) return draw_card(TOP_CARD, {0, 0, 0, 0.18f}, _accent.with_alpha(0.35f));
  if (kind == GRAVEYARD) return;
  const Color base = Cosmetics::back_spec(back_id).base;
  for (int layer = layers(count); layer > 0; --layer)
    draw_card(TOP_CARD - LAYER_STEP * static_cast<float>(layer),
              base.lightened(0.04f * static_cast<float>(layer % 3)).darkened(0.1f), _accent.darkened(0.3f));
}

// Clicks

void CardPile::set_clickable(bool on) {
  clickable = on;
  pointer = on ? Pointer::stop : Pointer::pass;
  cursor = on ? Cursor::hand : Cursor::arrow;
}

void CardPile::input(InputEvent& event) {
  if (!event.left_release() || !hit(event.position)) return;
  event.take();
  activate();
}

void CardPile::activate() {
  if (clickable)
    pressed();
  else
    ExplainPopup::open(kind == DECK ? "battle:deck" : "battle:graveyard", this);
}

Vec2 CardPile::top_centre() const { return to_global(TOP_CARD + card_size() / 2); }

}  // namespace qm
