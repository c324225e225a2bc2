#include "ui/packs/rewards_panel.h"

#include <algorithm>

#include "base/platform.h"
#include "core/i18n.h"
#include "core/player/conquest_path.h"
#include "ui/detail/card_list_modal.h"
#include "ui/detail/face_card.h"
#include "ui/packs/pack_art.h"
#include "ui/packs/reward_reveal.h"
#include "ui/packs/reward_rows.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr LineLook NOTE_TEXT{.weight = 700, .align = Align::center, .across = Align::center, .wrap = true};
constexpr float HALF = 500, SIDES_GAP = 40;  // the least width of each side

// The rail that rewards stand on
class RewardRail : public Row {
 public:
  RewardRail() : Row(34) { set_align(Align::center); }
  void draw(Canvas& canvas) override {
    constexpr float LABEL = 44;  // below the rail
    canvas.rect({0, size().y - LABEL, size().x, 2}, Palette::PALE_GOLD);
    canvas.rect({0, size().y - LABEL + 2, size().x, 2}, Palette::PALE_GOLD.darkened(0.6f));
  }
};

}  // namespace

void RewardsPanel::show_note(const std::string& text) {
  constexpr float LEAST = 420;
  clear();
  _note = text;
  if (_lead) adopt(_lead());
  adopt(UITheme::title_label(tr("rewards.title"), static_cast<float>(UITheme::SECTION_TITLE_SIZE), UITheme::ACCENT))
      .set_align(Align::center);
  Label& note = add_line(*this, text, 18, UITheme::MUTED, NOTE_TEXT);
  note.name = "Note";
  note.set_minimum({LEAST, 0});
}

void RewardsPanel::lead_with(std::function<std::unique_ptr<Control>()> part) {
  _lead = std::move(part);
  _counted ? _count(RewardDelta(*_counted)) : show_note(std::string(_note));
}

void RewardsPanel::show_delta(const RewardDelta& delta) {
  _count(delta);
  // The reveal covers the first count, so the panel counts again afterwards.
  if (RewardReveal* reveal = celebrate(delta)) reveal->finished.connect(*this, [this, delta] { _count(delta); });
}

void RewardsPanel::resized() {
  if (_counted && _built_for != TouchKit::form()) _count(RewardDelta(*_counted));
}

void RewardsPanel::_count(const RewardDelta& delta) {
  clear();
  _counted = delta;
  _built_for = TouchKit::form();
  adopt(UITheme::title_label(tr("rewards.title"), static_cast<float>(UITheme::SECTION_TITLE_SIZE), UITheme::ACCENT))
      .set_align(Align::center);
  auto& sides = add<Flow>(SIDES_GAP, 16.0f);  // one below the other where there is no room beside
  sides.set_align(Align::center);
  const auto side = [&](void (RewardsPanel::*fill)(Column&, const RewardDelta&)) {
    auto column = std::make_unique<Column>(12.0f);
    column->set_minimum({HALF, 0});
    (this->*fill)(*column, delta);
    if (!column->children().empty()) sides.adopt(std::move(column));
  };
  const bool things_first = TouchKit::is_upright_phone();  // the rest only shows after scrolling
  side(things_first ? &RewardsPanel::_add_things : &RewardsPanel::_add_progress);
  side(things_first ? &RewardsPanel::_add_progress : &RewardsPanel::_add_things);
  int row = 0;
  for (const auto& column : sides.children())
    for (const auto& part : column->children()) UIMotion::enter(*part->as_control(), 0.25 * row++, 12);
}

void RewardsPanel::_add_progress(Column& in, const RewardDelta& delta) {
  if (_lead) in.adopt(_lead());
  if (delta.xp > 0) in.adopt(level_row(delta));
  for (size_t i = 0; i < std::min(MAX_MASTERY_ROWS, delta.mastery.size()); ++i) in.adopt(mastery_row(delta.mastery[i]));
  for (const RewardDelta::Stars& won : delta.campaign) {
    const ConquestNode* node = ConquestPath::node(won.challenge);
    std::string stars;
    for (int i = 0; i < won.to; ++i) stars += "★";
    const std::string name = node ? tr(ConquestPath::text_key(*node, "name")) : won.challenge;
    add_line(in, tr("rewards.campaign_s_s", name, stars), 18, UITheme::GOOD, NOTE_TEXT);
  }
}

void RewardsPanel::_add_things(Column& in, const RewardDelta& delta) {
  auto rail = std::make_unique<RewardRail>();
  if (delta.gold > 0) rail->adopt(heap_of("icon_gold", delta.gold, "rewards.gold_n", UITheme::ACCENT)).name = "Gold";
  if (delta.dust > 0) rail->adopt(heap_of("icon_dust", delta.dust, "rewards.dust_n", Palette::DUST)).name = "Dust";
  for (const auto& [kind, count] : delta.packs) rail->adopt(pack_thing(kind, count)).name = "Pack";
  if (!rail->children().empty()) in.adopt(std::move(rail));
  if (delta.items.empty()) return;
  Button& cards = in.adopt(UITheme::button(tr("rewards.cards_unlocked_n", delta.items.size()), UITheme::BUTTON_GHOST,
                                           [this, items = delta.items] { _open_cards(items); }));
  cards.name = "NewCards";
  cards.fit(Fit::center, Fit::center);
  cards.set_minimum({220, 46});
}

void RewardsPanel::_open_cards(const std::vector<std::string>& items) {
  if (Control* host = CardListModal::host_of(*this)) CardListModal::open(*host, tr("rewards.cards_title"), "", items);
}

RewardReveal* RewardsPanel::celebrate(const RewardDelta& delta) {
  if (no_display() || (delta.items.empty() && delta.packs.empty())) return nullptr;
  RewardReveal::Reward reward{.title = tr("rewards.title")};
  if (!delta.items.empty()) {
    reward.card = face_card(delta.items.front());
    reward.subtitle = tr("rewards.cards_unlocked_n", delta.items.size());
  } else {
    const auto& [kind, count] = delta.packs.front();
    reward.pack = kind;
    reward.subtitle = tr("rewards.packs_n_s", count, PackView::name_of(kind));
  }
  return RewardReveal::open(CardListModal::host_of(*this), std::move(reward));
}

}  // namespace qm
