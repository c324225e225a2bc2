// One large picture of every card, character, reprisal, module and back, in both layouts. It also names the faces whose
// text leaves its box or has a character that no font has.
#pragma once

#include <string>
#include <vector>

#include "core/catalogue/card_def.h"

namespace qm {

std::vector<CardRef> every_card();  // with a face of its own, narrowed by --only

// Options: --locale en|es, --only TEXT,TEXT (parts of English names), --card PIXELS (width of a card), --look FINISH.
int card_sheet_command(const std::vector<std::string>& args);

std::vector<CardRef> every_card();

}  // namespace qm
