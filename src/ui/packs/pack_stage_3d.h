// One pack in 3D. In the shop it sways in the light; in the ceremony it stands on a dais, leans with the swipe that
// tears it, and bursts. It takes no input: its owner drives it.
//
//   if (PackStage3D::available()) {
//     auto& stage = add<PackStage3D>();
//     if (!stage.setup("standard")) stage.free_later();  // then the flat pack is shown
//   }
#pragma once

#include <memory>
#include <string>

#include "scene/space/particles3d.h"
#include "scene/space/world_view.h"
#include "ui/packs/pack_dais.h"
#include "ui/packs/pack_model.h"
#include "ui/packs/tear_swipe.h"

namespace qm {

class PackStage3D : public WorldView {
 public:
  static constexpr float FOV = 30;
  static bool available();  // needs a display, animations and the model

  PackStage3D();
  bool setup(const std::string& kind, bool cinematic = false, const std::string& finish = "");
  static TextureRef wrapper(const std::string& kind, const std::string& finish = "");  // its largest picture
  // `pack_share`: height of the pack; `raised`: its distance above the middle. Both in shares of the visible height.
  void set_framing(float pack_share, float raised = 0);

  TearSwipe::Seam seam_line_local() const;  // in the pack's present pose, in the control's units
  // `share`: how much is torn. `pen`: the pen's distance from the edge where the tear began, in widths of the pack.
  void set_tear(float share, float pen = -1);
  void set_tear_dir(int direction);
  void follow_pointer(bool on) { _follows = on; }  // the swaying pack turns a little toward the pointer
  void stop_idle() { _idle = false; }              // the pack keeps its pose from now on
  void burst();                                    // once

  const PackModel* pack() const { return _pack; }
  void update(double dt) override;

 private:
  static PackFinish _finish(const std::string& kind, const std::string& id);
  static TextureRef _printed(const std::string& kind, const std::string& finish, bool cinematic);
  void _light();
  void _build_dais();
  void _pose(float passed);
  void _lean(float passed);
  void _burst_pose();
  void _glow();

  bool _cinematic = false, _idle = true, _bursting = false, _follows = false;
  double _time = 0, _burst_time = 0;
  float _tear = 0, _pen = 0, _flare = 0, _shake = 0;
  int _direction = 1;
  float _pack_share = 0.86f, _raised = 0, _base_distance = 1, _distance = 1, _height = 0;
  Color _accent;
  Node3D* _pivot = nullptr;
  PackModel* _pack = nullptr;
  Vec2 _towards;                          // the pointer's place, smoothed
  Vec3 _leant{0, 0, 0}, _stood{0, 0, 0};  // the pack's pose when the burst began
  float _swept = 0;                       // brightness of the passing light at that moment
  PackDais* _dais = nullptr;
  Item3D* _mouth = nullptr;
};

}  // namespace qm
