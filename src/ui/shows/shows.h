// Makes the match's parts that show its cards, spells and modules while a turn plays out.
#pragma once

#include <memory>

#include "ui/battle/battle_extras.h"

namespace qm {

std::unique_ptr<CardShowPart> make_cards(Battle& battle);
std::unique_ptr<SpellPart> make_spells(Battle& battle);

}  // namespace qm
