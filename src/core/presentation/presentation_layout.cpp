/*
 * Gives the placement of the battle screen's zones from one shared layout document. value_error
 * judges the entries when the document is loaded, so zone() finds entries that have passed it, and
 * readable() fills the fields they leave out. Nothing is cached here: zone() asks for the
 * breakpoint on each call, so a change of breakpoint shows at the next lookup.
 */
#include "core/presentation/presentation_layout.h"

#include <cmath>

#include "base/text.h"
#include "core/catalogue/vocab.h"
#include "core/presentation/presentation_tokens.h"

namespace qm {

namespace {

// A field that readable() reads must be listed here too, or value_error refuses the whole entry
// that uses it.
constexpr std::array<std::string_view, 7> FIELDS = {"x", "y", "scale", "unit", "width", "height", "layer"};

PresentationDocument& layout_document() {
  static PresentationDocument one(PresentationLayout::PATH, PresentationLayout::FORMAT, PresentationLayout::VERSION,
                                  PresentationLayout::value_error);
  return one;
}

bool outside_scale(double value) {
  return value < PresentationLayout::MIN_SCALE || value > PresentationLayout::MAX_SCALE;
}

}  // namespace

// Lookups

ZoneRecord PresentationLayout::zone(std::string_view name) {
  // An entry is taken whole from the first section that has it, not merged field by field: {"x":
  // 0.1} under phone-portrait hides a base entry {"scale": 1.2}, and the scale is 1 again. No
  // board is passed, so the section "boards" has no effect here.
  const Json* value =
      PresentationFile::overriding(layout_document().data(), name, PresentationTokens::breakpoint_name());
  return value ? readable(*value) : ZoneRecord{};
}

ZoneRecord PresentationLayout::readable(const Json& value) {
  ZoneRecord record;
  record.in_pixels = get_text(value, "unit", REL) == PX;
  record.x = get_real(value, "x");
  record.y = get_real(value, "y");
  record.scale = get_real(value, "scale", 1);
  record.width = get_real(value, "width", 1);
  record.height = get_real(value, "height", 1);
  record.layer = static_cast<int>(get_int(value, "layer"));
  return record;
}

Vec2 PresentationLayout::offset_px(const ZoneRecord& record, Vec2 screen_size) {
  const Vec2 offset(static_cast<float>(record.x), static_cast<float>(record.y));
  // A relative offset of (0.1, -0.05) on a screen of 1920 x 1080 gives (192, -54).
  return record.in_pixels ? offset : offset * screen_size;
}

PresentationFile::Resolution PresentationLayout::resolve(const Json& document, std::string_view name,
                                                         std::string_view breakpoint) {
  return PresentationFile::resolve(document, name, breakpoint, Json::object());
}

// The document

std::string PresentationLayout::value_error(const std::string& name, const Json& value) {
  if (!contains(ZONES, name)) return "unknown zone";
  if (!value.is_object()) return "must be an object";
  for (const auto& field : value.items())
    if (!contains(FIELDS, field.key())) return "unknown field \"" + field.key() + "\"";
  const Json* unit = find(value, "unit");
  if (unit && *unit != REL && *unit != PX) return "unit must be \"rel\" or \"px\"";
  // Types are checked before ranges, because get<double> further down needs a number.
  for (const char* field : {"x", "y", "scale", "width", "height"})
    if (const Json* number = find(value, field); number && !number->is_number())
      return fill("%s must be a number", {field});
  const Json* layer = find(value, "layer");
  if (layer && !is_whole(*layer)) return "layer must be a whole number";
  // Compared as a double, so a huge layer is refused here before readable() narrows it to int.
  if (layer && std::abs(layer->get<double>()) > MAX_LAYER)
    return fill("layer %s is outside %s..%s", {canonical_json(*layer), -MAX_LAYER, MAX_LAYER});
  for (const char* field : {"width", "height"})
    if (const Json* number = find(value, field); number && outside_scale(number->get<double>()))
      return fill("%s %s is outside %s..%s", {field, canonical_json(*number), MIN_SCALE, MAX_SCALE});
  // The limit follows the unit, and a missing unit counts as "rel": x = 40 is refused alone but
  // passes with "px".
  const int reach = static_cast<int>(unit && *unit == PX ? PX_RANGE : REL_RANGE);
  if (std::abs(get_real(value, "x")) > reach || std::abs(get_real(value, "y")) > reach)
    return fill("x and y must be within %s..%s", {-reach, reach});
  if (const Json* scale = find(value, "scale"); scale && outside_scale(scale->get<double>()))
    return fill("scale %s is outside %s..%s", {canonical_json(*scale), MIN_SCALE, MAX_SCALE});
  return "";
}

void PresentationLayout::load_file(const std::string& path) { layout_document().load_file(path); }
void PresentationLayout::use(const Json& data) { layout_document().use(data); }
void PresentationLayout::reset() { layout_document().reset(); }
const std::vector<std::string>& PresentationLayout::problems() { return layout_document().problems(); }
// Checks a document without touching the one in use.
std::vector<std::string> PresentationLayout::validate(const Json& data) {
  return PresentationFile::validate_sections(data, value_error);
}

}  // namespace qm
