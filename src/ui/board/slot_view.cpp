#include "ui/board/slot_view.h"

#include <algorithm>

#include "base/text.h"
#include "core/texts/text_colors.h"
#include "ui/board/slot_parts.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/keyword_layers.h"
#include "ui/hud/charge_bar_view.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/stat_layout.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color OWN_LINE{0.4f, 0.72f, 0.96f, 0.76f}, RIVAL_LINE{0.95f, 0.5f, 0.58f, 0.76f};
constexpr Color CUT{0, 0, 0.02f, 0.65f};
constexpr int NOTES_WEIGHT = 600;

// Background of the small text on a card: dark, fading out to both sides
class NotesStyle : public Style {
 public:
  NotesStyle() { content = {8, 3, 8, 3}; }
  void draw(Canvas& canvas, const Rect& rect) const override {
    constexpr Color DARK{0.012f, 0.01f, 0.03f, 0.74f};
    const float fade = std::min(10.0f, rect.size.x / 3);
    const float ends[] = {rect.left(), rect.left() + fade, rect.right() - fade, rect.right()};
    for (int i = 0; i < 3; ++i) {
      const Color left = DARK.with_alpha(i == 0 ? 0 : DARK.a), right = DARK.with_alpha(i == 2 ? 0 : DARK.a);
      canvas.quad({Vertex{{ends[i], rect.top()}, {}, left}, Vertex{{ends[i + 1], rect.top()}, {}, right},
                   Vertex{{ends[i + 1], rect.bottom()}, {}, right}, Vertex{{ends[i], rect.bottom()}, {}, left}},
                  nullptr);
    }
  }
  std::shared_ptr<Style> copy() const override { return std::make_shared<NotesStyle>(*this); }
};

// Resets the anchors, since many parts cover their parent by default.
void put(Control& part, const Rect& place) {
  part.set_anchors(0, 0, 0, 0);
  part.set_rect(place);
}

std::unique_ptr<Label> text_label(float size, Color color) {
  auto label = std::make_unique<Label>();
  label->pointer = Pointer::ignore;
  label->set_align(Align::center, Align::center);
  label->set_clip_text(true);
  label->override_font_size("font_size", size);
  label->override_color("font_color", color);
  label->override_color("outline_color", {0, 0, 0, 0.9f});
  label->override_number("outline_size", 5);
  return label;
}

}  // namespace

// ----- The outline of a slot without a card, and the layer of all small things

class SlotView::Overlay : public Control {
 public:
  explicit Overlay(SlotView& slot) : _slot(slot) {
    name = "Overlay";
    pointer = Pointer::pass;
    cover();
  }
  bool hit(Vec2) const override { return false; }  // its children may take the pointer

  void draw(Canvas& canvas) override {
    const SlotState state = _slot._parts->content.state;
    if (_slot.overlay_only || state == SlotState::unit || state == SlotState::placed) return;
    const Polygon card = _slot.card_polygon();
    if (_slot._valid) {
      canvas.polyline(card, UITheme::GOOD.with_alpha(0.22f), 9, true);
      canvas.polyline(card, UITheme::GOOD, 4, true);
    } else if (state == SlotState::empty) {
      canvas.polyline(card, CUT, 4.4f, true);
      canvas.polyline(card, _slot.is_own ? OWN_LINE : RIVAL_LINE, 2.1f, true);
      canvas.polyline(_slot.polygon_scaled(card, 0.945f), {1, 1, 1, 0.12f}, 1.4f, true);
    }
  }

 private:
  SlotView& _slot;
};

// ----- Building

