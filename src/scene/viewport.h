// A small stage of its own whose picture others draw: composed card faces, tilted pictures, 3D scenes.
#pragma once

#include "scene/control.h"

namespace qm {

class Target;

class Viewport : public Node {
 public:
  enum class Update { never, once, while_shown, always };  // once: at the next chance, then it stays `never`
  // `pixels`: size of its picture. `units`: size its controls are laid out in; 0: the same.
  explicit Viewport(Vec2 pixels, Vec2 units = {});
  void set_pixels(Vec2 pixels);
  Vec2 pixels() const { return _pixels; }
  void set_update(Update update);
  Update update_mode() const { return _update; }
  void draw_once();  // in this frame, whatever the mode
  Control& root() const { return *_root; }
  TextureRef texture() const;  // premultiplied; always the same one, also before the first drawing
  Image read_pixels() const;
  bool transparent = true;
  Color clear_color{0, 0, 0};  // when it is not transparent
  bool mipmaps = false;
  int samples = 0;  // 0 or 2
  // Set by a 3D scene; runs before the controls are drawn. The target is bound, with a cleared depth buffer;
  // its first row is the top of the picture, so y points down in clip space.
  std::function<void()> draw_3d;
  // With `draw_3d`: a number for the look of the scene. While it stays the same, and there are no controls, nothing is
  // drawn anew.
  std::function<uint64_t()> look_3d;

  void entered() override;
  void left() override;

 private:
  friend class Renderer;
  static std::vector<Viewport*>& _in_tree();
  Target& _make_target() const;
  bool _changed();  // since it was drawn last
  Vec2 _pixels, _units;
  Update _update = Update::while_shown;
  bool _due = false;
  uint64_t _drawn_in = 0, _look = 0;
  Control* _root;
  mutable std::shared_ptr<Target> _target;
};

// Draws a tree of controls outside the stage into a texture, at once. For composed pictures that are kept. With
// `may_wait` it returns null while a web page is still reading its pictures.
TextureRef compose(Control& root, Vec2 units, Vec2 pixels, bool mipmaps = true, bool may_wait = false);

// A part of the screen as it was drawn last, in interface units. Null without a display and outside of the screen.
TextureRef screen_part(const Rect& region);

}  // namespace qm
