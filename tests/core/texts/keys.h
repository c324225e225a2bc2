// For tests of how texts are composed, whatever their wording: each translation becomes its key with the values it was
// given, so that "+2 attack this turn" reads "battle.n_atk_s(2, battle.turn)".
#pragma once

#include "base/json.h"
#include "core/battle/match_maker.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "support/fixture.h"

namespace qm {

class KeyTextsTest : public Fixture {
 protected:
  KeyTextsTest() {
    const Json kinds = load_json(data_path("i18n/args.json")), english = load_json(data_path("i18n/en.json"));
    Json table = Json::object();
    for (const auto& [key, text] : english.items()) {
      if (starts_with(key, "card.") || starts_with(key, "module.") || starts_with(key, "objective.")) continue;
      std::vector<std::string> places;
      for (const Json& kind : get_list(kinds, key)) places.push_back("%" + kind.get<std::string>());
      table[key] = key + (places.empty() ? "" : "(" + join(places, ",") + ")");
    }
    const std::string game = data_path("data") + "/..";
    for (const char* language : {"en", "es"})
      write_user_file(std::string("keys/i18n/") + language + ".json", table.dump());
    set_data_roots({user_path("keys"), game});
    I18n::use_language("en");
  }
};

}  // namespace qm
