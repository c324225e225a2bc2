// The ceremony in which a pack is torn open. It lies over the screen that opened the pack: the sealed pack waits for a
// swipe along its seam, its cards burst out into a pile, are turned over one by one, the best last, and lie in a grid
// at the end. A swipe, a tap, keys and pad all lead through it; everything can be skipped.
//
//   auto& ceremony = screen.add<PackOpening>();
//   ceremony.open(cards, "standard");        // as the server drew them
//   ceremony.finished.connect(screen, ...);  // it removes itself
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/json.h"
#include "base/warm_memory.h"
#include "ui/packs/hidden_below.h"
#include "ui/packs/pulled_card.h"
#include "ui/packs/tear_swipe.h"

namespace qm {

class CardDetail;
class InkedWord;
class LightRays;
class MouthLight;
class SealedPack;
class TearTrail;

class PackOpening : public Control {
 public:
  static constexpr int LAYER = 50;           // above the parts of its screen
  static constexpr float REVEAL_AT = 0.55f;  // a drag this far turns a card over for good
  static constexpr float GRID_GAP = 18;
  static bool animated();

  PackOpening();
  void open(const Json& pulls, const std::string& kind, const std::string& finish = "");
  Signal<> finished;  // once, just before the ceremony removes itself

  // Steps of the ceremony
  void reveal_next();  // opens the pack, turns the front card over, or goes on to the next card
  void reveal_all();   // does all steps in turn; in the summary it closes the ceremony
  void skip();         // jumps to the grid
  void finish();
  void open_detail(int index);

  // State
  enum class Phase { sealed, pile, summary, finished };
  Phase phase() const { return _phase; }
  bool all_revealed() const;
  const std::vector<PulledCard*>& cards() const { return _cards; }
  int front() const { return _front; }  // index in the pile; earlier cards lie in the tray

  void late_input(InputEvent& event) override;
  void resized() override { _lay_out(); }

 private:
  struct Swipe {  // over the sealed pack, from the press on
    Vec2 start;   // on the stage
    float progress = 0;
    int direction = 0;  // fixed by the first movement that is more than a tap
    Polygon path;
    TearSwipe::Seam seam;
  };
  struct Drag {  // of the front card
    Vec2 start, way;
    float progress = 0;
  };

  // Building and places: pack_opening.cpp
  void _build(const std::string& kind, const std::string& finish);
  std::unique_ptr<Control> _made_glow(Color wrapper) const;
  void _build_controls();
  void _lay_out();
  void _lay_out_texts();
  float _base() const;
  float _hint_top() const;
  void _show_phase();  // updates hint, buttons, cards and rail for the phase
  void _place_cards(bool animated);
  PulledCard::Place _place_of(int index) const;
  PulledCard::Place _grid_place(int index) const;
  PulledCard::Place _tray_place(int index) const;
  PulledCard::Stand _stand_of(int index) const;
  PulledCard* _front_card() const;
  Control* _first_focus() const;
  static TextureRef _country_of(const PulledCard& card);
  Task<> _make_ready();

  // Its course: pack_opening.cpp
  void _open_pack(bool animated);
  void _reveal(PulledCard& card, bool dragged);
  void _dismiss(Vec2 fling = {});
  void _summarize(bool animated);
  void _light_summary();
  Task<> _reveal_rest();
  void _end_motion();

  // Drags of the front card: pack_opening_drag.cpp
  void _card_input(int index, InputEvent& event);
  void _drag_to(Vec2 global);
  void _drop();

  // The pack: pack_opening_tear.cpp
  void _pack_input(InputEvent& event);
  void _swipe_to(Vec2 global);
  void _let_go(Vec2 global);
  void _note(Vec2 global);
  void _set_tear(float share, int direction, float pen);
  void _idle();
  void _stop_idle();
  void _burst(float precision);
  void _show_grade(float precision);
  void _blast(Vec2 at);
  void _spark(Vec2 at, Color color, int count);
  void _scatter(Vec2 from);
  void _eject(PulledCard& card, int index, Vec2 mouth);

  const WarmMemory _memory;  // pictures come and go while much moves
  Phase _phase = Phase::sealed;
  bool _revealing_all = false;
  int _front = 0;
  float _card_scale = 1.3f;
  Vec2 _middle;  // of pack, pile and rays
  Color _best;   // the color of the rarest card
  std::vector<PulledCard*> _cards;
  std::optional<Swipe> _swipe;
  std::optional<Drag> _drag;

  HiddenBelow _screen;
  TaskScope _steps;                      // tasks that a skip ends
  TweenList _tweens, _idling, _shining;  // _shining: of the rays
  Ref<CardDetail> _detail;

  // From back to front
  LightRays* _rays = nullptr;
  Control* _glow = nullptr;
  MouthLight* _beams = nullptr;
  SealedPack* _pack = nullptr;
  Control *_blasts = nullptr, *_sparks = nullptr;  // short-lived effects
  TearTrail* _trail = nullptr;
  Control *_night = nullptr, *_rail = nullptr, *_beside = nullptr;  // _beside: a tear may begin there too
  Label* _hint = nullptr;
  InkedWord* _grade = nullptr;
  Button *_action = nullptr, *_skip = nullptr;
};

}  // namespace qm
