/*
 * Lays a ring of packs, captions and two buttons over a screen and turns the player's choice into
 * one signal. Taps on the front pack, the open button and the accept key meet in `_accept`, while
 * the cancel button and key meet in `_cancel`. The flags for closing, accepted and loading decide
 * whether either still acts. `open` must return true before the picker is of use, and
 * `close_quietly` gives the hidden screen back and frees the picker.
 */
#include "ui/packs/pack_finish_picker.h"

#include <algorithm>
#include <cmath>

#include "core/i18n.h"
#include "core/player/pack_finishes.h"
#include "scene/containers.h"
#include "scene/stage.h"
#include "ui/packs/pack_art.h"
#include "ui/packs/pack_carousel.h"
#include "ui/scenery/lamplight.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// A bright arc that runs around a faint ring.
class LoadingSpinner : public Control {
 public:
  LoadingSpinner() {
    name = "PackSpinner";
    pointer = Pointer::ignore;
    updates(true);
  }
  void update(double dt) override {
    constexpr double SPEED = 4.6;  // radians a second
    // Wrapping at a full turn keeps the float small, so its steps stay fine however long the
    // loading lasts.
    _angle = static_cast<float>(std::fmod(_angle + SPEED * dt, 2 * PI));
    redraw();
  }
  void draw(Canvas& canvas) override {
    constexpr Color GOLD{0.96f, 0.84f, 0.5f};
    constexpr float ARC = 0.68f;
    const float radius = 0.36f * std::min(size().x, size().y), width = std::max(5.0f, 0.15f * radius);
    const auto arc = [&](float from, float turn, Color color) {
      constexpr int STEPS = 48;
      Polygon line;
      // The end is included: 48 steps give 49 points, so a full turn comes back to its first point
      // and the faint ring has no gap.
      for (int i = 0; i <= STEPS; ++i) {
        const float angle = from + turn * static_cast<float>(i) / STEPS;
        line.push_back(size() / 2 + Vec2(std::cos(angle), std::sin(angle)) * radius);
      }
      canvas.polyline(line, color, width);
    };
    arc(0, 2 * PI, GOLD.with_alpha(0.22f));
    arc(_angle, ARC * 2 * PI, GOLD);
    canvas.disc(size() / 2, 0.15f * radius, GOLD.lightened(0.35f));
  }

 private:
  float _angle = 0;
};

constexpr Color VEIL{0.012f, 0.01f, 0.045f};

// Darkens the table behind text and buttons.
class Foot : public Control {
 public:
  Foot() {
    pointer = Pointer::ignore;
    cover();
    set_anchors(0, 0.78f, 1, 1);
  }
  void draw(Canvas& canvas) override {
    const Color above = VEIL.with_alpha(0), below = VEIL.with_alpha(0.9f);
    canvas.polygon({{0, 0}, {size().x, 0}, size(), {0, size().y}}, {above, above, below, below});
  }
};

}  // namespace

PackFinishPicker::PackFinishPicker() {
  name = "PackFinishPicker";
  cover();
  set_layer(LAYER);
  listen(early);
  auto& backdrop = add<ColorBox>(UITheme::BG);
  backdrop.name = "FinishBackdrop";
  backdrop.cover();
  PanelArt::dress_backdrop(&backdrop);
  add<ColorBox>(VEIL.with_alpha(0.62f)).cover();
  add<Lamplight>(0.7f);
  _carousel = &add<PackCarousel>();
  _carousel->name = "PackFinishCarousel";
  _carousel->cover();
  add<Foot>();
  _carousel->selection_changed.connect([this](const std::string& finish) { _select(finish); });
  // The tap also selects, so the name on show matches the finish even if no change was signalled
  // before it.
  _carousel->pack_activated.connect([this](const std::string& finish) { _select(finish), _accept(); });

  const auto text = [&](const char* part, std::unique_ptr<Label> made) {
    Label& label = adopt(std::move(made));
    label.name = part, label.pointer = Pointer::ignore;
    label.set_align(Align::center, Align::center);
    label.override_color("outline_color", DisplayName::OUTLINE_COLOR);
    label.override_number("outline_size", 6);
    return &label;
  };
  _title = text("PackFinishTitle", UITheme::title_label(tr("pack_finish.title"), 46, UITheme::ACCENT));
  _subtitle = text("PackFinishSubtitle", UITheme::text_label("", 22, UITheme::MUTED));
  _hint = text("PackFinishHint", UITheme::text_label(tr("pack_finish.hint"), 20, UITheme::TEXT));
  _name = text("PackFinishName", UITheme::title_label("", 42, UITheme::TEXT));
  _back = &adopt(UITheme::button(tr("pack_finish.cancel"), UITheme::BUTTON_SECONDARY, [this] { _cancel(); }));
  _back->name = "PackFinishCancel";
  _open = &adopt(UITheme::button(tr("pack_finish.open"), UITheme::BUTTON_PRIMARY, [this] { _accept(); }));
  _open->name = "PackFinishOpen";

  _waiting = &add<ColorBox>(VEIL.with_alpha(0.68f));
  _waiting->name = "PackLoading";
  _waiting->cover();
  _waiting->hide();
  auto& middle = _waiting->add<Center>();
  middle.cover();
  auto& column = middle.add<Column>(18.0f);
  column.add<LoadingSpinner>().set_minimum(Vec2(120, 120) * TouchKit::ui_scale());
  column.adopt(UITheme::text_label(tr("pack_finish.loading"), TouchKit::scaled(26), UITheme::TEXT))
      .set_align(Align::center);
  FocusKit::attach_modal(*this, [this]() -> Control* { return _carousel; });
}

