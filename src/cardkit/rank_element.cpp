#include "cardkit/rank_element.h"

#include "cardkit/card_kit.h"
#include "cardkit/livery.h"
#include "cardkit/stones.h"

namespace qm {

RankElement::RankElement(std::string element_id, Json record)
    : id(std::move(element_id)),
      _rank(get_text(record, "rank")),
      _level(std::atoi(get_text(record, "level").c_str())),
      _animation(animation_of(_rank, _level)) {
  pointer = Pointer::ignore;
  const auto number = [&](const char* key) { return static_cast<float>(get_real(record, key)); };
  const Vec2 box{number("w"), number("h")};
  set_rect({Vec2{number("x"), number("y")} - box / 2, box});
  set_pivot(box / 2);
}

const Json* RankElement::level_record(std::string_view rank, int level) {
  for (const Json& entry : CardKit::ranks()) {
    if (get_text(entry, "id") != rank) continue;
    const Json& levels = get_list(entry, "levels");
    return level < 1 || levels.empty() ? nullptr : &levels[std::min<size_t>(level, levels.size()) - 1];
  }
  return nullptr;
}

MotionSequence RankElement::animation_of(std::string_view rank, int level) {
  static const Json USUAL = {{"enter", 0.5},
                             {"hold", 0.9},
                             {"exit", 0.35},
                             {"tracks",
                              {{{"layer", "card"}, {"prop", "opacity"}, {"keys", {{0, 0}, {0.2, 1, "out_quad"}}}},
                               {{"layer", "card"}, {"prop", "scale"}, {"keys", {{0, 1.9}, {0.5, 1, "out_back"}}}}}}};
  const Json* record = level_record(rank, level);
  if (!record) return {};
  const Json* own = qm::find(*record, "animation");
  return read_motion(own ? *own : USUAL);
}

void RankElement::draw(Canvas& canvas) {
  const Json* record = level_record(_rank, _level);
  if (!record) return;
  const auto color = [&](const char* key, Color fallback) {
    return Color::parse(get_text(*record, key)).value_or(fallback);
  };
  Facets facets(canvas);
  const float half = std::min(size().x / 2.5f, size().y / 2.1f);
  Stones::emblem(facets, size() / 2, {half * 1.15f, half}, color("color", Livery::GOLD), color("accent", {1, 1, 1}),
                 static_cast<int>(get_int(*record, "pips", _level)));
}

}  // namespace qm
