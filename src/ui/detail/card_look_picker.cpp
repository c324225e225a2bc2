#include "ui/detail/card_look_picker.h"

#include <algorithm>

#include "cardkit/card_kit.h"
#include "core/i18n.h"
#include "core/player/card_look.h"
#include "core/player/progression_data.h"
#include "core/player/reward_texts.h"
#include "ui/cards/card_ink.h"
#include "ui/cards/card_skins.h"
#include "ui/detail/choice_card.h"
#include "ui/detail/collection_views.h"
#include "ui/detail/info_parts.h"
#include "ui/detail/item_actions.h"
#include "ui/detail/picker_parts.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float SCALE = 96 / CardView::SIZE.x, WIDTH = 122, GAP = 8;
constexpr LineLook LOOK_TEXT{.weight = 600, .align = Align::center, .clip = true};

std::string rarity_label(const std::string& rarity) {
  const std::string key = "card_look.rarity_" + lower(rarity);
  return I18n::has_text(key) ? tr(key) : rarity;
}

// The mastery level that brings a look; 0: none does.
int mastery_level(const std::string& look) {
  for (const Json& reward : get_list(ProgressionData::config("mastery"), "rewards"))
    if (get_text(reward, "preset") == look) return static_cast<int>(get_int(reward, "level"));
  return 0;
}

std::pair<std::string, Color> way_to_get(const std::string& look) {
  if (const int level = mastery_level(look)) return {tr("card_look.tag_mastery_n", level), UITheme::ACCENT};
  if (const int price = Economy::preset_price(look)) return {tr("card_look.tag_dust_n", price), UITheme::GOOD};
  return {tr("card_look.tag_packs"), UITheme::MUTED};
}

}  // namespace

// ---- The looks ----

CardLookPicker::Looks CardLookPicker::allowed_variants(const std::string& card_name, const Looks& own,
                                                       const std::string& item) {
  const std::string usual(CardLook::DEFAULT_VARIANT);
  Looks allowed;
  if (!Economy::limited() || card_name.empty()) {
    allowed = own;
  } else {
    const Looks had = Economy::presets(item.empty() ? ProgressionData::card_item(card_name) : item);
    for (const std::string& look : own)
      if (look == usual || contains(had, look)) allowed.push_back(look);
    if (!contains(allowed, usual)) allowed.insert(allowed.begin(), usual);
    for (const std::string& look : had)
      if (CardSkins::is_finish(look) && !contains(allowed, look)) allowed.push_back(look);
  }
  return allowed.empty() ? Looks{usual} : allowed;
}

CardLookPicker::Looks CardLookPicker::locked_variants(const std::string& item, const Looks& own, const Looks& allowed) {
  Looks locked;
  if (!ProgressionData::has_item(item)) return locked;
  const auto take = [&](const std::string& look) {
    if (look != CardLook::DEFAULT_VARIANT && !contains(allowed, look) && !contains(locked, look) &&
        (CardSkins::is_finish(look) || contains(own, look)))
      locked.push_back(look);
  };
  for (const char* list : {"pack", "mastery"})
    for (const Json& look : get_list(ProgressionData::config("presets"), list))
      if (look.is_string()) take(look);
  for (const std::string& look : own) take(look);
  return locked;
}

std::string CardLookPicker::variant_label(const std::string& look) {
  if (look == CardLook::DEFAULT_VARIANT) return tr("card_look.variant_default");
  return CardSkins::is_finish(look) ? preset_name(look) : title_case(look);
}

// ---- Building ----

CardLookPicker::CardLookPicker(CardRef card, std::string item)
    : CardLookPicker(card, item.empty() ? ProgressionData::item_of(card) : std::move(item),
                     card->name.empty() ? Looks{} : CardSkins::variants_of(card)) {}

CardLookPicker::CardLookPicker(CardRef card, std::string item, const Looks& own)
    : Column(10), variants(allowed_variants(card->name, own, item)), _card(card), _item(std::move(item)) {
  name = "CardLookPicker";
  const Looks locked = locked_variants(_item, own, variants);
  InfoParts::note(*this, tr("card_look.hint"), 16);
  auto& row = add<Flow>(GAP, GAP);
  for (const std::string& look : variants) {
    ChoiceCard& made = _add_look(row, look);
    std::string rarity = CardSkins::rarity_of(card, look);  // most skins take it from the card
    if (rarity.empty()) rarity = title_case(ProgressionData::rarity_of(_item));
    add_line(made.lines(), rarity_label(rarity), 14, CardKit::rarity_color(rarity), LOOK_TEXT);
    made.card().pressed.connect([this, look] { choose(look); });
    variant_cards[look] = &made;
  }
  auto& buttons = row.add<Margin>(Sides(12, 30, 0, 0)).add<Column>(10.0f);
  random_button = &InfoParts::button(buttons, tr("card_look.randomize"), [this] { randomize(); }, {190, 44});
  random_button->name = "RandomLook";
  random_button->set_disabled(variants.size() < 2);
  reset_button = &InfoParts::button(buttons, tr("card_look.reset_card"), [this] { reset(); }, {190, 44});
  reset_button->name = "ResetLook";
  if (variants.size() == 1 && locked.empty()) InfoParts::note(*this, tr("card_look.only_default"), 16);
  status = &InfoParts::wrapped(*this, "", 16, UITheme::ACCENT);
  status->name = "LookStatus";
  status->hide();
  if (!locked.empty()) _add_locked(locked);
  _show_worn();
}

