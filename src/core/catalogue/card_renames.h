// Cards whose name was changed: what players stored under the old name keeps working.
#pragma once

#include <string>
#include <string_view>

#include "base/json_fwd.h"

namespace qm {

class CardRenames {
 public:
  static constexpr std::string_view PATH = "data/card_renames.json";

  static std::string current(std::string_view name);
  static Json names(Json list);       // entries that are not strings stay as they are
  static Json keys(const Json& map);  // an entry under the current name wins over one under an old name
  static void use(Json map);          // a host's own table in place of the file
};

}  // namespace qm
