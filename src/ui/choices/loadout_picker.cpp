/*
 * Lets the player choose the character of a deck and the reprisals for the lives that can be lost,
 * and holds the dialog around that picker. open selects the deck; refresh then derives the whole
 * view from the deck data, so handlers change the data and never the marks directly. Each choice
 * builds a wanted loadout and passes it to _apply, which checks, stores, refreshes and then
 * signals. An upright phone gets a sheet in place of the two sections, fed by the same refresh.
 */
#include "ui/choices/loadout_picker.h"

#include <algorithm>

#include "base/platform.h"
#include "cardkit/stones.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "scene/stage.h"
#include "scene/viewport.h"
#include "ui/cards/card_ink.h"
#include "ui/choices/loadout_sheet.h"
#include "ui/choices/loadout_summary.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/choice_card.h"
#include "ui/detail/copy_actions.h"
#include "ui/detail/info_parts.h"
#include "ui/detail/item_texts.h"
#include "ui/detail/picker_parts.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float CARD_SCALE = 0.78f, CELL_WIDTH = 176, GAP = 10;
constexpr float PHONE_CELL = 212;  // enough for both larger buttons side by side
constexpr Sides BODY_MARGIN{12, 12, 12, 12};
constexpr float PICKER_WIDTH = 1500;  // of the dialog, which is as high as the window lets it be

// The stone of a life: bright for the one whose reprisal is being chosen.
TextureRef heart(bool bright) {
  static constexpr Color STONE = Color::hex("dd2f3f"), DARK = Color::hex("3a2440");
  static constexpr float SIZE = 44;
  static TextureRef made[2];
  // The initializer of a static runs once, so the first call registers the cleanup and later calls
  // do not. After a reset the stones are drawn anew on demand.
  static const bool registered = (on_reset([] { made[0] = made[1] = nullptr; }), true);
  (void)registered;
  // The flag serves as the index: 0 is the dull stone, 1 the bright one.
  if (made[bright]) return made[bright];
  Control stone;
  stone.on_draw.connect([bright](Canvas& canvas) {
    Facets facets(canvas);
    Stones::bare(facets, Stones::outline(StoneCut::health), Vec2(SIZE, SIZE) / 2, SIZE * 0.46f,
                 bright ? STONE : STONE.mixed(DARK, 0.6f));
  });
  return made[bright] = compose(stone, {SIZE, SIZE}, {SIZE, SIZE});
}

// "character:x" gives "character"; without a colon the whole text comes back. The result points
// into the item, which must outlive it.
std::string_view kind_of(const std::string& item) { return std::string_view(item).substr(0, item.find(':')); }

}  // namespace

// ---- Building ----

LoadoutPicker::LoadoutPicker() : Column(10) {
  name = "LoadoutPicker";
  note = &InfoParts::wrapped(*this, "", 16, UITheme::ACCENT);
  // The note above and the problem below are outside this scroll, so they stay in view while the
  // cards move.
  auto& scroll = add<Scroll>();
  scroll.expand();
  _body = &scroll.add<Margin>(BODY_MARGIN);
  auto& body = _body->add<Column>(14.0f);

  auto& characters = body.add<Column>(8.0f);
  _characters = &characters;
  characters.adopt(UITheme::text_label(tr("loadout.character"), 21, UITheme::TEXT, 700));
  auto& character_row = characters.add<Flow>(GAP, GAP);
  for (const Character& character : Characters::characters())
    _add_cell(character_row, Characters::card(character.id), character.id, true);

  auto& reprisals = body.add<Column>(8.0f);
  _reprisals = &reprisals;
  auto& head = reprisals.add<Row>(18.0f);
  head.adopt(UITheme::text_label(tr("loadout.reprisal"), 21, UITheme::TEXT, 700));
  InfoParts::wrapped(head, tr("loadout.hidden_note"), 15, UITheme::MUTED).set_align(Align::begin, Align::center);
  per_life_button = &head.adopt(choice_button(tr("loadout.per_life")));
  per_life_button->name = "PerLife";
  per_life_button->on_toggled.connect([this](bool on) { set_per_life(on); });
  _slots = &reprisals.add<Flow>(GAP, GAP);
  _slots->name = "Lives";
  auto& reprisal_row = reprisals.add<Flow>(GAP, GAP);
  for (CardRef card : Characters::reprisal_cards())
    _add_cell(reprisal_row, Characters::playable(card->id), card->id, false);

  problem = &InfoParts::wrapped(*this, "", 16, UITheme::ENEMY);
  problem->name = "Problem";
  // Owning or crafting an item changes what can be chosen, so the cells are marked again. Until
  // open has named a deck, refresh does nothing.
  _collection_changes = Economy::listen([this] { refresh(); });
  _decks_file = DeckStore::watch([this] {  // the account may bring newer decks: the next choice must not undo them
    // Gives up a choice that could not be written, in favor of the file. While hidden, the picker
    // just clears the flag, and the next refresh reads the data.
    _unsaved = false;
    if (shown()) refresh();
  });
}

