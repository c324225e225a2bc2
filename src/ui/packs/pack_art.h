// A sealed pack: a foil wrapper with crimped ends and a jagged line near its top along which it tears. It has two
// halves of the whole pack's size, the strip that is torn off and the body; each draws only its own part.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "core/player/pack_finishes.h"
#include "scene/widgets.h"

namespace qm {

class PackArt : public Control {
 public:
  static constexpr float CUT = 0.17f;              // height of the tear line, a share of the pack's
  static constexpr int TEETH = 16, JAGS = 13;      // teeth of each end; points of the tear line
  static const std::array<float, JAGS>& jitter();  // height offsets of the tear line's points, the same for every pack

  explicit PackArt(bool is_top_half);
  void dress(const PackFinish& finish, std::string_view kind);
  void set_sheen(float at) { _sheen = at, redraw(); }  // 0 to 1: a light passes over the foil; below 0: none
  void set_tear(float share, int direction);           // direction 1: from the left edge; -1: from the right one
  Color foil() const { return _foil; }
  float tear() const { return _tear; }
  int direction() const { return _direction; }
  float lift(float x) const { return _is_top_half ? _strip_lift(x) : 0; }  // of the torn strip
  Polygon outline() const;  // the points of the tear line are those whose y is not at an end
  void draw(Canvas& canvas) override;

 private:
  float _strip_lift(float x) const;
  float _jag(int point) const { return (CUT + jitter()[point]) * size().y; }
  void _draw_band(Canvas& canvas, const Polygon& outline, float left, float width, float strength) const;
  void _draw_rim(Canvas& canvas, const Polygon& outline) const;
  void _draw_torn_edge(Canvas& canvas) const;
  Polygon _torn_edge(bool of_strip) const;  // as far as it is torn

  const bool _is_top_half;
  TextureRef _picture;
  Color _foil{0.36f, 0.22f, 0.6f};
  float _sheen = -1, _tear = 0;
  int _direction = 1;
};

// The text on a pack: its name, and the name of the game's maker
class PackWords : public Control {
 public:
  // Font sizes of the name, in widths of the pack. Only LARGE shows the maker.
  static constexpr float LARGE = 0.085f, SMALL = 0.064f;
  explicit PackWords(std::string_view kind);
  Label *title, *emblem;
  void set_letters(float share) { _letters = share, resized(); }
  void resized() override;

 private:
  float _letters = LARGE;
};

// A whole pack: both halves and the text
class PackView : public Control {
 public:
  PackView(std::string_view kind, std::string_view finish);
  PackArt *body, *top;
  PackWords* words;
  void set_sheen(float at) { body->set_sheen(at), top->set_sheen(at); }
  void set_tear(float share, int direction) { body->set_tear(share, direction), top->set_tear(share, direction); }
  void resized() override;

  static std::string name_of(std::string_view kind);    // "Standard pack"; an unknown kind itself
  static std::string about(std::string_view kind);      // may be empty
  static Color color_of(std::string_view kind);         // of a wrapper without a finish
  static TextureRef picture_of(std::string_view kind);  // may be null
};

}  // namespace qm
