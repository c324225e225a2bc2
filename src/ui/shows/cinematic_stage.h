// Fills the screen with one great card in three beats: a bang, the card's scene, and a flash over the card's slot. It
// runs by itself; any press, accept or cancel skips it.
#pragma once

#include <functional>
#include <memory>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

struct CinematicOptions {
  double pace = 1;
  std::function<std::unique_ptr<Control>(CardRef)> scene_provider;  // unset, or returns null: a CinematicScene
  Control* target = nullptr;                                        // the slot
};

class CinematicStage : public Control {
 public:
  static constexpr std::string_view NAME = "CinematicStage", MARK = "cinematic_stage";
  static constexpr double PANEL_TIME = 0.34, SCENE_TIME = 1.1, FLASH_TIME = 0.26;
  enum class Beat { none, panel, scene, flash, done };

  // Null without a card or with flights off. Dismisses one that already runs on the host.
  static CinematicStage* play(Control& host, CardRef card, const CinematicOptions& options = {});
  static void dismiss(Control& host);
  static bool shows(const Control& host);

  void skip();
  Beat beat() const { return _beat; }
  Signal<> skipped, finished;  // `finished` is emitted once, however the show ends

  CinematicStage(Control& host, CardRef card, const CinematicOptions& options);
  void input(InputEvent& event) override;
  void late_input(InputEvent& event) override;

 private:
  Task<> _run();
  void _show_panel();
  void _show_scene();
  void _show_flash();
  void _close(bool by_player);

  const CardRef _card;
  const double _pace;
  const Color _accent;
  const std::function<std::unique_ptr<Control>(CardRef)> _provider;
  const Ref<Control> _host, _target;
  Beat _beat = Beat::none;
};

}  // namespace qm