void LoadoutPicker::_add_cell(Flow& row, CardRef card, const std::string& id, bool character) {
  const std::string item = character ? ProgressionData::character_item(id) : ProgressionData::reprisal_item(id);
  auto& frame = row.add<ChoiceCard>(card, CARD_SCALE, TouchKit::is_phone() ? PHONE_CELL : CELL_WIDTH);
  // Card and button share these handlers. They hold copies of id, card and item, since they run
  // long after this method has returned.
  const auto choose = [this, id, character] { character ? choose_character(id) : choose_reprisal(id); };
  const auto inspect = [this, card, item] { inspect_asked(card, item); };
  frame.fit(Fit::fill, Fit::begin);
  frame.card().name = item;
  frame.card().pressed.connect(choose);
  frame.card().detail_asked.connect(inspect);
  if (character) {  // its card has no name plate
    add_line(frame.lines(), I18n::card_name(card->name), 15, UITheme::TEXT,
             {.weight = 700, .align = Align::center, .wrap = true});
    add_line(frame.lines(), LoadoutSummary::lives_line(Characters::lives_of(id)), 14, UITheme::TEXT,
             {.align = Align::center, .wrap = true});
  }
  auto& buttons = frame.lines().add<Flow>(4.0f, 4.0f);  // long words need a second line
  buttons.set_align(Align::center);
  Button& chooses = buttons.adopt(choice_button());
  Button& inspects = buttons.adopt(UITheme::button(tr("loadout.inspect"), UITheme::BUTTON_GHOST, inspect));
  chooses.on_pressed.connect(choose);
  chooses.name = "Choose " + item, inspects.name = "Inspect " + item;
  for (Button* button : {&chooses, &inspects}) {
    button->set_minimum({TouchKit::pressable(0), 38});
    button->override_font_size("font_size", 14);
  }
  // The last column starts empty. _mark puts the crafting buttons there when they are wanted.
  _cells.push_back({id, item, &frame, &chooses, &inspects, &frame.lines().add<Column>()});
}

const LoadoutPicker::Cell* LoadoutPicker::cell(const std::string& item) const {
  const auto found = std::find_if(_cells.begin(), _cells.end(), [&](const Cell& each) { return each.item == item; });
  return found == _cells.end() ? nullptr : &*found;
}

// ---- What it shows ----

void LoadoutPicker::open(const std::string& deck, std::string section) {
  _deck = deck;
  _section = std::move(section);
  _data = DeckStore::load_data();
  // Opening starts from the stored data, so a choice left unsaved earlier is dropped. The problem
  // text is emptied before refresh, which hides the line when there is no text.
  _unsaved = false;
  _slot = 0;
  problem->set_text("");
  refresh();
}

void LoadoutPicker::refresh() {
  if (_deck.empty()) return;
  // After a failed save, _data holds a choice that the file lacks, and reading the file would lose
  // it.
  if (!_unsaved) _data = DeckStore::load_data();
  _loadout = DeckStore::loadout_of(_data, _deck);
  const std::vector<int> lives = Characters::lives_of(_loadout.character);
  const std::vector<std::string>& chosen = _loadout.reprisals;
  const bool preset = DeckStore::is_preset(_deck), single = lives.size() < 2;
  // The list may have shrunk: slot 2 becomes 0 when one reprisal is left. The inner max keeps the
  // upper bound at 0 for an empty list, as clamp needs bounds in order.
  _slot = std::clamp(_slot, 0, std::max(0, static_cast<int>(chosen.size()) - 1));

  note->set_text(preset ? tr("loadout.read_only") : single ? tr("deck.single_life_takes_no_reprisal") : "");
  note->set_visible(!note->text().empty());
  problem->set_visible(!problem->text().empty());
  // Comes after the texts above, which are shown in both layouts, and before the sections, which
  // the sheet replaces.
  if (_show_sheet()) return;
  // "reprisal" hides the characters and "character" hides the reprisals; any other section shows
  // both, as far as the character has more than one life.
  _characters->set_visible(_section != "reprisal");
  _reprisals->set_visible(!single && _section != "character");
  // The last life has no reprisal, so two lives leave one to choose and nothing to tell apart.
  per_life_button->set_visible(lives.size() > 2);
  per_life_button->set_disabled(preset);
  per_life_button->set_pressed(chosen.size() > 1);
  _show_slots(lives);
  for (const Cell& each : _cells)
    _mark(each,
          kind_of(each.item) == "character" ? each.id == _loadout.character
                                            : !chosen.empty() && each.id == chosen[static_cast<size_t>(_slot)],
          preset);
}

