// Composes what lies on the cards of the table: badges and notes of a unit, a card back, the modules of a hand card. A
// key names all that a face shows; requests with the same key share one picture. The number of viewports for faces is
// fixed, a few are drawn in each frame, and an unused face stays until its viewport is needed.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "scene/viewport.h"
#include "ui/board/slot_view.h"

namespace qm {

// What lies on a card of the player's hand beside its module
struct HandNotes {
  std::string keywords;    // that show on this face, as a key
  bool text_face = false;  // false: the face that is all art
  int missing_essence = 0;
  static HandNotes of(CardRef card, bool text_face, int missing_essence);
  bool empty() const { return keywords.empty() && missing_essence == 0; }
};

class CardFaceRenderer : public Node {
 public:
  static constexpr int MAX_VIEWPORTS = 32;
  static constexpr Vec2 FACE_SIZE = SlotView::SIZE;
  static constexpr float QM_INSET = CardFaceLab::OVERHANG_INSET;  // what a card fills of its face
  using Builder = std::function<std::unique_ptr<Control>()>;      // makes what a face shows when its turn comes

  CardFaceRenderer();

  // Shows a face. Its picture is returned at once, but is empty or an older one while the face is pending. Null: every
  // viewport is in use. Low priorities are drawn first.
  TextureRef acquire(const std::string& key, Builder build, int priority = 0);
  void release(const std::string& key);
  bool is_pending(const std::string& key) const;
  bool has_face(const std::string& key) const { return _faces.count(key) > 0; }
  Signal<const std::string&> face_drawn;
  Control* face_root(const std::string& key);  // what the builder made, drawn now if need be; null: no such face
  void flush();                                // draws all that wait
  void update(double dt) override;

  // What a face shows, as a key and as a builder
  static std::string slot_key(const SlotFaceArgs& args);  // empty without a card
  static Builder build_slot(const SlotFaceArgs& args);
  static std::string back_key(const std::string& back_id, const std::string& kind, Color tint);
  static Builder build_back(const std::string& back_id, Color tint);
  static std::string unit_key(CardRef card, const ShownStats& stats, CardRef module);
  static std::string hand_back_key(const std::string& back_id, Color tint);
  static Builder build_hand_back(const std::string& back_id, Color tint);
  static std::string hand_overlay_key(CardRef card, CardRef module, const HandNotes& notes = {});
  static Builder build_hand_overlay(CardRef card, CardRef module, const HandNotes& notes = {});

  // A hand card has other proportions: it shows this part of its face.
  static Rect hand_uv();
  static Vec2 hand_card_size(float width);

  struct Counts {
    int renders = 0, hits = 0, recycled = 0, overflows = 0, draws = 0, max_queue = 0;
  };
  const Counts& counts() const { return _counts; }
  int viewport_count() const { return static_cast<int>(_stages.size()); }
  int referenced_count() const;
  size_t texture_bytes() const;

 private:
  struct Face {
    Viewport* stage;
    int refs = 1;
    uint64_t used, made;  // when it was asked for last, and first
    bool drawn = false;
    Builder build;
    int priority;
  };
  Viewport* _free_stage();
  void _queue_up(const std::string& key, Face& face, int priority);
  bool _draw(const std::string& key);

  int _most, _per_frame;
  float _scale;
  std::vector<Viewport*> _stages;
  std::map<std::string, Face, std::less<>> _faces;
  std::vector<std::string> _queue;
  uint64_t _tick = 0;
  ThemeRef _theme;
  Counts _counts;
};

}  // namespace qm
