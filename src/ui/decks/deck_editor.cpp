#include "ui/decks/deck_editor.h"

#include <algorithm>

#include "core/catalogue/card_sets.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "scene/stage.h"
#include "ui/cards/card_cell.h"
#include "ui/choices/loadout_picker.h"
#include "ui/coach/tutorial_director.h"
#include "ui/decks/catalogue_grid.h"
#include "ui/decks/deck_list.h"
#include "ui/decks/deck_tray.h"
#include "ui/decks/filter_rows.h"
#include "ui/detail/card_detail.h"
#include "ui/scenery/ambient.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Sides PAGE{24, 12, 24, 24}, PHONE_PAGE{8, 10, 8, 8};
constexpr float BAR_HEIGHT = 44, STATUS_WIDTH = 120, TALL_STATUS_WIDTH = 290;
constexpr int MOST_NAME = 60;            // characters of a deck's name
constexpr size_t MOST_PICKER_NAME = 30;  // and of the part that the picker shows

// Keeps the picker narrow: it is as wide as its longest entry, and it widens the whole page.
std::string short_name(const std::string& deck) {
  const std::string name = DeckStore::display_name(deck);
  return length(name) > MOST_PICKER_NAME ? cut(name, 0, MOST_PICKER_NAME - 1) + "…" : name;
}

}  // namespace

DeckEditor::DeckEditor() {
  name = "DeckEditor";
  I18n::start();
  dress();
  auto& light = add<Control>();
  light.cover();
  light.pointer = Pointer::ignore;
  light.on_draw.connect([](Canvas& canvas) {
    draw_lamp(canvas, {420, 150}, {1250, 760}, Color::hex("ffc46e").with_alpha(0.15f));
  });
  Ambient::add_to(*this);
  auto& page = add<Margin>(TouchKit::is_phone() ? PHONE_PAGE : PAGE);
  page.cover();
  list = &page.add<DeckList>(model);
  list->open_deck.connect([this](const std::string& deck) { show_deck(deck); });
  _deck_view = &page.add<Column>(8.0f);
  _deck_view->name = "DeckView";
  _build_bar(*_deck_view);
  catalogue = &_deck_view->add<CatalogueGrid>(model, filter);
  catalogue->expand();
  catalogue->card_pressed.connect([this](CardRef card, const Rect& from) {
    if (model.add_card(card->name)) tray->fly_in(card->name, from);
  });
  catalogue->detail_asked.connect([this](CardRef card) { open_detail(card); });
  loadout = &_deck_view->add<LoadoutPicker>();
  loadout->expand();
  loadout->inspect_asked.connect([this](CardRef card, const std::string& item) {
    detail->copy_item = item;
    detail->open_card(card);
  });
  tray = &_deck_view->add<DeckTray>(model);
  tray->loadout_asked.connect([this] { _rows->choose_kind(_after_loadout()); });
  tray->detail_asked.connect([this](CardRef card) { open_detail(card, true); });
  _header = &ScreenHeader::attach(*this, page, tr("deck_editor.title"), [this] { cancelled(); });
  _header->claim_for_foot(*list->bar);
  _header->claim_for_foot(*_bar);

  _build_drawer();
  detail = &add<CardDetail>();
  detail->closed.connect([this] { _show(); });
  _model_changes = model.watch([this] {
    if (!leaving()) _show();  // a module may still reach the deck while the screen closes
  });
  _collection_changes = Economy::listen([this] {
    _header->refresh();
    _show();
  });
  listen(early | late);
  show_list();
}

DeckEditor::~DeckEditor() = default;

// ---- Building ----

