// The finishes of a kind of pack as a ring of packs around a table. Drags and taps turn it, keys through `step`; a tap
// on the front pack takes it. Without models or a display it shows the picture of the selected pack.
#pragma once

#include <string>
#include <vector>

#include "core/player/pack_finishes.h"
#include "scene/space/particles3d.h"
#include "scene/tween.h"
#include "ui/packs/pack_ring.h"

namespace qm {

class PackDais;
class PackModel;
class PictureBox;
class WorldView;

class PackCarousel : public Control {
 public:
  PackCarousel();
  void build(const std::string& kind, std::vector<PackFinish> finishes, int64_t seed = -1,
             std::string_view preselected = "");
  const std::string& selected_finish() const { return _ring.front_id(); }  // "" without finishes
  Signal<std::string> selection_changed;  // another entry is at the front, even one of the same finish
  Signal<std::string> pack_activated;     // the front pack was tapped

  void set_interactive(bool on);
  void keep_between(float top, float foot);  // limits the packs' height on the screen, for text above and below
  void snap_to_index(int index, bool animated = true);
  void step(int entries, bool animated = true);  // 1: the pack to the right of the one at the front
  const PackRing& ring() const { return _ring; }
  const WorldView* space() const { return _space; }  // null when flat

  void input(InputEvent& event) override;
  void update(double dt) override;
  void resized() override;

 private:
  struct Entry {
    Node3D *holder, *floats;
    PackModel* pack;
    float phase, brightness = 1, scale = 1, lift = 0;
  };
  struct Drag {
    float x, travel = 0, speed = 0;  // speed of the last movement, in radians a second
    double time;
  };
  void _build_space();
  void _build_table(Color accent);
  void _frame_packs();
  void _turn_to(float offset, bool animated);
  void _turned();
  void _show_selection();
  void _place(float share);
  void _place(Entry& entry, int index, float share);
  void _release(Vec2 at);
  void _tap(Vec2 at);
  const PackFinish& _finish(int index) const;

  std::string _kind;
  std::vector<PackFinish> _finishes;
  PackRing _ring;
  int _front = 0;
  float _top = 0, _foot = 1e6f;  // limits of the packs' height on the screen
  std::optional<Drag> _drag;
  TweenRef _turning;
  double _time = 0;

  WorldView* _space = nullptr;
  std::vector<Entry> _entries;
  Node3D* _shadows = nullptr;
  Item3D* _glow = nullptr;
  Particles3D* _motes = nullptr;
  PackDais* _dais = nullptr;
  PictureBox* _flat = nullptr;
};

}  // namespace qm
