/*
 * Loads the rank table into the card kit on first need, answers its rules for the mastery rank and
 * builds the emblem from a rank element. Each entry point calls ranks_loaded() first, so callers
 * need not care about the order.
 */
#include "ui/cards/mastery_emblem.h"

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"
#include "cardkit/card_kit.h"
#include "cardkit/rank_element.h"

namespace qm {

namespace {

bool read = false;

}  // namespace

void MasteryEmblem::reset() { read = false; }

void MasteryEmblem::ranks_loaded() {
  // The static makes sure that the reset hook is registered a single time, however often this
  // runs.
  static const bool registered = (on_reset([] { MasteryEmblem::reset(); }), true);
  (void)registered;
  // The flag is set before reading, so a missing or malformed file is not tried again until
  // reset().
  if (std::exchange(read, true)) return;
  if (Json table = parse_json(read_file(data_path(RANKS_PATH))); table.is_array()) CardKit::set_ranks(std::move(table));
}

bool MasteryEmblem::shows(int level) {
  ranks_loaded();
  // Also the answer when the table has no mastery rank: levels from 1 on show.
  int64_t from = 1;
  for (const Json& rank : CardKit::ranks())
    if (get_text(rank, "id") == RANK_ID) from = get_int(rank, "show_from", 1);
  return level >= from;
}

std::string_view MasteryEmblem::show_mode() {
  ranks_loaded();
  // Returns one of the two constants, so the view does not depend on the table's text; an unknown
  // mode counts as "always".
  for (const Json& rank : CardKit::ranks())
    if (get_text(rank, "id") == RANK_ID) return get_text(rank, "show_mode") == SHOW_REVEAL ? SHOW_REVEAL : SHOW_ALWAYS;
  return SHOW_ALWAYS;
}

MasteryEmblem::MasteryEmblem(int shown, Vec2 box) : level(shown) {
  ranks_loaded();
  name = "MasteryEmblem";
  pointer = Pointer::ignore;
  set_minimum(box), set_size(box);
  constexpr float SHARPNESS = 3;
  // The tighter side decides, which keeps the proportions: a box of 250 by 160 gives min(0.5, 0.4)
  // = 0.4.
  const float scale = std::min(box.x / DESIGN.x, box.y / DESIGN.y);
  _element = &add<RankElement>("mastery",
                               Json{{"type", "rank"},
                                    {"rank", RANK_ID},
                                    {"level", std::to_string(level)},
                                    {"w", DESIGN.x},
                                    {"h", DESIGN.y},
                                    {"x", box.x / 2},
                                    {"y", box.y / 2}},
                               scale * SHARPNESS);
  _element->set_scale({scale, scale});
}

}  // namespace qm
