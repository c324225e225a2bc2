#include "core/presentation/keyword_looks.h"

#include "base/files.h"
#include "base/text.h"

namespace qm {

namespace {

std::string picture_file(const std::string& path) {
  if (path.empty()) return "";
  const std::string file = data_path(path);
  return file_exists(file) ? file : "";
}

KeywordLookLayer read_layer(const Json& record, bool moment_only) {
  KeywordLookLayer layer{get_text(record, "type"), get_text(record, "when"), picture_file(get_text(record, "image")),
                         record};
  if (moment_only && layer.when != KeywordLooks::SPEND_MOMENT) layer.when = KeywordLooks::GAIN_MOMENT;
  return layer;
}

KeywordLook read_look(const Json& entry) {
  KeywordLook look;
  look.id = get_text(entry, "id");
  look.effect = get_text(entry, "effect", "none");
  look.color = get_text(entry, "color");
  look.icon = picture_file(get_text(entry, "image"));
  if (const Json* badge = find(entry, "badge"); badge && badge->is_object()) look.badge = *badge;
  look.moment_only = starts_with(look.id, KeywordLooks::GAIN);
  const Json& layers = get_list(entry, "layers");
  for (const Json& layer : layers)
    if (layer.is_object()) look.layers.push_back(read_layer(layer, look.moment_only));
  // The effect of a look that only plays at a moment must not cover the card all the time.
  if (look.moment_only && layers.empty() && look.effect != "none") {
    look.layers.push_back(read_layer({{"type", look.effect}}, true));
    look.effect = "none";
  }
  return look;
}

}  // namespace

const std::vector<KeywordLook>& KeywordLooks::all() {
  static const std::vector<KeywordLook> looks = parse(parse_json(read_file(data_path(PATH))));
  return looks;
}

std::vector<KeywordLook> KeywordLooks::parse(const Json& entries) {
  std::vector<KeywordLook> looks;
  if (!entries.is_array()) return looks;
  for (const Json& entry : entries)
    if (entry.is_object()) looks.push_back(read_look(entry));
  return looks;
}

KeywordLook KeywordLooks::gain(std::string_view id) {
  for (const KeywordLook& look : all())
    if (look.id == id) return look;
  return {};
}

std::vector<KeywordLook> KeywordLooks::for_keywords(const std::vector<Keyword>& keywords) {
  return _chosen([&](Keyword keyword) { return contains(keywords, keyword); });
}

std::vector<KeywordLook> KeywordLooks::on_face(std::vector<KeywordLook> looks, bool text_face) {
  if (text_face) {
    for (KeywordLook& look : looks) {
      look.effect = "none";
      look.layers.clear();
    }
  }
  return looks;
}

}  // namespace qm
