// The light that comes out of packs and around rewards: glows, rays, rings, sparks and the stroke of a swipe.
#pragma once

#include <memory>
#include <string>

#include "scene/particles.h"
#include "scene/tween.h"
#include "scene/widgets.h"

namespace qm {

ParticleLook spark_look(Color color, int wished);  // all at once, in every direction, falling

// Rays around the middle, with bundles of cut lines between them. They can open onto a picture, the country that a card
// comes from, which stays still while the rays turn.
class LightRays : public Control {
 public:
  static constexpr int COUNT = 16;
  explicit LightRays(Color color);
  void spin(bool on);
  void set_color(Color color) { _color = color, redraw(); }
  void set_window(TextureRef picture);
  void open_window(float share) { _open = share, redraw(); }  // 0: only light, 1: picture up to the ends of the rays
  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  void _draw_ray(Canvas& canvas, float from, float to) const;
  void _draw_cuts(Canvas& canvas, float middle) const;
  float _reach() const { return std::max(size().x, size().y) / 2; }
  Color _color;
  TextureRef _window;
  float _open = 0, _angle = 0;
  double _time = 0, _shown = 0;
};

// A ragged ring that a blast drives outward.
class BurstRing : public Control {
 public:
  BurstRing(Color color, float seed) : _color(color), _seed(seed) { pointer = Pointer::ignore; }
  Property<float> radius();
  Property<float> width();
  void draw(Canvas& canvas) override;

 private:
  const Color _color;
  const float _seed;
  float _radius = 10, _width = 6;
};

// Beams out of the mouth of a pack that is being torn; its origin is the middle of the mouth.
class MouthLight : public Control {
 public:
  MouthLight();
  void shine(float share, float pack_width) { _share = share, _width = pack_width, redraw(); }
  void draw(Canvas& canvas) override;

 private:
  float _share = 0, _width = 1;
};

// A word on a stroke of ink, for how well a pack was torn.
class InkedWord : public Control {
 public:
  InkedWord();
  void set_word(const std::string& text, Color color);
  void set_letters(float size);  // the control becomes as large as the stroke
  void draw(Canvas& canvas) override;

 private:
  Label* _word;
  float _letters = 64;
};

// The trail of a swipe: the stroke of a broad pen, with its nib at the head.
class TearTrail : public Control {
 public:
  explicit TearTrail(Color tint);
  void show_path(const Polygon& path) { _path = path, redraw(); }
  void draw(Canvas& canvas) override;

 private:
  void _stroke(Canvas& canvas, float width, Color color) const;
  void _draw_nib(Canvas& canvas, float height) const;
  Polygon _path;
  const Color _tint;
};

}  // namespace qm
