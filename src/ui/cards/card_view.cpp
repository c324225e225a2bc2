// The card widget: building, faces and their change, keywords and display states.

#include "ui/cards/card_view.h"

#include <cmath>

#include "base/json.h"
#include "cardkit/kit_card.h"
#include "cardkit/kit_card_view.h"
#include "core/texts/explain.h"
#include "ui/cards/card_halo.h"
#include "ui/cards/card_thumb.h"
#include "ui/cards/card_thumbs.h"
#include "ui/cards/card_tooltip.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/keyword_layers.h"
#include "ui/cards/moon_mark.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float DETAIL_WINDOW = 0.5f;      // position of the text face's picture when it has none
constexpr float DETAIL_ROLL_FROM = 1.02f;  // the cut through the art face moves from here to that position
constexpr float DETAIL_FADE_FROM = 0.6f;   // from this share on, the rest of the art fades
constexpr float HOVER_SCALE = 1.06f;
constexpr Color SELECTED_COLOR{1, 0.9f, 0.3f}, UNPAYABLE_TINT{0.6f, 0.6f, 0.66f};

}  // namespace

CardView::CardView() {
  // The frame draws the card's edge, so the panel itself stays empty.
  override_style("panel", std::make_shared<EmptyStyle>());
  set_minimum(SIZE);
  set_size(SIZE);
}

CardView::~CardView() = default;

std::unique_ptr<CardView> CardView::ghost_of(CardRef card, CardOptions options, ShownStats stats, CardRef module) {
  // Overrides what the caller passed: a ghost is never interactive.
  options.interactive = false, options.ghost = true;
  auto ghost = std::make_unique<CardView>();
  ghost->setup(card, options, std::move(stats), module);
  return ghost;
}

std::unique_ptr<CardView> CardView::ghost_copy(float sway) const {
  // Only the sway and the look are carried over; the other options start from their defaults.
  return ghost_of(def, {.face_sway = sway, .look = _options.look}, stats, module);
}

CardView& CardView::setup(CardRef card, const CardOptions& options, ShownStats shown, CardRef worn) {
  _options = options;
  def = card;
  stats = std::move(shown);
  // A module counts only on a unit; an empty one is stored as null, so that later code has one
  // test for "none".
  module = card->is_unit() && worn && !worn->empty() ? worn : nullptr;
  hand_index = options.hand_index;
  affordable = options.can_pay;
  interactive = options.interactive;
  // art_only implies the art face. Without this, _build would make no face at all for such a card.
  _options.art_face |= options.art_only;
  if (options.inspect) {
    // Inspecting needs both faces to change between, so art_only is taken back.
    _options.art_face = true;
    _options.art_only = draggable = long_press_enabled = false;
  }
  tooltip.clear();
  ExplainPopup::register_terms(*this, options.ghost ? Terms() : Explain::keys_for_card(def));
  pointer = options.ghost ? Pointer::ignore : Pointer::stop;
  _show_state();
  _build();
  // Has to follow _build, which makes the faces and ends on the art side.
  if (options.inspect) set_detail(options.inspect_detail);
  // Ghosts stop here and get no pointer handlers; they are updated each frame instead.
  if (options.ghost) {
    updates(true);
    return *this;
  }
  on_left.connect(*this, [this] {
    for (CardFaceLab* face : _faces) face->set_hovered(false);
  });
  on_pointer_entered.connect(*this, [this] { hover(true); });
  on_pointer_left.connect(*this, [this] { hover(false); });
  if (options.inspect) listen(early);
  return *this;
}

void CardView::_build() {
  const Color element = UITheme::faction_color(text_of(def->faction));
  _frame = &add<CardFrame>();
  _frame->setup(_options.selected ? SELECTED_COLOR : element, _options.selected ? 3 : 0.6f);

  _listed = _options.picture && CardThumbs::wanted();
  if (_listed) {
    _options.live_faces = false;
    _options.face_sway = 0;
  }
  // A thumbnail's key knows only the card and its look. A card with changed stats, a module or an
  // art face therefore needs a real face.
  if (_listed && !_options.art_face && stats.empty() && !module)
    _add_thumb();
  else if (!_options.art_only)
    _add_face(false);
  // If refresh_moon has made the layer by then, this call does nothing.
  at_end_of_step([this] { _make_keywords(); });
  if (!_options.art_face) return;
  // Added after the text face, so that it covers that face and can be cut away from it.
  _add_face(true);
  set_detail(false);
}

CardFaceLab& CardView::_add_face(bool full_art) {
  CardFaceLab& face = _frame->body().add<CardFaceLab>();
  // Loading the text face can be put off only when an art face is there to be seen meanwhile.
  face.setup(def, full_art,
             {.place = _options.place,
              .live = _options.live_faces,
              .sway = _options.face_sway,
              .defer_load = _options.defer_faces,
              .load_later = !full_art && _options.lazy_detail && _options.art_face,
              .follows = _options.ghost ? this : nullptr,
              .keep_reveal = full_art,
              .look = _options.look,
              .stats = stats,
              .module = module});
  if (full_art) face.set_reveal(CardFaceLab::REVEAL_FULL);
  _frame->register_face(face);
  _faces.push_back(&face);
  (full_art ? _art_face : _detail_face) = &face;
  face.loaded.connect(*this, [this] { _fit_keywords(); });
  // A face can be made after the cost was set, for instance when a thumbnail turns out to be
  // unavailable, and must catch up. A negative cost means that none was set.
  if (_cost >= 0) face.show_cost(_cost);
  return face;
}

