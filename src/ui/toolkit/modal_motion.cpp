/*
 * Fades a dialog in and out while its panel grows or shrinks around its middle. There is no object
 * per dialog: the running tween, the closing state and the panel are marks on the modal, the rest
 * scale is one on the panel, so attach has to come first for the panel to take part. open and
 * close both stop what is running before they start their own tween, and both end in rest, which
 * leaves full alpha and the rest scale.
 */
#include "ui/toolkit/modal_motion.h"

#include "core/presentation/presentation_tokens.h"
#include "scene/tween.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/sfx.h"

namespace qm {

namespace {

// Marks: on the modal, and the last one on its panel
constexpr std::string_view PANEL = "_modal_motion_panel", TWEEN = "_modal_motion_tween",
                           CLOSING = "_modal_motion_closing";
constexpr std::string_view REST = "_modal_motion_rest";

// Drops the closing mark too, so a dialog opened again while it closes no longer counts as
// closing.
void stop(Control& modal) {
  if (const TweenRef running = modal.mark<TweenRef>(TWEEN)) running->stop();
  modal.remove_mark(TWEEN);
  modal.remove_mark(CLOSING);
}

void rest(Control& modal) {
  stop(modal);
  modal.set_alpha(1);
  if (Control* panel = ModalMotion::panel_of(modal)) panel->display().scale = ModalMotion::rest_scale(*panel);
}

Vec2 closed_scale(const Control& panel) {
  return ModalMotion::rest_scale(panel) * static_cast<float>(PresentationTokens::num("motion.modal.from_scale"));
}

Curve curve_of(std::string_view token, std::string_view direction) {
  return curve_named(PresentationTokens::curve(token, direction));
}

// Fades the modal and scales its panel in one animation that replaces the one before.
TweenRef animate(Control& modal, std::string_view time_token, float alpha, Curve fade, bool to_rest, Curve grow) {
  // Only the goals are given here: a dialog closed while it still opens fades from the alpha it
  // has reached.
  const double seconds = PresentationTokens::num(time_token);
  const TweenRef made = make_tween(modal);
  modal.set_mark(TWEEN, made);
  made->to(seconds, alpha_of(modal), alpha).curve(fade);
  if (Control* panel = ModalMotion::panel_of(modal))
    made->with()
        .to(seconds, zoom_of(*panel), to_rest ? ModalMotion::rest_scale(*panel) : closed_scale(*panel))
        .curve(grow);
  return made;
}

}  // namespace

bool ModalMotion::enabled() { return Fx::flights_on(); }

// ---- The panel ----

void ModalMotion::attach(Control& modal, Control& panel) {
  modal.set_mark(PANEL, Ref<Control>(panel));
  panel.display().pivot = {0.5f, 0.5f};
}

bool ModalMotion::is_attached(const Control& modal) { return panel_of(modal) != nullptr; }

Control* ModalMotion::panel_of(const Control& modal) { return modal.mark<Ref<Control>>(PANEL).get(); }

// Takes effect at once and is also the goal of later animations; closed_scale is a share of it.
void ModalMotion::set_rest_scale(Control& panel, Vec2 scale) {
  panel.set_mark(REST, scale);
  panel.display().scale = scale;
}

Vec2 ModalMotion::rest_scale(const Control& panel) { return panel.mark(REST, Vec2(1, 1)); }

// ---- Opening and closing ----

void ModalMotion::open(Control& modal) {
  Sfx::play("open");
  stop(modal);
  modal.show();
  if (!enabled() || !modal.in_tree()) return rest(modal);
  modal.set_alpha(0);
  if (Control* panel = panel_of(modal)) panel->display().scale = closed_scale(*panel);
  animate(modal, "motion.modal.open.time", 1, Curve::sine_out, true, curve_of("motion.modal.open.curve", "out"))
      ->on_finished.connect(modal, [&modal] { rest(modal); });
}

void ModalMotion::close(Control& modal, std::function<void()> finish) {
  // A call on a hidden or closing dialog is dropped together with its `finish`, which is then not
  // called.
  if (!modal.visible() || is_closing(modal)) return;
  Sfx::play("close");
  stop(modal);
  // The closing mark goes first, so `finish` sees a dialog that is no longer closing. `finish` may
  // also destroy the modal, hence the reference and the second check. Rest comes last: restoring
  // full alpha before `finish` has hidden the dialog would make it flash up.
  const auto end = [modal = Ref<Control>(modal), finish = std::move(finish)] {
    modal->remove_mark(CLOSING);
    if (finish) finish();
    if (modal) rest(*modal);  // ready for the next time
  };
  if (!enabled() || !modal.in_tree()) {
    // Without animation `finish` runs before close returns.
    rest(modal);
    return end();
  }
  // After stop, which would remove the mark again.
  modal.set_mark(CLOSING, true);
  const Curve curve = curve_of("motion.modal.close.curve", "in");
  animate(modal, "motion.modal.close.time", 0, curve, false, curve)->on_finished.connect(modal, end);
}

bool ModalMotion::is_animating(const Control& modal) {
  const TweenRef running = modal.mark<TweenRef>(TWEEN);
  return running && running->running();
}

// The mark alone is not enough: without a running tween the dialog can be closed anew.
bool ModalMotion::is_closing(const Control& modal) { return modal.has_mark(CLOSING) && is_animating(modal); }

}  // namespace qm
