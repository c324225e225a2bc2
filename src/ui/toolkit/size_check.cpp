/*
 * Lists what a player could not read or press on the present screen. The survey walks down the
 * tree of controls and hands each child a copy of the room its ancestors leave it: the visible
 * rectangle, the opacity and the axes that scroll. Texts are gathered by drawing every surveyed
 * control into a recording, so what it paints itself counts as well; things to press are measured
 * and then tested with a hit at their visible center. The faults collect in a set, which sorts
 * them and drops identical ones.
 */
#include "ui/toolkit/size_check.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "base/text.h"
#include "scene/recording.h"
#include "scene/stage.h"
#include "scene/widgets.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float SLACK = 1.5f;  // tolerance for rounding, in pixels

// The part of the window in which a control can be seen, and how
struct Room {
  Rect seen;
  float alpha = 1;
  bool scrolls_x = false, scrolls_y = false;  // what is cut off on this axis can be brought into view
};

class Survey {
 public:
  explicit Survey(const Stage& stage) : _stage(stage) {}

  void look_at(Control& control, Room room) {
    constexpr float SEEN = 0.3f;
    if (!control.visible()) return;
    // Opacity multiplies down the tree: 0.5 inside 0.5 gives 0.25, which is under SEEN, so that
    // whole branch is skipped.
    room.alpha *= control.tint.a;
    if (room.alpha < SEEN) return;
    // Such a control starts again with the whole window: clipping and scrolling of its ancestors
    // no longer count, only their opacity.
    if (control.screen_placed()) room = {{{}, _stage.size()}, room.alpha};
    _texts(control, room);
    if (_is_pressed(control)) _target(control, room);
    // Done after the control's own checks, so its clip box limits only what lies below it.
    if (control.clip == Clip::rect)
      room.seen = room.seen.clipped(control.global_transform().bounds(control.clip_box()));
    if (const auto* scroll = dynamic_cast<const Scroll*>(&control)) {
      const Vec2 range = scroll->scroll_range();
      // Stays set for everything further down, so a text or target cut off on this axis is no
      // fault there.
      room.scrolls_x |= range.x > 0, room.scrolls_y |= range.y > 0;
    }
    for (const auto& child : control.children())
      if (Control* below = child->as_control()) look_at(*below, room);
  }

  std::set<std::string> found;

 private:
  static std::string _name_of(const Control& control) {
    std::string name;
    // Climbs from the control and puts each parent's name in front. Stops once 60 bytes are
    // reached, so a long path loses its outermost names.
    for (const Control* at = &control; at && name.size() < 60; at = at->parent() ? at->parent()->as_control() : nullptr)
      if (!at->name.empty()) name = at->name + (name.empty() ? "" : "/" + name);
    return name;
  }
  static std::string _text_of(const Control& control) {
    constexpr size_t SHOWN = 40;
    std::string text;
    if (const auto* label = dynamic_cast<const Label*>(&control)) text = label->text();
    if (const auto* rich = dynamic_cast<const RichText*>(&control)) text = rich->plain_text();
    if (const auto* button = dynamic_cast<const Button*>(&control)) text = button->text();
    if (const auto* field = dynamic_cast<const TextField*>(&control)) text = field->text();
    for (char& sign : text)
      if (sign == '\n') sign = ' ';
    if (length(text) > SHOWN) text = cut(text, 0, SHOWN) + "…";
    return text;
  }
  void _report(const Control& control, const std::string& fault) {
    const std::string text = _text_of(control);
    found.insert(_name_of(control) + (text.empty() ? "" : " \"" + text + "\"") + ": " + fault);
  }
  static std::string _whole(float pixels) { return std::to_string(static_cast<int>(std::lround(pixels))); }

  // ---- Texts ----

  void _texts(Control& control, const Room& room) {
    const Transform2D place = control.global_transform();
    Canvas canvas;
    // Runs the real drawing code outside a frame, so draw() and the handlers of on_draw must bear
    // an extra call.
    control.draw(canvas);
    control.on_draw.emit(canvas);
    _read(control, room, canvas, place, false);
    if (const auto* printed = dynamic_cast<const PrintedTexts*>(&control)) {
      Canvas prints;
      // The printing has a transform of its own, which has to be applied before the control's to
      // reach window coordinates.
      const Transform2D to_control = printed->print(prints);
      _read(control, room, prints, place * to_control, true);
    }
  }

  void _read(const Control& control, const Room& room, const Canvas& canvas, const Transform2D& place, bool on_card) {
    const Canvas::Recording& drawn = canvas.recording();
    // A negative transform index means that the text was drawn without a further transform.
    for (const auto& op : drawn.ops)
      if (op.kind == Canvas::Recording::Kind::text)
        _text(control, room, drawn.texts[op.first], op.transform < 0 ? place : place * drawn.transforms[op.transform],
              on_card);
  }