ChoiceCard& CardLookPicker::_add_look(Flow& row, const std::string& look) {
  constexpr float PHONE_SCALE = 1.1f, PHONE_WIDTH = 166;
  const bool phone = TouchKit::is_phone();
  auto& made = row.add<ChoiceCard>(_card, phone ? PHONE_SCALE : SCALE, phone ? PHONE_WIDTH : WIDTH, Look{look});
  made.card().name = "Look_" + look;
  made.tooltip = variant_label(look);
  add_line(made.lines(), variant_label(look), 15, UITheme::TEXT, LOOK_TEXT);
  return made;
}

void CardLookPicker::_add_locked(const Looks& locked) {
  adopt(part_title(tr("card_look.locked_title")));
  auto& row = add<Row>(12.0f);
  unlock_hint = &InfoParts::wrapped(row, tr("card_look.locked_pick"), 16, InfoParts::NOTE);
  unlock_hint->set_align(Align::begin, Align::center);
  row.set_minimum({0, 52});
  unlock_button = &InfoParts::button(
      row, "", [this] { unlock(); }, {300, 52}, UITheme::BUTTON_PRIMARY);
  unlock_button->name = "UnlockLook";
  unlock_button->hide();
  auto& looks = add<Flow>(GAP, GAP);
  looks.name = "LockedLooks";
  for (const std::string& look : locked) {
    ChoiceCard& made = _add_look(looks, look);
    const auto [text, color] = way_to_get(look);
    add_line(made.lines(), text, 14, color, LOOK_TEXT).name = "WayTag";
    ink_card(made.card().card(), InkedPart::all_but_frame);
    made.card().pressed.connect([this, look] { preview(look); });
    locked_cards[look] = &made;
  }
}

void CardLookPicker::_show_worn() {
  const std::string worn = CardLook::variant_of(_card->name);
  const std::string shown = variant_cards.contains(worn) ? worn : std::string(CardLook::DEFAULT_VARIANT);
  for (const auto& [look, card] : variant_cards) card->set_chosen(look == shown);
}

// ---- Choosing ----

void CardLookPicker::choose(const std::string& look) {
  if (_card->name.empty()) return;
  status->hide();
  ItemActions::wear(_item, _card->name, look);
  _show_worn();
  changed();
}

void CardLookPicker::randomize() {
  if (_card->name.empty() || variants.size() < 2) return;
  Looks others = variants;
  std::erase(others, CardLook::variant_of(_card->name));
  ItemActions::wear(_item, _card->name, others[_rng.range(0, static_cast<int>(others.size()) - 1)]);
  status->set_text(tr("card_look.randomized"));
  status->show();
  _show_worn();
  changed();
}

void CardLookPicker::reset() {
  if (_card->name.empty()) return;
  ItemActions::wear(_item, _card->name, std::string(CardLook::DEFAULT_VARIANT));
  status->set_text(tr("card_look.reset_done"));
  status->show();
  _show_worn();
  changed();
}

// ---- Locked looks ----

void CardLookPicker::preview(const std::string& look) {
  _previewing = look;
  for (const auto& [each, card] : locked_cards) {
    card->set_chosen(each == look);
    ink_card(card->card().card(), InkedPart::all_but_frame, InkedSize::list, each == look ? 0 : 1);
  }
  unlock_button->name = locked_cards.at(look)->card().name;  // keys continue from the bought look (CardDetail)
  const int price = Economy::preset_price(look), level = mastery_level(look);
  const bool member = Economy::signed_member();
  const bool owned = ProgressionData::is_free(_item) || Economy::copies(_item) + Economy::invested(_item) > 0;
  unlock_button->set_visible(price > 0);
  unlock_button->set_text(tr("card_look.unlock_n_dust", price));
  unlock_button->set_disabled(!member || !owned || Economy::dust() < price);
  unlock_hint->set_text(level > 0    ? tr("collection.preset_from_mastery_n", level)
                        : price <= 0 ? tr("card_look.not_for_sale")
                        : !member    ? tr("economy.error_signed_out")
                        : !owned     ? tr("economy.error_item_not_owned")
                                     : tr("card_look.also_in_packs", Economy::dust()));
  previewed(look);
}

void CardLookPicker::unlock() {
  if (_previewing.empty() || unlock_button->disabled()) return;
  start(_buy(_previewing));
}

// By then the card wears the look. A refusal can mean that the dust was spent on another device.
Task<> CardLookPicker::_buy(std::string look) {
  const EconomyOutcome outcome = co_await _request.ask(ItemActions::buy_look(_item, _card->name, look), unlock_button);
  outcome.ok ? unlocked() : preview(_previewing);
}

}  // namespace qm