SlotView::SlotView() : _parts(std::make_unique<Parts>()) {
  Parts& parts = *_parts;
  set_minimum(_cell_size);
  fit(Fit::center, Fit::center);
  parts.ground = &add<Ground>(*this);
  if (Fx::shaders_on()) parts.glow = &add<PentagonGlow>();  // the stones of the face stay clear of it
  parts.face_holder = &add<Control>();
  parts.face_holder->pointer = Pointer::ignore;
  parts.face_holder->cover();
  parts.keywords = &adopt(KeywordLayers::make());
  parts.keywords->pointer = Pointer::ignore;
  parts.overlay = &add<Overlay>(*this);

  Control& over = *parts.overlay;
  parts.marker = &over.add<SlotMarker>();
  parts.name = &over.adopt(text_label(13, UITheme::TEXT));
  parts.hint = &over.adopt(text_label(HINT_SIZE, {1, 1, 1, 0.8f}));
  parts.notes_box = &over.add<Panel>(std::make_shared<NotesStyle>());
  parts.notes = &parts.notes_box->add<RichText>();
  parts.notes->set_align(Align::center);
  if (const FontRef font = GlyphFonts::display_font(NOTES_WEIGHT)) parts.notes->override_font("bold_font", font);
  parts.notes_box->set_pointer_below(Pointer::ignore);
  parts.live = &over.add<Column>(2.0f);
  for (ModuleHit*& hit : parts.modules) hit = &over.add<ModuleHit>();
  const auto add_badge = [&](const char* term) {
    auto& badge = over.add<Control>();
    ExplainPopup::attach(badge, term);
    return &badge;
  };
  parts.atk = add_badge("battle:attack");
  parts.hp = add_badge("battle:health");
  parts.shield = add_badge("statuses:shield");
  for (Control* part : {static_cast<Control*>(parts.notes_box), static_cast<Control*>(parts.live), parts.atk, parts.hp,
                        parts.shield, static_cast<Control*>(parts.modules[0]), static_cast<Control*>(parts.modules[1]),
                        static_cast<Control*>(parts.name), static_cast<Control*>(parts.hint)})
    part->hide();

  const auto hover = [this](bool on) {
    return [this, on] {
      _hover = on;
      _update_glow();
      _hover_face();
    };
  };
  on_pointer_entered.connect(hover(true));
  on_pointer_left.connect(hover(false));
}

SlotView::~SlotView() = default;

void SlotView::entered() {
  if (_parts->glow) _parts->glow->side = is_own ? 0 : 1;
  if (overlay_only)  // its picture will be tilted, where thin letters fade
    if (const FontRef font = GlyphFonts::display_font()) _parts->notes->override_font("normal_font", font);
  _place_parts();
}

void SlotView::set_cell_size(Vec2 cell) {
  _cell_size = cell;
  set_minimum(cell);
}

void SlotView::set_card_scale(float factor) {
  // On phones the numbers lie within the card.
  const float now = (TouchKit::is_phone() ? 1 : CardFaceLab::OVERHANG_INSET) * factor;
  if (now == _inset) return;
  _inset = now;
  if (in_tree()) resized();
}

void SlotView::set_back(std::string_view id) {
  if (id == back_id) return;
  back_id = id;
  _sync_back();
}

void SlotView::set_mirrored(bool on) {
  _mirrored = on;
  if (_parts->face) _parts->face->set_paused(on);
}

void SlotView::resized() {
  _place_parts();
  _fit_notes();
  _sync_face();
  _sync_modules();
  _sync_back();
  _fit_keywords();
}

Rect SlotView::_face_rect() const {
  const Vec2 whole = _whole_box(), box = whole * _inset;
  return {(whole - box) / 2, box};
}

// Places everything where the card's picture has room for it.
void SlotView::_place_parts() {
  constexpr float NOTES_AT = 25.5f, LIVE_LEFT = 9, LIVE_FOOT = 102.5f, CHIP_FOOT = 113;  // in units of the card
  Parts& parts = *_parts;
  const Rect face = _face_rect();
  const float text = std::max(1.0f, _whole_box().y / SIZE.y);
  const auto at = [&](float x, float y) { return face.position + CardGeometry::unit_to_box({x, y}, face.size); };
  if (parts.glow) put(*parts.glow, face);
  put(*parts.keywords, face);

  const float notes = at(0, NOTES_AT).y;
  parts.notes_box->set_anchors(0.5f, 0, 0.5f, 0);
  parts.notes_box->set_grow(Grow::both, Grow::end);
  parts.notes_box->set_offsets(0, notes, 0, notes);
  const float note = TouchKit::is_phone() ? TouchKit::PHONE_TEXT : std::round(11 * text);
  for (const char* size : {"normal_font_size", "bold_font_size"}) parts.notes->override_font_size(size, note);

  const Vec2 left = at(LIVE_LEFT, LIVE_FOOT), right = at(100 - LIVE_LEFT, LIVE_FOOT);
  parts.live->set_anchors(0, 0, 0, 0);
  parts.live->set_grow(Grow::end, Grow::begin);
  parts.live->set_offsets(left.x, left.y, right.x, right.y);

  const Vec2 attack = at(CardFaceLab::PANEL[5].x, CardFaceLab::PANEL[5].y),
             health = at(CardFaceLab::PANEL[3].x, CardFaceLab::PANEL[3].y);
  const Vec2 badge{BADGE * text, BADGE * text};
  parts.atk->set_rect({attack - badge / 2, badge});
  parts.hp->set_rect({health - badge / 2, badge});
  parts.shield->set_rect(StatLayout::shield_rect(parts.hp->rect(), SHIELD_BADGE * text));

  const float line = 24 * text, shoulder = at(0, 24).y;
  parts.name->set_rect({at(8, 0).x, shoulder, at(92, 0).x - at(8, 0).x, line});
  parts.name->override_font_size("font_size", std::round(13 * text));
  parts.hint->set_rect({at(8, 0).x, at(0, 106).y - line / 2, at(92, 0).x - at(8, 0).x, line});
  parts.hint->override_font_size("font_size", std::round(HINT_SIZE * text));
  if (parts.chip) {
    const float foot = at(0, CHIP_FOOT).y;
    parts.chip->set_anchors(0, 0, 0, 0);
    parts.chip->set_grow(Grow::end, Grow::begin);
    parts.chip->set_offsets(4, foot, _whole_box().x - 4, foot);
  }
  parts.ground->redraw();
  parts.overlay->redraw();
}