// Title and subtitle are at the top, everything else at the foot, so that nothing covers the packs.
void PackFinishPicker::resized() {
  const Sides& free = TouchKit::insets;
  const float unit = TouchKit::ui_scale() * Screen::zoom_of(*this), wide = size().x;
  const auto place = [&](Label& label, float top, float height, float letters) {
    label.override_font_size("font_size", letters * unit);
    label.set_rect({0, top, wide, height * unit});
  };
  place(*_title, free.top + 38 * unit, 62, 46);
  place(*_subtitle, free.top + 100 * unit, 32, 22);
  constexpr float HEIGHT = 64, GAP = 18, CANCEL = 222, OPEN = 502;
  // Only widths shrink on a narrow screen. At 600 wide, 552 is left for 742 units, so the scale is
  // at most 0.74, while heights and letters keep `unit`.
  const float room = wide - 48, scale = std::min(unit, room / (CANCEL + GAP + OPEN));
  // The foot is laid out upward from the lower inset. With a unit of 1, a height of 1080 and no
  // insets, the buttons are at 980, the name at 912 and the hint at 882; the packs get the band
  // from 140 to 882.
  const float foot = size().y - free.bottom - 36 * unit, buttons = foot - HEIGHT * unit;
  const float left = (wide - (CANCEL + GAP + OPEN) * scale) / 2;
  _back->set_rect({left, buttons, CANCEL * scale, HEIGHT * unit});
  _open->set_rect({left + (CANCEL + GAP) * scale, buttons, OPEN * scale, HEIGHT * unit});
  for (Button* button : {_back, _open}) button->override_font_size("font_size", 25 * unit);
  place(*_name, buttons - 68 * unit, 56, 42);
  place(*_hint, buttons - 98 * unit, 30, 20);
  _carousel->keep_between(free.top + 140 * unit, buttons - 98 * unit);
}

// On false the screen below has not been hidden, so the caller only has to free the picker.
bool PackFinishPicker::open(const std::string& kind, std::string_view preselected, int64_t seed) {
  _kind = kind;
  const std::vector<PackFinish> finishes = PackFinishes::for_kind(kind);
  if (finishes.empty()) return false;
  _carousel->build(kind, finishes, seed, preselected);
  _subtitle->set_text(I18n::has_text("collection.pack_" + kind) ? PackView::name_of(kind) : "");
  // Sets the name directly, so that the first caption does not depend on the carousel signalling a
  // change during `build`.
  _select(_carousel->selected_finish());
  _screen.hide(*this);
  Stage::get().end_double_press();
  return true;
}

void PackFinishPicker::_select(const std::string& finish) {
  _selected = finish;
  _name->set_text(PackFinishes::display_name(finish, _kind));
}

// ----- Its end

void PackFinishPicker::_accept() {
  // `_accepted` is set before the signal goes out, so a second tap, or a handler that leads back
  // here, cannot choose twice. With `hold_until_closed` it is also what keeps `_cancel` silent
  // while the picker waits for its owner.
  if (_closing || _accepted || _loading || _carousel->ring().empty()) return;
  _accepted = true;
  const std::string finish = _carousel->selected_finish();
  // Closing comes first, so handlers of `chosen` find the screen shown again. The finish was
  // copied before that, and `free_later` leaves the picker alive for the signal.
  if (!hold_until_closed) close_quietly();
  chosen(finish);
}

void PackFinishPicker::_cancel() {
  if (_closing || _accepted || _loading) return;
  close_quietly();
  cancelled();
}

// May be called repeatedly: only the first call shows the screen and frees the picker. It emits
// nothing, and it works during loading, which `_cancel` does not.
void PackFinishPicker::close_quietly() {
  if (_closing) return;
  _closing = true, _loading = false;
  _screen.show();
  hide();
  free_later();
}

// The flag stops keys and both endings, while the carousel and the buttons are switched off
// separately because they get the pointer themselves.
void PackFinishPicker::set_loading(bool on) {
  _loading = on;
  _waiting->set_visible(on);
  _carousel->set_interactive(!on);
  for (Button* button : {_back, _open}) button->set_disabled(on);
}

// Sees keys before any control does, and takes only the four that it uses.
void PackFinishPicker::early_input(InputEvent& event) {
  // A modal opened over the picker keeps its own keys, since only the topmost one may act here.
  if (!shown() || _closing || _loading || FocusKit::open_modal() != this) return;
  const auto hears = [&](std::string_view action) { return Actions::pressed(event, action); };
  // Each branch takes the event before it acts, so the key is already spent when the action closes
  // the picker or calls its listeners.
  if (hears("ui_cancel"))
    event.take(), _cancel();
  else if (hears("ui_left"))
    event.take(), _carousel->step(-1);
  else if (hears("ui_right"))
    event.take(), _carousel->step(1);
  else if (hears("ui_accept"))
    event.take(), _accept();
}

}  // namespace qm
