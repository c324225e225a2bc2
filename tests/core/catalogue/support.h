// Records for the tests of the catalogue: a sound card of each type, with the fields that matter to a test changed.
#pragma once

#include "base/json.h"
#include "support/fixture.h"

namespace qm {

inline Json changed(Json record, const char* changes) {
  const Json fields = parse_json(changes);
  for (const auto& [key, value] : fields.items()) {
    if (value.is_null())
      record.erase(key);
    else
      record[key] = value;
  }
  return record;
}
inline Json unit_card(const char* changes = "{}") {
  return changed(parse_json(R"({"name":"Scout","cost":2,"faction":"wild","family":"beast","type":"unit","attack":2,
      "health":3,"rules_text":"Runs.","icon_color":"#a0b1C2","icon_text":"Sc"})"),
                 changes);
}
inline Json spell_card(const char* changes = "{}") {
  return changed(parse_json(R"({"name":"Bolt","cost":1,"faction":"neutral","type":"spell","attack":0,"health":0,
      "rules_text":"Zap.","icon_color":"#000000","icon_text":"Bo"})"),
                 changes);
}
inline Json module_card(const char* changes = "{}") {
  return changed(parse_json(R"({"name":"Coil","cost":1,"faction":"forge","type":"tactical_module","attack":0,"health":0,
      "rules_text":"Hums.","icon_color":"#000000","icon_text":"Co"})"),
                 changes);
}

class CatalogueTest : public Fixture {};

}  // namespace qm