// ----- Showing

void SlotView::render(const SlotShow& show) {
  if (!_parts->turning_render) cancel_turn();
  _stop_fading();
  if (!_valid) tint = _dimmed ? DIMMED : Color{1, 1, 1};

  static_cast<SlotShow&>(_args) = show;
  _args.own = is_own, _args.layout = layout, _args.slot = slot_index;
  if (_args.unit && _args.unit->dead) _args.unit = nullptr;
  // Most redraws change nothing here.
  const CardRef definition = _args.unit ? _args.unit->def : _args.placed;
  const std::string key = face_signature(_args) + (_args.hidden ? "|hidden|" : "|") +
                          std::to_string(reinterpret_cast<uintptr_t>(definition)) + layout->id +
                          (TouchKit::is_phone() ? "|phone" : "");
  if (key != _parts->key) {
    _parts->key = key;
    _show(Content::of(_args));
  }
  _hidden_order = _parts->content.state == SlotState::hidden_order;
  if (_parts->content.state != SlotState::placed) _args.placed_module = nullptr;
  if (_parts->chip) _parts->chip->hide();
  _update_glow();
  _sync_keywords();
  _emit(SlotEvent::Kind::render);
}

void SlotView::_show(Content content) {
  Parts& parts = *_parts;
  parts.content = std::move(content);
  const Content& now = parts.content;
  tooltip = now.tooltip;
  ExplainPopup::register_terms(*this, now.terms);
  parts.marker->show_mode(overlay_only ? "" : now.marker);
  parts.atk->set_visible(now.atk.shown);
  parts.hp->set_visible(now.hp.shown);
  parts.shield->set_visible(now.shield.shown);
  _show_texts();
  _show_live();
  _sync_back();
  _sync_face();
  _sync_modules();
  parts.ground->redraw();
  parts.overlay->redraw();
}

void SlotView::_show_texts() {
  Parts& parts = *_parts;
  const Content& now = parts.content;
  const bool ghost = now.state == SlotState::ghost;
  for (const auto& [label, text] : {std::pair(parts.name, &now.name), std::pair(parts.hint, &now.hint)}) {
    label->set_visible(ghost);
    if (ghost) label->set_text(*text);
  }
  parts.notes_box->set_visible(!now.notes.empty());
  parts.notes->set_text(join(now.notes, TouchKit::is_phone() ? "  " : "\n"));
  _fit_notes();
}

// Notes are as wide as their text, up to the width of the card's picture; wrapped lines are made as even as possible.
void SlotView::_fit_notes() {
  constexpr float ROOM = 0.76f;  // of the card's width; the dark ends stay inside its frame
  constexpr float STEP = 0.96f;
  RichText& notes = *_parts->notes;
  const float room = _face_rect().size.x * ROOM;
  notes.set_minimum({});
  notes.set_wrap(false);
  if (notes.minimum_width() <= room) return;
  notes.set_wrap(true);
  const float height = notes.minimum_height(room);
  float width = room;
  while (width > room / 2 && notes.minimum_height(width * STEP) <= height) width *= STEP;
  notes.set_minimum({width, 0});
}

void SlotView::_show_live() {
  Parts& parts = *_parts;
  const ShownStats& stats = parts.content.face.stats;
  parts.live->clear();
  parts.evolved.clear();
  if (stats.evolution) {
    parts.evolved = "★ " + stats.evolution->name;
    Label& tag = parts.live->adopt(text_label(11, TextColors::color("buff")));
    tag.name = "Evolved";
    tag.set_text(parts.evolved);
  }
  std::vector<std::string> charges;
  if (stats.charge_bars)
    for (const ChargeBar& bar : ChargeBarView::shown(*stats.charge_bars)) {
      parts.live->add<ChargeBarView>(bar);
      charges.push_back(ChargeBarView::describe(bar));
    }
  parts.charges = join(charges, " · ");
  parts.live->set_visible(!parts.live->children().empty() && !TouchKit::is_phone());
}

// ----- The card