  void _text(const Control& control, const Room& room, const Canvas::Recording::Text& text, const Transform2D& place,
             bool on_card) {
    const TextLayout& layout = text.layout;
    if (layout.glyphs().empty() || text.style.color.a * room.alpha < 0.3f) return;
    const Rect box = place.bounds({text.at, layout.size()}), seen = box.clipped(room.seen);
    const Vec2 hidden = (box.size - seen.size) * _pixels;
    // A text that is wholly out of sight is skipped, not reported as cut off.
    if (seen.size.x <= 0 || seen.size.y <= 0) return;
    float size = text.style.size;
    // One layout can mix sizes; the smallest glyph decides.
    for (const auto& glyph : layout.glyphs()) size = std::min(size, glyph.size);
    // The length of the y axis is the vertical scale, also for turned texts: size 20 at scale 0.5
    // counts as 10, before the step to pixels.
    const float pixels = size * place.axis_y.length() * _pixels;
    // A long word of a name may shrink until the card is wide enough for it.
    constexpr float WIDE = 0.85f * 100, LONG_WORD = 18;
    const bool fills_card = on_card && layout.size().x >= WIDE && pixels >= LONG_WORD;
    if (pixels < SizeCheck::LEAST_TEXT - 0.5f && !fills_card)
      _report(control, (on_card ? "print on a card " : "text ") + _whole(pixels) + " px high");
    if (layout.shortened()) _report(control, "text shortened");
    const float spare = pixels / 4;  // room above and below the letters
    // Sideways only the rounding slack is allowed, but up and down a quarter of the letter height:
    // at 20 px, 5 px may be hidden.
    if ((hidden.x > SLACK && !room.scrolls_x) || (hidden.y > spare && !room.scrolls_y))
      _report(control, "text cut off");
  }

  // ---- Things to press ----

  static bool _is_pressed(const Control& control) {
    const auto* button = dynamic_cast<const Button*>(&control);
    if (control.pointer == Pointer::ignore) return false;
    // A disabled button needs neither size nor reach; other controls count as soon as they can
    // take the focus.
    return button ? !button->disabled() : control.focus_mode != FocusMode::none;
  }

  // Whether a control is painted over the whole window, so that nothing below it can be used.
  bool _is_curtain(const Control& control) const {
    constexpr float SEEN = 0.3f;
    // What the control leaves uncovered of the window on each axis.
    const Vec2 left = _stage.size() - control.global_rect().clipped({{}, _stage.size()}).size;
    if (std::max(left.x, left.y) > SLACK) return false;
    const auto paints = [](const Node& node) {
      const auto* ground = dynamic_cast<const ColorBox*>(&node);
      return ground && ground->visible() && ground->color().a * ground->tint.a >= SEEN;
    };
    // Looks at the control and its direct children only; a ColorBox deeper down does not make it a
    // curtain.
    return paints(control) || std::any_of(control.children().begin(), control.children().end(),
                                          [&](const auto& child) { return paints(*child); });
  }

  void _target(const Control& control, const Room& room) {
    const Rect box = control.global_rect(), seen = box.clipped(room.seen);
    const bool gone_x = seen.size.x < box.size.x / 2, gone_y = seen.size.y < box.size.y / 2;
    // More than half out of view on an axis that scrolls: the player will bring it in first, so
    // nothing is checked. With 40 of 100 units in view it is skipped, with 60 it is measured.
    if ((gone_x && room.scrolls_x) || (gone_y && room.scrolls_y)) return;
    const Vec2 pixels = box.size * _pixels, hidden = (box.size - seen.size) * _pixels;
    // Judged by the whole box, not by the part in view, and by its shorter side.
    if (std::min(pixels.x, pixels.y) < SizeCheck::LEAST_TARGET - SLACK)
      _report(control, "to be pressed, but " + _whole(pixels.x) + " x " + _whole(pixels.y) + " px");
    // Returns because the hit test below needs a visible part, and one report of this kind is
    // enough.
    if ((hidden.x > SLACK && !room.scrolls_x) || (hidden.y > SLACK && !room.scrolls_y))
      return _report(control, "to be pressed, but cut off");
    const Control* hit = _stage.control_at(seen.center());
    // A hit on a child, such as a label inside a button, or on a parent counts as reaching the
    // control.
    const bool reached = hit && (hit == &control || hit->is_below(control) || control.is_below(*hit));
    // Under a curtain the control is out of use for now, so being covered is no fault.
    if (!reached && !(hit && _is_curtain(*hit)))
      _report(control, "to be pressed, but covered by " + (hit ? _name_of(*hit) : "nothing that answers"));
  }

  const Stage& _stage;
  const float _pixels = SizeCheck::SHORT_SIDE / TouchKit::PHONE_SIDE;  // for a unit
};

}  // namespace

std::vector<std::string> SizeCheck::faults() {
  Stage& stage = Stage::get();
  Survey survey(stage);
  Control* modal = FocusKit::open_modal();  // nothing else can be read or pressed
  // A modal is surveyed as if it stood alone, with the full window and full opacity, whatever its
  // parents are like.
  survey.look_at(modal ? *modal : stage.root(), {{{}, stage.size()}});
  return {survey.found.begin(), survey.found.end()};
}

}  // namespace qm
