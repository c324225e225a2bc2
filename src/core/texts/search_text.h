// What a text is compared by in a search: lower case without accents, which people leave out when they type.
#pragma once

#include <string>
#include <string_view>

namespace qm {

std::string search_text(std::string_view text);

}  // namespace qm