void CardView::_add_thumb() {
  CardThumb& thumb = _frame->body().add<CardThumb>();
  thumb.name = "Thumb";
  thumb.setup(def, UITheme::faction_color(text_of(def->faction)), SIZE, _options.look);
  // The real text face takes the thumbnail's place.
  thumb.unavailable.connect(*this, [this, &thumb] {
    thumb.free_later();
    _add_face(false);
  });
}

// ----- Display states

void CardView::_show_state() {
  cursor = _options.inspect || (affordable && interactive) ? Cursor::hand : Cursor::arrow;
  // Keeps the present alpha, so that a change of state does not undo a fade.
  tint = (affordable ? Color(1, 1, 1) : UNPAYABLE_TINT).with_alpha(tint.a);
}

void CardView::set_playable(bool on) {
  // Before setup there is no frame for the halo to surround.
  if (on == playable() || !_frame) return;
  if (!on) {
    _halo->free_later();
    _halo = nullptr;
    return;
  }
  Control& halo = add<CardHalo>(*_frame, PLAYABLE_COLOR);
  // First among the children, so the halo lies behind the frame.
  halo.move_to(0);
  if (fan_managed) halo.set_layer(-1);  // below the whole hand
  _halo = halo;
}

void CardView::refresh_state(int index, bool can_pay, bool can_interact, bool can_play, int cost) {
  hand_index = index;
  affordable = can_pay;
  interactive = can_interact;
  _show_state();
  set_playable(can_play);
  if (cost != _cost) show_cost(cost);
}

void CardView::show_cost(int cost) {
  _cost = cost;
  for (CardFaceLab* face : _faces) face->show_cost(cost);
}

// ----- The two faces. The art is cut away from below, with a band of light on the cut, until only the text face shows.

float CardView::detail_window() const {
  // The middle of the text face's art window, as a share of the height: y 0.1 and h 0.5 give 0.35.
  // The clamp keeps the cut on the card. Until the face is loaded the fixed value is used.
  if (_detail_face && _detail_face->is_loaded())
    if (const auto window = _detail_face->lab()->art_window(); window.on)
      return std::clamp(window.y + window.h * 0.5f, 0.1f, 1.0f);
  return DETAIL_WINDOW;
}

// Without a text face the card stays on the art side. A repeated request for the same side stops a
// running change and goes straight to its end state, as do ghosts, cards outside the tree and
// disabled tweens.
void CardView::set_detail(bool on) {
  on = on && _detail_face;
  if (on) _detail_face->load_now();
  const bool changed = on != _detail;
  _detail = on;
  if (_morphing) _morphing->stop();
  _morphing = nullptr;
  if (!changed || !_art_face || _options.ghost || !in_tree() || !Fx::tweens_on()) return _finish_morph();
  _start_morph();
}

void CardView::_start_morph() {
  // Tried again in each frame until the picture is ready. Turning back to the art, or a change
  // that has begun in the meantime, ends the retries.
  if (_detail && !_detail_face->view()->prepare())  // a web page is still loading its picture, and the art stays
    return next_frame_call([this] {
      if (_detail && !_morphing) _start_morph();
    });
  if (!Fx::motion_on()) return _finish_morph();
  // Example: turned back at _morph 0.3, the way to the art starts at 0.7, which gives _morph 0.3
  // again, and the tween takes the remaining 30% of the time.
  const float start = _detail ? _morph : 1 - _morph;  // a change that is reversed runs back from where it is
  _morph_to(start);
  _morphing = make_tween(*this);
  _morphing->each(DETAIL_MORPH * (1 - start), start, 1, [this](float t) { _morph_to(t); }).curve(Curve::cubic_out);
  _morphing->call([this] { _finish_morph(); });
}

// `t` is the progress of the present change, whereas _morph is the state: 0 for the art, 1 for the
// text, whichever way the change runs.
void CardView::_morph_to(float t) {
  _morph = _detail ? t : 1 - t;
  if (_detail_face) {
    _detail_face->show();
    _detail_face->set_alpha(1);
  }
  _art_face->show();
  // Fully opaque up to 0.6, half at 0.8 and gone at 1.
  _art_face->set_alpha(1 - std::clamp((_morph - DETAIL_FADE_FROM) / (1 - DETAIL_FADE_FROM), 0.0f, 1.0f));
  // With a window at 0.5, the cut moves from 1.02 over 0.76 at the halfway point to 0.5.
  _art_face->set_reveal(DETAIL_ROLL_FROM + (detail_window() - DETAIL_ROLL_FROM) * _morph);
  // Half a sine wave: the band of light is strongest, at 0.9, when _morph is 0.3, and has gone out
  // when the fade begins at 0.6.
  _art_face->set_shine(std::sin(3.14159265f * std::clamp(_morph / DETAIL_FADE_FROM, 0.0f, 1.0f)) * 0.9f);
}

