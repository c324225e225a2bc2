// The card that stands for an item of the collection, whatever its kind.
#pragma once

#include <string_view>

#include "core/catalogue/card_def.h"

namespace qm {

CardRef face_card(std::string_view item);  // an empty card when there is none

}  // namespace qm