Color SlotView::_side_color() const {
  return _parts->content.state == SlotState::placed ? UITheme::ACCENT : is_own ? UITheme::PLAYER : UITheme::ENEMY;
}

void SlotView::_sync_face() {
  Parts& parts = *_parts;
  const Face& shown = parts.content.face;
  const Rect place = _face_rect();
  // On phones cards reach beyond their cells, so they lie above all grounds, which then stay static together.
  const bool above = TouchKit::is_phone() && !shown.card->empty();
  for (Control* part : {parts.face_holder, static_cast<Control*>(parts.keywords), static_cast<Control*>(parts.overlay)})
    part->set_layer(above ? 1 : 0);
  CardFaceLab* face = parts.face.get();
  if (face && face->def->name_id != shown.card->name_id) {
    face->detach();
    face = nullptr;
  }
  if (shown.card->empty()) return;
  if (face) {
    face->def = shown.card;
    face->set_minimum(place.size);
    put(*face, place);
    face->update_stats(shown.stats);
  } else {
    auto made = std::make_unique<CardFaceLab>();
    made->setup(shown.card, true,
                {.place = CardPlace::board,
                 .draw_card = !overlay_only,
                 .sway = CardFaceLab::SWAY_CALM,
                 .show_mana = false,
                 .look = look_for ? std::optional(look_for(shown.card)) : std::nullopt,
                 .stats = shown.stats,
                 .box = place.size});
    put(*made, place);
    face = made.get();
    face->set_paused(_mirrored);
    face->loaded.connect(*this, [this] {
      _parts->ground->redraw();
      _fit_keywords();
    });
    parts.face = face;
    parts.face_holder->adopt(std::move(made));
    _hover_face();
  }
  face->set_alpha(shown.alpha);
  _apply_outline();
}

void SlotView::_apply_outline() {
  constexpr float FACE_LINE = 4;  // pixels for a width of 1
  if (CardFaceLab* face = _parts->face.get())
    face->set_outline(_valid ? UITheme::GOOD : _side_color(), (_valid ? Ground::LIT_RING : Ground::RING) / FACE_LINE,
                      false);
}

void SlotView::_sync_modules() {
  Parts& parts = *_parts;
  const Content& now = parts.content;
  const Rect face = _face_rect();
  const bool room = !TouchKit::is_phone();  // there is none on so small a card
  const std::array<CardRef, 2> worn = {room ? now.permanent : nullptr, room ? now.tactical : nullptr};
  if (parts.face) parts.face->show_modules(worn[0], now.permanent_state, worn[1], now.tactical_state);
  for (const bool permanent : {true, false}) {
    ModuleHit& hit = *parts.modules[permanent ? 0 : 1];
    const CardRef module = worn[permanent ? 0 : 1];
    hit.set_visible(module != nullptr);
    if (!module) continue;
    const float side = CardFaceLab::MODULE_WIDTH * face.size.x / CardFaceLab::UNITS.x;
    const Vec2 middle = face.position + CardFaceLab::module_center(permanent) * face.size / CardFaceLab::UNITS;
    hit.set_rect({middle - Vec2{side, side} / 2, {side, side}});
    hit.show_module(module, permanent ? ModuleChip::PERMANENT : ModuleChip::TACTICAL,
                    permanent ? now.permanent_state : now.tactical_state);
  }
}

void SlotView::_sync_back() {
  Parts& parts = *_parts;
  const bool shown = parts.content.state == SlotState::hidden_order;
  if (shown && !parts.back) parts.back = &parts.ground->add<CardBackView>();
  if (!parts.back) return;
  parts.back->set_visible(shown);
  if (!shown) return;
  put(*parts.back, _face_rect());
  parts.back->setup(back_id, false, {0, 0, 0, 0}, true);
}

// ----- What it shows, for other views

CardRef SlotView::shown_placed() const {
  return _parts->content.state == SlotState::placed ? _parts->content.face.card : no_card();
}
const SlotView::Numbers& SlotView::shown_stats() const { return _parts->content.numbers; }
const Terms& SlotView::terms() const { return _parts->content.terms; }
std::string SlotView::tip_bbcode() const { return join(_parts->content.tips, "\n\n"); }

SlotView::Texts SlotView::shown_text() const {
  const Content& now = _parts->content;
  Texts texts;
  if (!now.notes.empty()) texts.notes = _parts->notes->plain_text();
  texts.hint = now.hint, texts.name = now.name;
  texts.atk = now.atk.text, texts.hp = now.hp.text, texts.shield = now.shield.text;
  texts.atk_mark = TextColors::tone_marker(now.atk.tone), texts.hp_mark = TextColors::tone_marker(now.hp.tone);
  texts.charges = _parts->charges, texts.evolved = _parts->evolved;
  return texts;
}

}  // namespace qm