void DeckEditor::_build_bar(Column& in) {
  _bar = &in.add<Flow>(10.0f, 8.0f);
  _bar->name = "EditBar";
  const auto add_button = [this](const char* key, std::string_view variant, std::function<void()> pressed) {
    Button& button = _bar->adopt(UITheme::button(tr(key), variant, std::move(pressed)));
    button.name = key;
    button.set_minimum({0, BAR_HEIGHT});
    button.override_font_size("font_size", 16);
    return &button;
  };
  const auto add_toggle = [&](const char* key, std::function<void(bool)> switched) {
    Button* toggle = add_button(key, UITheme::BUTTON_SECONDARY, nullptr);
    toggle->set_toggle(true);
    toggle->on_toggled.connect(std::move(switched));
    return toggle;
  };
  all_decks = add_button("deck_editor.all_decks", UITheme::BUTTON_GHOST, [this] { show_list(); });
  picker = &_bar->add<DropDown>();
  picker->name = "DeckPicker";
  picker->set_minimum({260, BAR_HEIGHT});
  picker->on_selected.connect([this](int) { model.select(picker->value()); });
  rename = add_button("deck_editor.rename", UITheme::BUTTON_SECONDARY, [this] { _ask_name(); });
  duplicate = add_button("deck_editor.duplicate", UITheme::BUTTON_SECONDARY, [this] { model.duplicate_deck(); });
  duplicate->ignore_double_presses();

  status = &_bar->adopt(UITheme::text_label("", 16, UITheme::ACCENT));
  status->name = "Status";
  status->set_align(Align::begin, Align::center);
  status->set_wrap(Wrap::words_or_letters);
  status->set_max_lines(TouchKit::is_phone() ? 3 : 2);
  status->expand(true, false);
  new_name = &_bar->add<TextField>("", tr("deck_editor.new_name"));
  new_name->name = "NewName";
  new_name->set_minimum({320, BAR_HEIGHT});
  new_name->set_max_length(MOST_NAME);
  new_name->hide();
  new_name->on_submitted.connect([this](const std::string& text) {
    if (!model.rename_deck(text)) return;
    new_name->hide();
    FocusKit::grab(rename);
  });
  new_name->on_input.connect([this](InputEvent& event) {
    if (!GameInput::is_cancel(event)) return;
    event.take();
    new_name->hide();
    FocusKit::grab(rename);
  });

  in_deck = add_toggle("deck_editor.in_deck", [this](bool on) {
    filter.in_deck_only = on;
    catalogue->show_listed();
  });
  owned_only = add_toggle("deck_editor.owned_only", [this](bool on) {
    filter.filters.ownership = on ? CardFilters::Ownership::owned : CardFilters::Ownership::all;
    drawer->press_chip("ownership", on ? "owned" : "all");
    _filters_changed();
  });
  filters = add_button("filter.title", UITheme::BUTTON_SECONDARY, [this] { drawer->open_view(); });
  use = add_button("deck_editor.use_deck", UITheme::BUTTON_PRIMARY, [this] { model.use_deck(); });
  PhoneFoot::set_wish(*use, PhoneFoot::Wish::main);
  PhoneFoot::set_wish(*filters, PhoneFoot::Wish::first);
  PhoneFoot::set_wish(*picker, PhoneFoot::Wish::stay);
  PhoneFoot::set_wish(*all_decks, PhoneFoot::Wish::stay);
}

void DeckEditor::_build_drawer() {
  drawer = &add<FilterDrawer>(filter.filters, CardSets::pool(model.catalog()), [this] { _rows->cleared(); });
  drawer->changed.connect([this] { _filters_changed(); });
  _rows = std::make_unique<FilterRows>(filter, *drawer);
}

void DeckEditor::_ask_name() {
  if (model.refuse_rename()) return;
  _renamed = model.current();
  new_name->show();
  new_name->set_text(_renamed);
  new_name->grab_focus();
  new_name->select_all();
}

// ---- Two views ----

void DeckEditor::entered() {
  TutorialDirector::attach_screen(*this, "deck_editor", [this](std::string_view target) -> Control* {
    if (target != "decks") return nullptr;
    return _lists_decks() ? static_cast<Control*>(list) : picker;
  });
}

bool DeckEditor::_lists_decks() const { return list->visible(); }

void DeckEditor::show_list() {
  if (!_lists_decks()) Stage::get().end_double_press();
  drawer->close_view();
  _deck_view->hide();
  list->show();
  list->show_decks();
  _header->refresh();
  InputHub::clear_hints(*this);
}

void DeckEditor::show_deck(const std::string& deck) {
  const bool opens = _lists_decks();
  if (opens) Stage::get().end_double_press();
  list->rest();
  _deck_view->show();
  _header->refresh();
  if (deck != model.current()) model.select(deck);
  _show();
  if (!opens) return;
  tray->rise();
  InputHub::ask_hints(*this, [] {
    InputHub::Hints hints = InputHub::default_hints(false);
    if (dynamic_cast<const CardCell*>(Stage::get().focused()))
      hints.emplace_back(GameInput::DETAIL, tr("hints.details"));
    hints.emplace_back(GameInput::NEXT_ZONE, tr("hints.zones"));
    return hints;
  });
  next_frame_call([this] { FocusKit::grab(FocusKit::first_inside(*catalogue)); });
}

bool DeckEditor::cancelled() {
  if (_lists_decks())
    go(ScreenNav::MAIN_MENU);
  else if (filter.lists_loadout())
    _rows->choose_kind("cards");
  else
    show_list();
  return true;
}

// The detail steps through the list that the player sees behind it.
void DeckEditor::open_detail(CardRef card, bool from_deck) {
  Cards entries = from_deck ? model.sorted_cards() : catalogue->listed();
  auto at = std::find(entries.begin(), entries.end(), card);
  if (at == entries.end()) entries = {card}, at = entries.begin();
  const int index = static_cast<int>(at - entries.begin());
  detail->open(model, std::move(entries), index);
}

