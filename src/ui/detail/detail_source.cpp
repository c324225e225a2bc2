/*
 * Turns the way the card detail was opened into what it shows: first its tabs, then, for the
 * chosen tab, the blocks from top to bottom. Both lists follow from the source and the arguments
 * alone and nothing is stored, so callers ask again once another entry or tab is shown.
 */
#include "ui/detail/detail_source.h"

#include "core/player/progression_data.h"

namespace qm {

std::string DetailSource::shown_item() const {
  if (kind == Kind::item) return item;
  return shown()->equipment ? ProgressionData::module_item(shown()->name) : ProgressionData::item_of(shown());
}

bool DetailSource::has_tabs() const {
  // An editor loses its tabs while the entry shown is equipment, so stepping from a card to a
  // module changes the answer.
  return kind == Kind::card_with_look || kind == Kind::item ||
         (kind == Kind::editor && !entries.empty() && !shows_equipment());
}

std::vector<DetailTab> detail_tabs(const DetailSource& source, bool mastery, bool looks) {
  if (!source.has_tabs()) return {};
  std::vector<DetailTab> tabs = {DetailTab::info};
  if (source.kind == DetailSource::Kind::editor && source.shown()->is_unit()) tabs.push_back(DetailTab::module);
  if (mastery) tabs.push_back(DetailTab::mastery);
  if (looks) tabs.push_back(DetailTab::look);
  return tabs;
}

std::vector<DetailBlock> detail_blocks(const DetailSource& source, DetailTab tab) {
  using Kind = DetailSource::Kind;
  using enum DetailBlock;
  // Without entries shown() would yield the empty card, so no block is offered for it.
  if (source.entries.empty()) return {};
  if (source.shows_equipment()) return {equipment_head, mastery, equipment_holder, copy_actions};
  if (source.has_tabs()) {
    // Tabs with a page of their own come first; what is left is the info tab, whose blocks depend
    // on the kind.
    if (tab == DetailTab::module) return {card_head, tabs, module_page};
    if (tab == DetailTab::mastery) return {card_head, tabs, mastery};
    if (tab == DetailTab::look) return {card_head, tabs, look};
    if (source.kind == Kind::editor) return {card_head, tabs, rules, copies, copy_actions};
    if (source.kind == Kind::item) return {card_head, tabs, item_facts, rules, copy_actions};
    return {card_head, tabs, rules};
  }
  if (source.kind == Kind::unit) return {card_head, rules, unit_cards, unit_state, mastery};
  if (source.module && source.shown()->is_unit()) return {card_head, rules, copy_actions, brought_module, mastery};
  return {card_head, rules, copy_actions, mastery};
}

}  // namespace qm
