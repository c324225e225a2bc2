// Pages that show the large view of a card, one for each kind of thing that it can be opened with.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_card_detail_page();  // --card NAME shows another one
std::unique_ptr<Control> make_card_turned_page();
std::unique_ptr<Control> make_card_immersive_page();
std::unique_ptr<Control> make_card_detail_equip_page();
std::unique_ptr<Control> make_card_detail_equipment_page();
std::unique_ptr<Control> make_card_detail_spell_page();
std::unique_ptr<Control> make_card_detail_module_page();
std::unique_ptr<Control> make_card_detail_character_page();
std::unique_ptr<Control> make_card_detail_unit_page();
std::unique_ptr<Control> make_filters_page();

}  // namespace qm
