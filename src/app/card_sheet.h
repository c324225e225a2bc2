// One large picture of every card, character, reprisal, module and back, in both layouts. It also tells which faces
// have a text that leaves its box or a sign that no font has.
#pragma once

#include <string>

namespace qm {

// Options: --locale en|es, --only TEXT,TEXT (parts of English names), --card PIXELS (width of a card), --look FINISH.
int draw_card_sheet(const std::string& file);

}  // namespace qm
