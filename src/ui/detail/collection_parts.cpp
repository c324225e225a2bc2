#include "ui/detail/collection_parts.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "ui/detail/art_side.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/card_look_picker.h"
#include "ui/detail/collection_views.h"
#include "ui/detail/copy_actions.h"
#include "ui/detail/info_parts.h"
#include "ui/detail/mastery_views.h"
#include "ui/detail/server_request.h"

namespace qm {

namespace {

// ---- Mastery ----

// The detail keeps the refusal while its parts are rebuilt.
Task<> invest(CardDetail& detail, Button& button, std::string item) {
  ServerRequest request([&detail](const std::string& refusal) { detail.set_status(refusal); });
  co_await request.ask(Economy::invest(std::move(item)), &button);
  detail.redraw();
}

void add_invest_row(Column& in, CardDetail& detail, const std::string& item) {
  Row& row = in.add<Row>(12);
  row.name = "InvestRow";
  InfoParts::wrapped(row, tr("collection.copies_invested", Economy::copies(item), Economy::invested(item)), 20,
                     UITheme::TEXT)
      .set_align(Align::begin, Align::center);
  Button& button = InfoParts::button(row, tr("collection.invest"), nullptr);
  button.on_pressed.connect([&detail, &button, item] { detail.start(invest(detail, button, item)); });
  button.name = "InvestButton";
  button.ignore_double_presses();
  button.tooltip = tr("collection.invest_hint");
  button.set_disabled(!MasteryViews::can_invest(item) || !Economy::signed_member());
  InfoParts::note(in, button.tooltip, 15);
}

std::unique_ptr<Control> mastery(CardDetail& detail, const std::string& item) {
  if (!ProgressionData::has_item(item) || !(detail.shows_item() || (detail.show_mastery && Economy::limited())))
    return nullptr;
  auto part = std::make_unique<Column>(14.0f);
  // A page without tabs also has the copy actions, and these can invest.
  const std::string& traded = detail.current_entry()->equipment ? item : detail.copy_item;
  const bool told = detail.tab_buttons.size() < 2 && CopyActions::applies(traded);
  if (!detail.in_match && Economy::limited() && !told) add_invest_row(*part, detail, item);
  if (CollectionViews::owned(item))
    part->adopt(MasteryViews::panel(item));
  else
    InfoParts::wrapped(*part, tr("card_detail.mastery_locked"), 17, UITheme::MUTED);
  return part;
}

// ---- Copies and looks ----

// The whole page depends on what the player owns: a crafted copy may go into the deck, an invested one counts as
// mastery.
void tell_change(CardDetail& detail) {
  detail.at_end_of_step([&detail] {
    detail.collection_changed();
    detail.redraw();
  });
}

std::unique_ptr<Control> copies(CardDetail& detail, const std::string& item) {
  if (!CopyActions::applies(item)) return nullptr;
  auto part = std::make_unique<CopyActions>(item);
  part->changed.connect(detail, [&detail] { tell_change(detail); });
  return part;
}

std::unique_ptr<Control> look(CardDetail& detail, const std::string& item) {
  auto picker = std::make_unique<CardLookPicker>(detail.current_entry(), item);
  const auto show = [&detail](std::optional<Look> worn) {
    ArtSide::Shown shown = detail.art().shown();
    shown.look = std::move(worn);
    detail.art().show_card(std::move(shown));
  };
  picker->changed.connect([show] { show(std::nullopt); });
  picker->previewed.connect([show](const std::string& shown) { show(Look{shown}); });
  picker->unlocked.connect(detail, [&detail] { tell_change(detail); });
  return picker;
}

std::unique_ptr<Control> part_of(CardDetail& detail, DetailBlock block, const std::string& item) {
  return block == DetailBlock::mastery ? mastery(detail, item)
         : block == DetailBlock::look  ? look(detail, item)
                                       : copies(detail, item);
}

}  // namespace

void install_collection_parts() { CardDetail::collection_part = part_of; }

}  // namespace qm
