#include "core/presentation/presentation_events.h"

#include "base/text.h"
#include "core/presentation/presentation_tokens.h"

namespace qm {

namespace {
PresentationDocument& document() {
  static PresentationDocument one(PresentationEvents::PATH, PresentationEvents::FORMAT, PresentationEvents::VERSION,
                                  PresentationEvents::value_error);
  return one;
}
}  // namespace

// Lookups

EventPresentation PresentationEvents::record(EventKind kind) {
  const Json* value =
      PresentationFile::overriding(document().data(), text_of(kind), PresentationTokens::breakpoint_name());
  return value ? complete(*value) : EventPresentation{};
}

EventPresentation PresentationEvents::complete(const Json& value) {
  return {get_text(value, "preset", NONE), get_text(value, "vfx"), get_text(value, "sound")};
}

PresentationFile::Resolution PresentationEvents::resolve(const Json& document, std::string_view kind,
                                                         std::string_view breakpoint) {
  static const Json DEFAULT = {{"preset", NONE}, {"vfx", ""}, {"sound", ""}};
  return PresentationFile::resolve(document, kind, breakpoint, DEFAULT);
}

// The document

std::string PresentationEvents::value_error(const std::string& kind, const Json& value) {
  if (!contains(KINDS, kind)) return "unknown event";
  if (!value.is_object()) return "must be an object";
  for (const auto& field : value.items()) {
    if (field.key() != "preset" && field.key() != "vfx" && field.key() != "sound")
      return "unknown field \"" + field.key() + "\"";
    if (!field.value().is_string()) return fill("%s: must be a text", {field.key()});
  }
  const EventPresentation record = complete(value);
  if (!contains(PRESETS, record.preset)) return "preset: unknown preset \"" + record.preset + "\"";
  if (!record.vfx.empty() && !contains(VFX, record.vfx)) return "vfx: unknown effect \"" + record.vfx + "\"";
  if (!record.sound.empty()) return "sound: reserved, this version plays no audio";
  return "";
}

void PresentationEvents::load_file(const std::string& path) { document().load_file(path); }
void PresentationEvents::use(const Json& data) { document().use(data); }
void PresentationEvents::reset() { document().reset(); }
const std::vector<std::string>& PresentationEvents::problems() { return document().problems(); }
std::vector<std::string> PresentationEvents::validate(const Json& data) {
  return PresentationFile::validate_sections(data, value_error);
}

}  // namespace qm
