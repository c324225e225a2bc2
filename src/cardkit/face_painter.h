// Draws a card's face from its look: art, frame, stones, texts, in units (CardGeometry). It is never on the stage
// itself: FaceCache composes it into a picture once. A finish that changes the art needs a shader, so each layer then
// gets a painter of its own.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "cardkit/card_kit.h"
#include "cardkit/face_cache.h"
#include "cardkit/facets.h"
#include "cardkit/livery.h"
#include "scene/control.h"

namespace qm {

class FacePainter : public Control {
 public:
  // `card_width` is in pixels: small cards need only small pictures.
  explicit FacePainter(const FaceLook& look, FacePart part = {}, float card_width = CardKit::SMALL_IS_ENOUGH + 1);
  static Vec2 area();  // the card with its margins, in units
  static std::unique_ptr<Control> make(const FaceLook& look, FacePart part, float card_width);
  void draw(Canvas& canvas) override;

  // Boxes of the stones that show, in units: they hang over the card's edge, and effects keep off them.
  static std::vector<Rect> stones(const FaceLook& look);
  static std::vector<FaceRow> rows(const FaceLook& look);
  static std::vector<Polygon> settings(const FaceLook& look);  // outlines of stones, coins and studs, in units

  // Faults of this face: texts that overflow their box even at their smallest size, characters that no font has.
  static std::vector<std::string> problems(const FaceLook& look);

  // Which part of a layer's picture covers the card
  struct Placed {
    Vec2 from, step;  // uv at the card's upper left, and across the card
  };
  static Placed place_of(const Json& layer, Vec2 picture_size);
  static Vec2 fit_of(Vec2 picture_size);  // share of the picture that the card shows

 private:
  // Art and grounds
  void _art(Facets& facets, size_t layer);
  void _overlay(Facets& facets);
  void _detail_ground(Facets& facets);
  void _full_art_ground(Facets& facets);
  void _engraving(Facets& facets);
  void _bar(Facets& facets, float y, float left, float right);
  // Metal
  struct Stud {
    Vec2 at;
    float half;
  };
  static constexpr Stud TOP_STUD{{50, 5.4f}, 3.3f}, SIDE_STUD{{95.1f, 22.4f}, 2.9f}, RARITY_STONE{{50, 140.2f}, 4.5f};
  void _frame(Facets& facets);
  void _back(Facets& facets);
  void _mark(Facets& facets, Vec2 center, float width, Color color);
  // Elements
  void _elements(Facets& facets);
  bool _shows(const FaceElement& element) const;
  int _price_points() const;
  void _gem(Facets& facets, const FaceElement& element);
  void _price(Facets& facets, const FaceElement& element);
  static constexpr float PRICE_STEP = 9.4f, PRICE_RADIUS = 4.7f;
  bool _price_by_point(const FaceElement& element) const;  // one coin for each point, not for each color
  void _bars(Facets& facets, const FaceElement& element);
  void _counter_bar(Facets& facets, const std::string& counter, Rect box);
  void _text(Facets& facets, const FaceElement& element);
  void _ring(Facets& facets, const FaceElement& element);
  void _rank(Facets& facets, const FaceElement& element);

  std::string _fill_in(std::string_view text) const;  // replaces "{key}" by the record's value
  std::string _value(std::string_view key) const;
  int _number(std::string_view key) const;
  Color _color(const Json& record, std::string_view key, Color fallback) const;

  const FaceLook& _look;
  FacePart _part;
  const float _card_width;
  FaceLayoutRef _layout;
  const Livery& _livery;
  Polygon _outline;  // in units
  std::vector<std::string>* _problems = nullptr;
};

}  // namespace qm
