/*
 * Shows a loadout as small cards with three lines of text. show_loadout() writes the lines each
 * time, but the two methods that build cards compare the ids with those shown last and return
 * early if they are the same. The static line builders use no state of the object, so other labels
 * can call them too.
 */
#include "ui/choices/loadout_summary.h"

#include <algorithm>

#include "core/i18n.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float REPRISAL_SHARE = 0.66f;  // of the character's size
constexpr float STACKED_WIDTH = 200;

// Keeps the first of each text in the given order and drops empty ones: "levy", "", "levy",
// "hermit" becomes "levy", "hermit".
std::vector<std::string> distinct(const std::vector<std::string>& texts) {
  std::vector<std::string> found;
  for (const std::string& text : texts)
    if (!text.empty() && !contains(found, text)) found.push_back(text);
  return found;
}

}  // namespace

// The size is a percentage held within 50 to 64: the usual 52 gives a scale of 0.52 and reprisals
// of about 0.34, while 80 gives only 0.64.
LoadoutSummary::LoadoutSummary(bool stacked, float size)
    : Box(stacked, stacked ? 6 : 12), _scale(std::clamp(size / 100, 0.5f, 0.64f)) {
  pointer = Pointer::ignore;
  set_align(Align::center);
  auto& cards = add<Column>(4.0f);
  cards.name = "LoadoutCards";
  cards.pointer = Pointer::ignore;
  cards.set_align(Align::center);
  _character = &cards.add<CardHolder>(_scale);
  _character->name = "CharacterCardHolder";
  _character->fit(Fit::center, Fit::fill);
  _reprisals = &cards.add<Flow>(4.0f, 4.0f);
  _reprisals->name = "ReprisalCards";
  _reprisals->pointer = Pointer::ignore;
  _reprisals->set_align(Align::center);
  auto& lines = add<Column>(0.0f);
  lines.pointer = Pointer::ignore;
  lines.set_align(Align::center);
  const auto add_line = [&](float font_size, Color color) {
    Label& line = lines.adopt(UITheme::text_label("", font_size, color));
    // Wrapped lines need a width to wrap at, so the stacked form sets one; beside the cards each
    // line keeps its natural width.
    if (stacked) {
      line.set_align(Align::center);
      line.set_wrap(Wrap::words);
      line.set_minimum({STACKED_WIDTH, 0});
    }
    return &line;
  };
  name_label = add_line(17, UITheme::TEXT);
  lives_label = add_line(14, UITheme::MUTED);
  reprisal_label = add_line(14, UITheme::PLAYER);
}

std::string LoadoutSummary::lives_line(const std::vector<int>& lives) {
  return Characters::lives_count_text(static_cast<int>(lives.size())) + " · " + Characters::lives_text(lives);
}

std::string LoadoutSummary::reprisal_line(const std::vector<std::string>& reprisals) {
  std::vector<std::string> names;
  for (const std::string& id : reprisals)
    if (const CardRef card = Characters::reprisal(id); !card->empty()) names.push_back(I18n::card_name(card->name));
  // Repeats are removed by name, after translation. The same reprisal on two lives therefore
  // counts once and gets the singular text.
  names = distinct(names);
  if (names.empty()) return tr("loadout.no_reprisal");
  return tr(names.size() == 1 ? "loadout.reprisal_s" : "loadout.reprisals_s", join(names, ", "));
}

LoadoutSummary& LoadoutSummary::show_loadout(const Loadout& loadout) {
  const Character* character = Characters::character(loadout.character);
  // An unknown character leaves the name blank instead of keeping the previous one.
  name_label->set_text(character ? I18n::card_name(character->name) : "");
  lives_label->set_text(lives_line(Characters::lives_of(loadout.character)));
  reprisal_label->set_text(reprisal_line(loadout.reprisals));
  _show_character(loadout.character);
  // A reprisal used for several lives is shown as one card.
  _show_reprisals(distinct(loadout.reprisals));
  return *this;
}

void LoadoutSummary::_show_character(const std::string& id) {
  if (id == _shown_character) return;
  _shown_character = id;
  // The old card goes before the new one is looked up, so an id without a card leaves the holder
  // empty.
  _character->remove_card();
  const CardRef card = Characters::card(id);
  if (card->empty()) return;
  if (TouchKit::is_phone()) {
    _character->show_picture(card);
    return;
  }
  CardView& view = _character->show_card(shown_card(card));
  view.name = "CharacterCard";
  view.set_detail(false);  // its rules would be too small to be read
}

void LoadoutSummary::_show_reprisals(const std::vector<std::string>& ids) {
  // The order counts as well: the same ids in another order are built again.
  if (ids == _shown_reprisals) return;
  _shown_reprisals = ids;
  _reprisals->clear();
  // These pointers lead to the cards just cleared from the row, so both must be emptied together.
  // On phones the list stays empty, as pictures are not added to it.
  _reprisal_cards.clear();
  for (const std::string& id : ids) {
    const CardRef card = Characters::playable(id);
    if (card->empty()) continue;
    auto& holder = _reprisals->add<CardHolder>(_scale * REPRISAL_SHARE);
    if (TouchKit::is_phone()) {
      holder.show_picture(card);
      continue;
    }
    CardView& view = holder.show_card(shown_card(card));
    view.name = "ReprisalCard";
    view.set_detail(false);
    _reprisal_cards.push_back(&view);
  }
  // Ids without a playable card may have left nothing to show; the row is then hidden.
  _reprisals->set_visible(!_reprisals->children().empty());
}

}  // namespace qm
