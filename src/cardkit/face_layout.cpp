#include "cardkit/face_layout.h"

#include <map>

namespace qm {

namespace {

std::map<std::pair<std::string, std::string>, FaceLayoutRef>& known() {
  static std::map<std::pair<std::string, std::string>, FaceLayoutRef> layouts;
  return layouts;
}

void merge(Json& into, const Json& from) {
  for (const auto& member : from.items()) into[member.key()] = member.value();
}

FaceElement read_element(const Json& written, std::string_view layout) {
  FaceElement element{get_text(written, "id"), get_text(written, "type"), {}, true, written};
  merge(element.record, get_record(get_record(written, "layouts"), layout));
  element.record.erase("layouts");
  element.visible = get_bool(element.record, "visible", true);
  const auto number = [&](const char* key) {
    return static_cast<float>(get_real(element.record, key)) / FaceLayout::GRID;
  };
  const Vec2 size{number("w"), number("h")};
  element.box = {Vec2{number("x"), number("y")} - size / 2, size};
  return element;
}

}  // namespace

LayerPlace LayerPlace::of(const Json& layer) {
  const Json& transform = get_record(layer, "transform");
  const auto pair = [&](const char* key, Vec2 fallback) {
    const Json& list = get_list(transform, key);
    return list.size() == 2 && list[0].is_number() && list[1].is_number()
               ? Vec2{list[0].get<float>(), list[1].get<float>()}
               : fallback;
  };
  return {get_bool(transform, "tile"), get_bool(transform, "on"), pair("offset", {}), pair("scale", {1, 1})};
}

FaceLayout::FaceLayout(const Json& manifest, std::string_view layout) : full_art(layout == FULL_ART) {
  const Json& style = get_record(get_record(manifest, "layout_styles"), layout);
  frame_style = get_record(manifest, "frame_style");
  merge(frame_style, get_record(style, "frame_style"));
  const Json& art = get_record(style, "art_window");
  window = {get_bool(art, "on"), static_cast<float>(get_real(art, "y")), static_cast<float>(get_real(art, "h"))};
  show_gems = get_bool(style, "show_gems", true);
  for (const Json& written : get_list(manifest, "elements"))
    if (written.is_object()) elements.push_back(read_element(written, layout));
}

FaceLayoutRef FaceLayout::of(const std::string& skin, const Json& manifest, const std::string& layout) {
  FaceLayoutRef& found = known()[{skin, layout}];
  if (!found) found = std::make_shared<const FaceLayout>(manifest, layout);
  return found;
}
void FaceLayout::forget() { known().clear(); }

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