// True: the sheet is in use and shows everything.
bool LoadoutPicker::_show_sheet() {
  const bool upright = TouchKit::is_upright_phone();
  // Made when first needed and kept afterwards, so turning the phone just shows or hides it.
  if (upright && !_sheet) _sheet = &_body->children().front()->add<LoadoutSheet>(*this);
  if (_sheet) _sheet->set_visible(upright);
  _body->set_margin(upright ? Sides(0, 0, 0, BODY_MARGIN.bottom) : BODY_MARGIN);
  if (!upright) return false;
  // A return to the wide layout needs no undoing here, because refresh sets the visibility of both
  // sections itself.
  _characters->hide(), _reprisals->hide();
  _sheet->refresh();
  return true;
}

void LoadoutPicker::_mark(const Cell& cell, bool on, bool locked) const {
  const bool owned = Economy::owns(cell.item);
  cell.card->set_chosen(on);
  ink_card(cell.card->card().card(), InkedPart::all, InkedSize::list, owned ? 0 : 1);
  cell.choose->set_pressed(on);
  cell.choose->set_text(tr(on ? "loadout.chosen" : owned ? "loadout.choose" : "loadout.not_owned"));
  // A chosen item stays enabled even if it is not owned, so that it does not look unavailable. A
  // preset locks everything.
  cell.choose->set_disabled(locked || !(owned || on));
  cell.choose->tooltip = !owned && ProgressionData::reward_only(cell.item)
                             ? ItemTexts::source_text(ProgressionData::reward_source(cell.item))
                             : "";

  // The column's content is the record of whether crafting is offered. Existing buttons are left
  // alone while still wanted, so a refresh does not take the focus from them.
  const bool offered = !cell.craft->children().empty();
  const bool wanted = CopyActions::wants_craft(cell.item, Economy::usable(cell.item, 1), 1);
  if (wanted && !offered) cell.craft->add<CopyActions>(cell.item, true);
  if (wanted || !offered) return;
  // Must be asked before the column is cleared, since the focused button may be among those
  // removed.
  const Control* focused = Stage::exists() ? Stage::get().focused() : nullptr;
  const bool had_focus = focused && focused->is_below(*cell.craft);
  cell.craft->clear();
  if (had_focus) FocusKit::grab(cell.choose);  // the item just crafted can be chosen
}

// One button for each life that has a reprisal of its own.
void LoadoutPicker::_show_slots(const std::vector<int>& lives) {
  const std::vector<std::string>& chosen = _loadout.reprisals;
  // A single reprisal serves every life that can be lost and needs no buttons. Surplus buttons are
  // freed later, because this can run inside the press of one of them.
  const size_t count = chosen.size() > 1 ? chosen.size() : 0;
  while (_slot_buttons.size() > count) _slot_buttons.back()->free_later(), _slot_buttons.pop_back();
  while (_slot_buttons.size() < count) {
    Button& button = _slots->adopt(choice_button());
    // Counts from 0 as _slot does, while the name and the visible text count from 1. Buttons are
    // added and removed at the end, so the number stays right.
    const int life = static_cast<int>(_slot_buttons.size());
    button.name = "Life" + std::to_string(life + 1);
    button.set_minimum({0, 40});
    button.on_pressed.connect([this, life] { choose_slot(life); });
    _slot_buttons.push_back(&button);
  }
  for (size_t i = 0; i < count; ++i) {
    const std::string reprisal = I18n::card_name(Characters::reprisal(chosen[i])->name);
    _slot_buttons[i]->set_text(fill("%s: %s", {tr("loadout.life_n", static_cast<int>(i) + 1, lives[i]), reprisal}));
    _slot_buttons[i]->set_pressed(static_cast<int>(i) == _slot);
    _slot_buttons[i]->set_icon(heart(static_cast<int>(i) == _slot), 20);
  }
  _slots->set_visible(count > 0);
}