// Puts both faces into their resting state, whatever an interrupted change has left behind. A card
// without an art face shows its text face regardless of _detail.
void CardView::_finish_morph() {
  _show_looks();
  _morph = _detail && _art_face ? 1 : 0;
  if (_detail_face) {
    _detail_face->set_visible(_detail || !_art_face);
    _detail_face->set_alpha(1);
  }
  if (!_art_face) return;
  _art_face->set_visible(!_detail);
  _art_face->set_alpha(1);
  _art_face->set_reveal(CardFaceLab::REVEAL_FULL);
  _art_face->set_shine(0);
}

// ----- Keywords

std::vector<KeywordEffect> CardView::_looks_of_card() const {
  return KeywordLayers::of_card(def, _detail || !_art_face);
}

void CardView::_make_keywords() {
  // Cards without keyword effects get no layer. Repeated calls do nothing once it exists.
  if (_keywords || !_frame || _looks_of_card().empty()) return;
  _keywords = &static_cast<KeywordLayer&>(_frame->adopt(KeywordLayers::make()));
  _keywords->cover();
  // Motion can only be taken away here: a layer that starts without it stays still.
  _keywords->set_motion(_keywords->motion() && !_listed && _options.face_sway > 0);
  _keywords->on_resized.connect(*this, [this] { _fit_keywords(); });
  _show_looks();
}

void CardView::_show_looks() {
  if (!_keywords) return;
  _keywords->set_looks(_looks_of_card());
  _fit_keywords();
}

void CardView::_fit_keywords() {
  if (!_keywords) return;
  // Null while a thumbnail stands in for the faces; the layer is then fitted without one.
  const CardFaceLab* face = _detail || !_art_face ? _detail_face : _art_face;
  KeywordLayers::fit(*_keywords, def, face, _options.look);
}

// A card that had no effects before may have one now, so the layer may have to be made first.
void CardView::refresh_moon() {
  if (_keywords)
    _show_looks();
  else
    _make_keywords();
}

// ----- Hover

void CardView::hover(bool on) {
  // End what hover has begun even if the card takes no input any more.
  if (!interactive && !_options.hover_tilt && (on || !_hovering)) return;
  _hovering = on;
  set_hot_look(on);
  // In a fan the listener of hover_changed places and scales the card. Only the end of a hover
  // reaches the faces from here; starting their effects is left to start_hover_fx.
  if (fan_managed) {
    if (!on)
      for (CardFaceLab* face : _faces) face->set_hovered(false);
    hover_changed(*this, on);
    return;
  }
  DisplayOffset& offset = display();
  // An unscaled card grows from its center. One that is already scaled keeps its pivot, because
  // moving it would make the card jump.
  if (scale() == Vec2(1, 1)) set_pivot(SIZE / 2);
  // The offset takes the pivot as a share of the size, so the center is 0.5 in both directions.
  offset.pivot = pivot() / SIZE;
  offset.scale = on ? Vec2(HOVER_SCALE, HOVER_SCALE) : Vec2(1, 1);
  set_layer(on ? HOVER_LAYER : 0);
  if (on)
    start_hover_fx();
  else
    for (CardFaceLab* face : _faces) face->set_hovered(false);
}

void CardView::start_hover_fx() {
  if (_options.ghost || !Fx::motion_on()) return;
  for (CardFaceLab* face : _faces) face->set_hovered(true);
}

// Also turns the card back to its art face, which ending a hover through hover(false) does not do.
void CardView::stop_hover_fx() {
  set_detail(false);
  set_hot_look(false);
  for (CardFaceLab* face : _faces) face->set_hovered(false);
}

void CardView::set_hot_look(bool on) {
  if (_frame) _frame->set_hot(on && _options.hover_glow);
}

std::string CardView::stats_tip() const { return CardTooltip::stats_bbcode(def, stats) + MoonMark::tip(def); }

std::unique_ptr<Control> CardView::make_tooltip(const std::string&) {
  // On touch devices the definitions of terms are left out of the tooltip.
  return ExplainPopup::rich_tooltip(CardTooltip::bbcode(def, affordable, !TouchKit::is_touch()) + stats_tip());
}

Polygon CardView::card_polygon() const {
  const CardFaceLab* face = _frame ? _frame->shown_face() : nullptr;
  // Without a shown face, as with a thumbnail, the frame's untilted outline is used; before setup
  // the polygon is empty.
  if (!face) return _frame ? _frame->outline_shapes(SIZE).front() : Polygon();
  // Takes points from the face's space to the global one and from there into the card's, so the
  // outline follows the tilt of the face but not the card's own placement.
  const Transform2D place = global_transform().inverse() * face->global_transform();
  Polygon outline = face->tilted_outline();
  if (!outline.empty()) outline.pop_back();
  for (Vec2& point : outline) point = place * point;
  return outline;
}

}  // namespace qm