// ---- What it shows ----

// One button leads from the cards to the character, on to the reprisals and back.
std::string DeckEditor::_after_loadout() const {
  if (!filter.lists_loadout()) return "character";
  const std::string character = DeckStore::loadout_of(model.data(), model.current()).character;
  return filter.kind == "character" && Characters::lives_of(character).size() > 1 ? "reprisal" : "cards";
}

void DeckEditor::_filters_changed() {
  const std::string next = _after_loadout();
  tray->change_loadout->set_text(tr(next == "character"  ? "loadout.change"
                                    : next == "reprisal" ? "loadout.reprisal"
                                                         : "loadout.done"));
  owned_only->set_pressed(filter.filters.ownership == CardFilters::Ownership::owned);
  filters->set_text(filter.caption());
  in_deck->set_visible(!filter.lists_equipment() && !filter.lists_loadout());
  _fit_bar();
  catalogue->set_visible(!filter.lists_loadout());
  loadout->set_visible(filter.lists_loadout());
  if (!filter.lists_loadout()) return catalogue->show_listed();
  if (loadout->deck() == model.current() && loadout->section() == filter.kind) return loadout->refresh();
  loadout->open(model.current(), filter.kind);
}

// Behind an open detail only the messages change; the rest follows when it closes.
void DeckEditor::_show() {
  if (_lists_decks()) return list->show_decks();
  _show_bar();
  if (detail->is_open()) return;
  _filters_changed();
  tray->show_deck();
}

void DeckEditor::_show_bar() {
  const bool bad = model.status_tone() == DeckEditorModel::Tone::bad;
  status->set_text(model.status());
  status->override_color("font_color", bad ? UITheme::ENEMY : UITheme::ACCENT);
  // Dimmed until the deck is full; a press then still says why.
  UITheme::style_button(*use, model.is_full() ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_GHOST);
  if (model.current() != _renamed) new_name->hide();  // the name was asked for another deck
  _show_picker();
}

void DeckEditor::_show_picker() {
  picker->clear_entries();
  for (const Deck& deck : model.data().decks) {
    const std::string shown = short_name(deck.name);
    const bool draft = DeckStore::is_draft(deck.name == model.current() ? model.names() : deck.cards);
    picker->add_entry(draft ? tr("deck_editor.draft_label", shown) : shown, deck.name);
  }
  picker->select_value(model.current());
}

// On phones held across a second line of buttons would hide the cards. Those left out are in the list of decks and in
// the drawer too.
void DeckEditor::_fit_bar() {
  constexpr float ONE_LINE = 1280;  // the least width for all of them
  const bool all = TouchKit::form() != TouchKit::Form::phone_across || size().x >= ONE_LINE;
  duplicate->set_visible(all);
  owned_only->set_visible(all && !filter.lists_loadout());
}

void DeckEditor::resized() {
  const float zoom = zoom_of(*this);
  const Vec2 screen = size() / zoom;
  const bool phone = TouchKit::is_upright_phone();
  all_decks->set_visible(!TouchKit::is_phone());  // the back button leads there
  _fit_bar();
  picker->expand(phone, false);
  status->set_minimum({screen.y > TALL * screen.x ? TALL_STATUS_WIDTH : STATUS_WIDTH, 0});
  tray->fit_to(screen);
}

// ---- Keys ----

// The catalogue is long: the shoulder buttons and the tab key lead past it, from bar to catalogue to deck and on.
void DeckEditor::early_input(InputEvent& event) {
  const int step = Actions::pressed(event, GameInput::PREV_ZONE)   ? 2
                   : Actions::pressed(event, GameInput::NEXT_ZONE) ? 1
                                                                   : 0;
  if (step == 0 || _lists_decks() || FocusKit::open_modal()) return;
  Node* const middle = filter.lists_loadout() ? static_cast<Node*>(loadout) : catalogue;
  const std::array<Node*, 3> zones = {_bar, middle, tray};
  Control* focused = Stage::get().focused();
  size_t zone = 2;
  for (size_t i = 0; i < zones.size(); ++i)
    if (focused && focused->is_below(*zones[i])) _had_focus[zone = i] = focused;
  for (size_t tried = 0; tried < zones.size(); ++tried) {
    zone = (zone + step) % zones.size();
    Control* last = _had_focus[zone].get();
    if (!last || !last->shown() || !FocusKit::can_focus(*last)) last = FocusKit::first_inside(*zones[zone]);
    if (!last) continue;
    event.take();
    return last->grab_focus();
  }
}

}  // namespace qm
