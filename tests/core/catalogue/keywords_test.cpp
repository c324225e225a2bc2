// A keyword is a row of core/catalogue/keywords.h, and three things beside it. Each of them can be forgotten without a
// word from the compiler.
#include "core/catalogue/keywords.h"

#include <filesystem>

#include "base/files.h"
#include "base/json.h"
#include "support/fixture.h"

namespace qm {
namespace {

TEST(KeywordsTest, EachHasItsRuleItsLookAndItsTexts) {
  std::string rules;
  for (const auto& file : std::filesystem::directory_iterator("src/core/battle")) rules += read_file(file.path());
  const Json looks = parse_json(read_file(data_path("data/keyword_looks.json")));
  for (const KeywordRow& row : KEYWORD_TABLE) {
    const std::string id(row.id);
    EXPECT_NE(rules.find("Keyword::" + id), std::string::npos) << id << " has no rule in src/core/battle";
    bool seen = false;
    for (const Json& look : looks)
      seen |= get_text(look, "id") == id && (look.contains("effect") || look.contains("badge"));
    EXPECT_TRUE(seen) << id << " has no look in data/keyword_looks.json";
    for (const char* language : {"en", "es"}) {
      const Json texts = parse_json(read_file(data_path(std::string("i18n/") + language + ".json")));
      for (const std::string_view key : {row.name_key, row.help_key})
        EXPECT_FALSE(get_text(texts, key).empty()) << id << " lacks " << key << " in i18n/" << language << ".json";
    }
  }
}

}  // namespace
}  // namespace qm
