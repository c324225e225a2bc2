/*
 * Turns a skin's manifest and the name of a layout into a list of placed elements with their
 * settings, and keeps one result for each pair of skin and layout. The constructor first swaps the
 * name of a small or large variant for the base layout it builds on, reads style and elements
 * under that base name, and then rewrites the elements from the variant's row in a table. Callers
 * get shared, constant results, so a painter can go on using one after the store has been emptied.
 */
#include "cardkit/face_layout.h"

#include <algorithm>
#include <map>
#include <span>

namespace qm {

namespace {

std::map<std::pair<std::string, std::string>, FaceLayoutRef>& known() {
  static std::map<std::pair<std::string, std::string>, FaceLayoutRef> layouts;
  return layouts;
}

// Shallow: a nested object in `from` replaces the one in `into` whole, and keys that only `into`
// has stay.
void merge(Json& into, const Json& from) {
  for (const auto& member : from.items()) into[member.key()] = member.value();
}

// Id and type come from the record before the overrides, so a layout can't change them. Visibility
// and box are read after the merge, so it can change those.
FaceElement read_element(const Json& written, std::string_view layout) {
  FaceElement element{get_text(written, "id"), get_text(written, "type"), {}, true, written};
  merge(element.record, get_record(get_record(written, "layouts"), layout));
  element.record.erase("layouts");
  element.visible = get_bool(element.record, "visible", true);
  const auto number = [&](const char* key) {
    return static_cast<float>(get_real(element.record, key)) / FaceLayout::GRID;
  };
  const Vec2 size{number("w"), number("h")};
  // The manifest gives the middle of a box, the rectangle its upper left corner: x 500, y 700, w
  // 200, h 100 become a size of 20 by 10 at 40, 65.
  element.box = {Vec2{number("x"), number("y")} - size / 2, size};
  return element;
}

// Places in units; without a width an element is left out.
struct SmallFace {
  std::string_view layout;
  struct Stone {
    float x, y, width;
  } cost, attack, health, shield;
  float name_size, name_y, night_from;  // no size: no name
};
constexpr SmallFace SMALL_FACES[] = {
    {FaceLayout::ON_BOARD, {}, {22, 118, 37}, {78, 118, 37}, {80, 83.5f, 32}, 0, 0, 0},
    {FaceLayout::IN_HAND, {20.5f, 26.5f, 37}, {21.5f, 118, 34}, {78.5f, 118, 34}, {80, 33, 27}, 18.6f, 74, 42},
    {FaceLayout::IN_WIDE_HAND, {20.5f, 26.5f, 37}, {21.5f, 118, 34}, {78.5f, 118, 34}, {80, 33, 27}, 15.5f, 83, 50},
    {FaceLayout::IN_LIST, {7, 23, 27.5f}, {7, 123.5f, 26}, {93, 123.5f, 26}, {93, 100, 21}, 10.9f, 105, 68}};

void make_small(FaceElement& element, const SmallFace& small) {
  const auto stone = [&](std::string_view id, const SmallFace::Stone& place) {
    if (element.id != id) return;
    // This can only hide: what the manifest has hidden stays hidden. A place left as {} has width
    // 0, as the cost has on the board.
    element.visible = element.visible && place.width > 0;
    element.box = {Vec2{place.x, place.y} - Vec2{place.width, place.width} / 2, {place.width, place.width}};
  };
  stone("cost", small.cost), stone("attack", small.attack);
  stone("health", small.health), stone("shield", small.shield);
  const bool on_board = small.cost.width <= 0;
  if (element.type == "rank" || element.type == "bars" || (on_board && element.type == "stones"))
    element.visible = false;  // their print would be too small
  if (element.id != "name") return;
  constexpr Vec2 ROOM{88, 56};
  constexpr float BROKEN = 0.6f;  // the smallest share of its size to which a long word shrinks
  element.visible = element.visible && small.name_size > 0;
  // Centered on name_y: in the hand, 74 gives a box from 46 to 102 in height and from 6 to 94
  // across.
  element.box = {Vec2{50, small.name_y} - ROOM / 2, ROOM};
  element.record["size"] = element.record["unbroken_size"] = element.record["broken_size"] = small.name_size;
  element.record["min_size"] = small.name_size * BROKEN;
  if (small.layout == FaceLayout::IN_LIST) element.record["narrow"] = 70;  // leaves room for the numbers beside it
  element.record["lines"] = 3;
  // A last line that is wider than the gap between the numbers ends above them.
  element.record["foot"] = small.attack.y - small.attack.width / 2;
  // Taking off one whole width removes half a stone at either end, which holds because both stones
  // are equally wide in each row of the table. In the hand, 78.5 - 21.5 - 34 leaves 23.
  element.record["foot_width"] = small.health.x - small.attack.x - small.attack.width;
  element.record["shadow"] = 0.9;
}

struct TextFace {
  std::string_view layout;
  float tag, rules, least_rules;  // sizes in units; no tag without one
  Rect room;                      // for the rules
};
constexpr TextFace TEXT_FACES[] = {{FaceLayout::HELD, 3.7f, 5.7f, 3.5f, {16, 97.4f, 68, 25.2f}},
                                   {FaceLayout::SHOWN, 0, 6.6f, 4.6f, {12, 94, 76, 30}}};

// Held has a tag and leaves the name's size alone; Shown has none, so its tag is hidden and its
// name is set to 7.6.
void make_large(FaceElement& element, const TextFace& large) {
  if (element.id == "tag") {
    element.visible = element.visible && large.tag > 0;
    element.record["size"] = large.tag;
    element.box = element.box.grown(1);
  } else if (element.id == "name" && large.tag <= 0) {
    element.record["size"] = 7.6f;
  } else if (element.id == "rules") {
    element.box = large.room;
    element.record["size"] = large.rules;
    element.record["min_size"] = large.least_rules;
  } else if (element.type == "rank") {
    element.visible = false;
  }
}

// Null tells the constructor that the layout isn't a variant of this kind. Other results point
// into a constant table and stay valid for the whole run.
template <class Face>
const Face* named(std::span<const Face> faces, std::string_view layout) {
  const auto found = std::find_if(faces.begin(), faces.end(), [&](const Face& face) { return face.layout == layout; });
  return found == faces.end() ? nullptr : &*found;
}

}  // namespace

LayerPlace LayerPlace::of(const Json& layer) {
  const Json& transform = get_record(layer, "transform");
  const auto pair = [&](const char* key, Vec2 fallback) {
    // A list that isn't exactly two numbers gives the fallback, so a malformed scale leaves the
    // picture's size alone.
    const Json& list = get_list(transform, key);
    return list.size() == 2 && list[0].is_number() && list[1].is_number()
               ? Vec2{list[0].get<float>(), list[1].get<float>()}
               : fallback;
  };
  return {get_bool(transform, "tile"), get_bool(transform, "on"), pair("offset", {}), pair("scale", {1, 1})};
}

FaceLayout::FaceLayout(const Json& manifest, std::string_view layout) {
  // Both lookups need the name that was asked for, so they come before the lines that replace it.
  // No name is in both tables, so at most one of the two is set.
  const SmallFace* small = named<SmallFace>(SMALL_FACES, layout);
  const TextFace* large = named<TextFace>(TEXT_FACES, layout);
  if (small) layout = FULL_ART, plate = false, night_from = small->night_from;
  if (large) layout = DETAIL;
  full_art = layout == FULL_ART;
  const Json& style = get_record(get_record(manifest, "layout_styles"), layout);
  frame_style = get_record(manifest, "frame_style");
  merge(frame_style, get_record(style, "frame_style"));
  const Json& art = get_record(style, "art_window");
  window = {get_bool(art, "on"), static_cast<float>(get_real(art, "y")), static_cast<float>(get_real(art, "h"))};
  show_gems = get_bool(style, "show_gems", true);
  // Records that aren't objects are skipped, so an index into `elements` can differ from the one
  // in the manifest.
  for (const Json& written : get_list(manifest, "elements"))
    if (written.is_object()) elements.push_back(read_element(written, layout));
  for (FaceElement& element : elements) {
    if (small) make_small(element, *small);
    if (large) make_large(element, *large);
  }
}

FaceLayoutRef FaceLayout::of(const std::string& skin, const Json& manifest, const std::string& layout) {
  // A new pair inserts an empty reference, which is filled at once; if building throws, it stays
  // empty and the next call tries again. For a pair already filled, the manifest isn't read.
  FaceLayoutRef& found = known()[{skin, layout}];
  if (!found) found = std::make_shared<const FaceLayout>(manifest, layout);
  return found;
}
void FaceLayout::forget() { known().clear(); }

// With duplicate ids the first one wins, which is the one furthest back.
int FaceLayout::index_of(std::string_view id) const {
  for (size_t i = 0; i < elements.size(); ++i)
    if (elements[i].id == id) return static_cast<int>(i);
  return -1;
}
const FaceElement* FaceLayout::element(std::string_view id) const {
  const int index = index_of(id);
  return index < 0 ? nullptr : &elements[index];
}

}  // namespace qm
