/*
 * Lets the player pick the computer's strength and style with two rows of buttons below a summary
 * of the deck. The choices are not kept here: a click saves to MatchConfig, refresh() reads the
 * saved values back into the buttons and descriptions, and `changed` then tells listeners. The
 * constructor only builds the controls, so refresh() has to run before they show anything useful.
 */
#include "ui/choices/ai_setup.h"

#include "core/catalogue/vocab.h"
#include "core/i18n.h"
#include "core/player/deck_store.h"
#include "ui/choices/loadout_summary.h"
#include "ui/detail/picker_parts.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float CARD_SIZE = 64;
constexpr std::string_view LEVEL = "ai.level_", STYLE = "ai.style_";  // and the id; its description ends in "_desc"

template <class List>
std::string name_of(std::string_view id, const List& ids, std::string_view texts, std::string_view otherwise) {
  // An id outside the list is replaced before the text is looked up: an unknown level gives the
  // key "ai.level_normal".
  return tr(std::string(texts) + std::string(contains(ids, id) ? id : otherwise));
}

template <class List>
void show_choice(const AISetup::Choice& choice, const List& ids, std::string_view chosen, std::string_view texts) {
  // Relies on _add_choice() having made the buttons from the same list in the same order, so that
  // index i means the same id in both. At most one button ends up pressed if the ids are unique.
  for (size_t i = 0; i < ids.size(); ++i) choice.buttons[i]->set_pressed(ids[i] == chosen);
  // For the level "normal" the key is "ai.level_normal_desc".
  choice.about->set_text(tr(std::string(texts) + std::string(chosen) + "_desc"));
}

}  // namespace

AISetup::AISetup() : Column(13) {
  name = "AISetup";
  adopt(part_title(tr("loadout.your_deck")));
  loadout_summary = &add<LoadoutSummary>(false, CARD_SIZE);
  loadout_summary->fit(Fit::begin, Fit::fill);
  loadout_summary->find_as<Box>("LoadoutCards")->set_vertical(false);  // makes it lower: the choices need the height
  loadout_summary->name_label->override_font_size("font_size", 22);
  for (Label* line : {loadout_summary->lives_label, loadout_summary->reprisal_label})
    line->override_font_size("font_size", 17);
  const auto& levels = MatchConfig::AI_DIFFICULTIES;
  const auto& styles = MatchConfig::AI_PERSONALITIES;
  // The lists are copied into vectors of views so that one function can build both rows, whatever
  // their lengths. The member function passed along is what a click in that row calls.
  difficulty = _add_choice(tr("ai.difficulty"), {levels.begin(), levels.end()}, LEVEL, &AISetup::choose_difficulty);
  personality = _add_choice(tr("ai.personality"), {styles.begin(), styles.end()}, STYLE, &AISetup::choose_personality);
}

AISetup::Choice AISetup::_add_choice(std::string title, const Ids& ids, std::string_view texts,
                                     void (AISetup::*choose)(std::string_view)) {
  Choice choice;
  adopt(part_title(std::move(title)));
  auto& row = add<Row>(10.0f);
  for (const std::string_view id : ids) {
    Button& button = row.adopt(choice_button(tr(std::string(texts) + std::string(id))));
    button.name = "Choose_" + std::string(id);
    button.set_minimum({0, 60});
    button.override_font_size("font_size", 22);
    button.expand(true, false);
    // `id` is captured as a view, not as a copy of its text, so the characters in MatchConfig's
    // list must outlive the button.
    button.on_pressed.connect([this, id, choose] { (this->*choose)(id); });
    choice.buttons.push_back(&button);
  }
  // Empty until refresh() fills it with the description of the saved choice.
  choice.about = &adopt(UITheme::text_label("", 18, UITheme::MUTED.lightened(0.35f)));
  choice.about->set_wrap(Wrap::words);
  // Reserves height, so that switching between shorter and longer descriptions moves the layout
  // less.
  choice.about->set_minimum({0, 44});
  return choice;
}

// Choosing

void AISetup::choose_difficulty(std::string_view id) {
  // Leaves before anything is saved or sent.
  if (!contains(MatchConfig::AI_DIFFICULTIES, id)) return;
  // save_ai() takes both values, so the one that isn't being changed is passed on as it was saved.
  MatchConfig::save_ai(id, MatchConfig::saved_ai_personality());
  // Has to follow the saving, because it reads the saved values; coming before the signal, it lets
  // listeners find the buttons already up to date.
  refresh();
  changed(MatchConfig::saved_ai_difficulty(), MatchConfig::saved_ai_personality());
}

void AISetup::choose_personality(std::string_view id) {
  if (!contains(MatchConfig::AI_PERSONALITIES, id)) return;
  MatchConfig::save_ai(MatchConfig::saved_ai_difficulty(), id);
  refresh();
  changed(MatchConfig::saved_ai_difficulty(), MatchConfig::saved_ai_personality());
}

void AISetup::refresh() {
  loadout_summary->show_loadout(DeckStore::match_deck().loadout);
  show_choice(difficulty, MatchConfig::AI_DIFFICULTIES, MatchConfig::saved_ai_difficulty(), LEVEL);
  show_choice(personality, MatchConfig::AI_PERSONALITIES, MatchConfig::saved_ai_personality(), STYLE);
}

std::string AISetup::level_name(std::string_view difficulty) {
  // These names go through the list check, so callers may pass an id that is no longer or not yet
  // known; for styles the fallback is "random".
  return name_of(difficulty, MatchConfig::AI_DIFFICULTIES, LEVEL, "normal");
}
std::string AISetup::style_name(std::string_view personality) {
  return name_of(personality, MatchConfig::AI_PERSONALITIES, STYLE, "random");
}

}  // namespace qm