// ---- Choosing ----

void LoadoutPicker::choose_character(const std::string& id) {
  // The press may have changed the button's look, and refresh puts it back to the stored choice.
  if (!Economy::owns(ProgressionData::character_item(id))) return refresh();
  // The present reprisals are carried over. For a known character they pass through fixed_loadout
  // first; an unknown id goes on unchanged and is left to put_loadout to judge.
  const Loadout wanted{id, _loadout.reprisals};
  _apply(Characters::character(id) ? Characters::fixed_loadout(wanted.record()) : wanted);
}

void LoadoutPicker::choose_reprisal(const std::string& id) {
  if (!Economy::owns(ProgressionData::reprisal_item(id))) return refresh();
  Loadout wanted = _loadout;
  // With one reprisal per life, just the selected life changes. Otherwise the list becomes this
  // one entry, also when it was empty.
  if (wanted.reprisals.size() > 1)
    wanted.reprisals[static_cast<size_t>(_slot)] = id;
  else
    wanted.reprisals = {id};
  _apply(wanted);
}

void LoadoutPicker::set_per_life(bool on) {
  const size_t losable = Characters::lives_of(_loadout.character).size() - 1;
  // Also stops a call that asks for the present state, so setting the button from refresh cannot
  // start another change.
  if (losable < 2 || _loadout.reprisals.empty() || on == (_loadout.reprisals.size() > 1)) return;
  Loadout wanted = _loadout;
  // Three lives leave two to lose: switching on turns {a} into {a, a}, and switching off turns {a,
  // b} into {a}, dropping b.
  wanted.reprisals.assign(on ? losable : 1, _loadout.reprisals.front());
  _slot = 0;
  _apply(wanted);
}

void LoadoutPicker::choose_slot(int life) {
  // Selects which life the cards below apply to. Nothing is stored, and refresh limits the number
  // to the lives there are.
  _slot = life;
  refresh();
}

void LoadoutPicker::_apply(const Loadout& wanted) {
  // An empty text means accepted, and _data then holds the new loadout. A failed write does not
  // take that back: the choice stays in memory, the problem is shown and changed is still sent.
  std::string refusal = DeckStore::put_loadout(_data, _deck, wanted);
  const bool accepted = refusal.empty();
  if (accepted) {
    const DeckData written = _data;  // a listener may make us read the file again meanwhile
    _unsaved = !DeckStore::save_data(written);
    if (_unsaved) refusal = tr("deck_editor.could_not_write_deck_file");
  }
  problem->set_text(std::move(refusal));
  // Needs the problem text set first, since it decides from that whether the line is visible. It
  // also runs after a refusal, to restore the marks, and before the signal, so that listeners find
  // the picker up to date.
  refresh();
  if (accepted) changed();
}

// ---- The dialog ----

LoadoutDialog::LoadoutDialog()
    : Modal({.least = {PICKER_WIDTH, ALL.y}, .spare = {80, 140}, .dark = 0.84f, .beside = false}) {
  name = "LoadoutDialog";
  add_head("", 28);
  picker = &content->add<LoadoutPicker>();
  picker->expand();
  // On a phone the button goes into the row made by add_buttons, elsewhere under the picker in the
  // content. The cast gives both branches one type.
  _done = &(TouchKit::is_phone() ? static_cast<Node&>(add_buttons()) : *content)
               .adopt(UITheme::button(tr("loadout.done"), UITheme::BUTTON_PRIMARY, [this] { close_view(); }));
  _done->name = "Done";
  _done->set_minimum({240, 52});
  _done->fit(Fit::end, Fit::begin);
  _done->expand(TouchKit::is_phone(), false);
  detail = &add<CardDetail>();
  picker->inspect_asked.connect([this](CardRef card, const std::string& item) {
    // Set before the card is opened, so that the detail view does not open with the item of an
    // earlier card.
    detail->copy_item = item;
    detail->open_card(card);
  });
}

void LoadoutDialog::open(const std::string& deck) {
  title->set_text(tr("loadout.title", DeckStore::display_name(deck)));
  // Filled before the dialog is shown, so that it does not appear with the previous deck.
  picker->open(deck);
  open_view();
}

}  // namespace qm
