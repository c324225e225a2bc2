/*
 * Runs the steps before a match on one full-window screen: exchanging cards of the opening hand,
 * choosing a deck, and a gate for handing the device over. The show methods set _mode and refill
 * the same title, grid and button, so each has to undo what another may have left behind. _lay_out
 * fits the contents to the window and runs again when the size, the text or the room above
 * changes. An answer hides the screen first and is then sent through confirmed or deck_chosen.
 */
#include "ui/hud/setup_screen.h"

#include "core/catalogue/characters.h"
#include "core/i18n.h"
#include "scene/tween.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float COLUMN_GAP = 22, TEXT_WIDTH = 720;
constexpr Sides FOCUS_FRAME(10, 10);  // reaches beyond the buttons of a list
constexpr Color MARKED_TINT{0.5f, 0.5f, 0.56f};
constexpr Color NIGHT{0.04f, 0.045f, 0.06f, 0.97f};
constexpr double DISCARD_TIME = 0.25, DAWN_TIME = 0.45;

// Two arrows that follow each other around, on a dark coin: this card is exchanged for another.
class ExchangeMark : public Control {
 public:
  ExchangeMark() {
    name = SetupScreen::MARK_NAME;
    pointer = Pointer::ignore;
    cover();
  }
  void draw(Canvas& canvas) override {
    constexpr Color COIN{0.04f, 0.03f, 0.08f, 0.9f};
    constexpr float RADIUS = 34, WAY = 19, SWEEP = 0.72f * PI, HEAD = 11;
    const Vec2 middle = size() * Vec2{0.5f, 0.42f};
    canvas.disc(middle, RADIUS, COIN);
    canvas.circle(middle, RADIUS - 1, UITheme::ACCENT, 2.5f);
    // The arcs start half a turn apart and sweep about 130 degrees each, which leaves a gap of
    // about 50 for the arrowhead. out points from the middle to the arc's end, and ahead is out
    // turned by a right angle, the direction in which the arc was going.
    for (const float from : {0.1f * PI, 1.1f * PI}) {
      canvas.arc(middle, WAY, from, from + SWEEP, UITheme::TEXT, 5, 16);
      const Vec2 out = Vec2{1, 0}.rotated(from + SWEEP), ahead{-out.y, out.x}, end = middle + out * WAY;
      canvas.polygon({end + ahead * HEAD, end + out * HEAD * 0.8f, end - out * HEAD * 0.8f}, UITheme::TEXT);
    }
  }
};

}  // namespace

SetupScreen::SetupScreen() {
  cover();
  hide();
  _build();
}

void SetupScreen::_build() {
  ColorBox& backdrop = add<ColorBox>(NIGHT);
  backdrop.cover();
  backdrop.pointer = Pointer::ignore;
  _stand = &add<Center>();
  _stand->pointer = Pointer::ignore;
  _column = &_stand->add<Column>(COLUMN_GAP);
  _column->pointer = Pointer::ignore;
  title = &add_line(*_column, "", 34, UITheme::ACCENT, {.align = Align::center, .wrap = true});
  UITheme::style_title(*title, 34);
  subtitle = &add_line(*_column, "", 18, UITheme::TEXT, {.align = Align::center, .wrap = true});
  _holder = &_column->add<Control>();
  _holder->pointer = Pointer::ignore;
  _holder->fit(Fit::center, Fit::fill);
  _grid = &_holder->add<Flow>(CARD_GAP, CARD_GAP);
  _grid->set_align(Align::center);
  button = &_column->adopt(UITheme::button("", UITheme::BUTTON_SECONDARY, [this] { _confirm(); }));
  button->set_minimum({320, 60});
  button->fit(Fit::center, Fit::fill);
  // Decides where the focus starts: on the first card of a hand, on the first choice in the deck
  // list, and otherwise on the button, which also covers an empty hand.
  FocusKit::attach_modal(*this, [this]() -> Control* {
    if (_mode == Mode::mulligan && !_cards.empty()) return _cards.front();
    return _mode == Mode::deck ? FocusKit::first_inside(*_grid) : button;
  });
}

// The opening hand

void SetupScreen::show_mulligan(const std::string& player, const Cards& hand, const EquipmentMap& modules) {
  // The hand and the modules are kept as members because _rebuild needs them again when the
  // device's form changes. The selection is cleared here and not in _rebuild, so that it survives
  // such a change.
  _mode = Mode::mulligan;
  _hand = hand;
  _modules = modules;
  _selected.clear();
  _discarding = false;
  title->set_text(player.empty() ? tr("setup.opening_hand") : tr("setup.s_opening_hand", player));
  button->show();
  _rebuild();
  show();
  InputHub::ask_hints(*this, [this] {
    InputHub::Hints hints = InputHub::default_hints();
    if (std::any_of(_cards.begin(), _cards.end(), [](const Control* card) { return card->has_focus(); }))
      hints.insert(hints.end() - 1, {std::string(GameInput::DETAIL), tr("hints.details")});
    return hints;
  });
}

void SetupScreen::_rebuild() {
  const bool phone = TouchKit::is_phone();
  _built_for = TouchKit::form();
  const char* between = TouchKit::is_upright_phone() ? "\n" : " ";
  InputHub::write(*subtitle, [=] {
    const std::string read = phone ? between + tr("expedition.hold_to_read", InputHub::sign(GameInput::DETAIL)) : "";
    return tr("setup.click_cards_you_want_replace") + read;
  });
  _clear();
  for (int i = 0; i < static_cast<int>(_hand.size()); ++i) {
    const CardRef card = _hand[i];
    const auto module = _modules.find(card->name);
    CardView& view = _grid->add<CardView>();
    view.setup(card,
               {.hand_index = i,
                .board = &_host,
                .place = CardPlace::list,
                .art_only = phone,               // its rules would be too small there
                .defer_faces = Fx::tweens_on(),  // spreads the work, since a match that begins has much to do at once
                .hover_glow = false},
               {}, card->is_unit() && module != _modules.end() ? module->second : nullptr);
    view.long_press_enabled = phone;
    view.long_pressed.connect([this, &view](int) { _read(view); });
    if (!phone) view.tooltip = card->name;  // it explains the words on the card
    view.on_input.connect([this, &view](InputEvent& event) {
      // A press of the right button and the detail action both open the card for reading. The
      // event is taken so that nothing else handles it.
      const bool right = event.type == InputEvent::Type::mouse_button && event.button == MouseButton::right;
      if (!(right && event.pressed) && !Actions::pressed(event, GameInput::DETAIL)) return;
      event.take();
      _read(view);
    });
    view.clicked_card.connect([this](int index) { _toggle(index); });
    FocusKit::make_pressable(view, [this, i] { _toggle(i); });
    _cards.push_back(&view);
    // After a change of form the views are new, so cards chosen earlier get their mark again.
    if (contains(_selected, i)) _show_choice(i);
  }
  _count_choice();
  // Needed even though _lay_out may already have wired the focus: it does so just when the number
  // of columns changes, while the cards are new here in any case.
  _wire_focus();
}

// Call this once after a card's choice has changed. The unmarking branch expects the mark to be
// there, and a second call for a marked card would add another.
void SetupScreen::_show_choice(int index) {
  Control& card = *_cards[index];
  const bool marked = contains(_selected, index);
  card.tint = marked ? MARKED_TINT : Color{1, 1, 1};
  if (marked)
    card.add<ExchangeMark>();
  else
    card.find(MARK_NAME)->free_later();
}

void SetupScreen::_count_choice() {
  const int count = static_cast<int>(_selected.size());
  button->set_text(count == 0 ? tr("setup.keep_hand") : tr("setup.replace_n_card_s", count));
  // The new wording can change the height of the button, and with it the room for the cards.
  _lay_out();
}

void SetupScreen::_read(const CardView& view) {
  // Hovered cards are reset first, so that none stays raised while a card is being read.
  lower_cards();
  read(view.def, view.module);
}

void SetupScreen::lower_cards() {
  for (CardView* card : all<CardView>()) card->reset_hover();
}

void SetupScreen::_clear() {
  _grid->clear();
  _cards.clear();
  _decks = nullptr;
}

void SetupScreen::_toggle(int index) {
  // During the discard the chosen indices are already fixed and their cards are moving, so further
  // taps are ignored.
  if (_mode != Mode::mulligan || _discarding || _answered.goes_on()) return;
  const auto chosen = std::find(_selected.begin(), _selected.end(), index);
  if (chosen == _selected.end())
    _selected.push_back(index);
  else
    _selected.erase(chosen);
  _show_choice(index);  // the same widget: another finger may hold a card
  _count_choice();
}

// Tries each number of rows and keeps the one that allows the largest cards. Columns are rounded
// up: 5 cards in 2 rows need (5 + 2 - 1) / 2 = 3. A later candidate must be better by more than
// 0.001, so on a tie, also one made by the scale limits, fewer rows win. Without cards the result
// is one column at scale 0, which keeps the column count usable as a divisor.
SetupScreen::CardLayout SetupScreen::best_layout(int count, Vec2 room) {
  CardLayout best{std::max(count, 1), 1, 0};
  for (int rows = 1; rows <= count; ++rows) {
    const int columns = (count + rows - 1) / rows;
    const Vec2 cells(static_cast<float>(columns), static_cast<float>(rows));
    const Vec2 fits = (room - (cells - Vec2{1, 1}) * CARD_GAP) / (CardView::SIZE * cells);
    const float scale = std::clamp(std::min(fits.x, fits.y), MIN_CARD_SCALE, MAX_CARD_SCALE);
    if (scale > best.scale + 0.001f) best = {columns, rows, scale};
  }
  return best;
}

void SetupScreen::resized() {
  if (_ask_room) _measure();
  // Another form needs other views, and _rebuild does its own layout through _count_choice. During
  // a discard it has to wait, because clearing the grid would remove the cards that the tween is
  // moving.
  if (visible() && _mode == Mode::mulligan && !_discarding && _built_for != TouchKit::form()) return _rebuild();
  _lay_out();
}

void SetupScreen::_lay_out() {
  if (size().x <= 0 || size().y <= 0) return;
  const float zoom = Screen::zoom_of(*this);
  const bool tall = size().y > size().x;
  const float above = tall || TouchKit::is_phone() ? _room_above : 0;
  // _stand is scaled by zoom at the end, so the layout counts in unscaled units: at zoom 2 a
  // window 1000 wide offers 500.
  const Vec2 window = Vec2{size().x, size().y - above} / zoom;
  const float text_width = std::min(window.x - 2 * MARGIN, TEXT_WIDTH);
  title->set_minimum({text_width, 0});
  subtitle->set_minimum({text_width, 0});
  title->set_visible(tall || above == 0);  // in landscape there is no room for it below other content
  const float spent = (title->visible() ? title->minimum_height(text_width) + COLUMN_GAP : 0) +
                      subtitle->minimum_height(text_width) + button->minimum_size().y + 2 * COLUMN_GAP;
  const float overhang = TouchKit::is_phone() ? 20 : 0;  // of the larger stones at the cards' edges
  const Vec2 room = window - Vec2{2 * (MARGIN + overhang), spent + 2 * MARGIN};
  if (_decks) {
    const auto& list = static_cast<const Control&>(*_decks->children().front());
    // The list keeps its full width, but its height stops at the free room, and the rest is
    // reached by scrolling.
    _decks->set_minimum({list.minimum_size().x, std::min(list.minimum_size().y, room.y)});
    _holder->set_minimum(_grid->minimum_size());
  }
  if (!_cards.empty()) {
    const CardLayout layout = best_layout(static_cast<int>(_cards.size()), room);
    card_scale = layout.scale;
    // The rows of the focus follow the rows on screen, so a new number of columns needs new
    // wiring.
    if (_columns != layout.columns) {
      _columns = layout.columns;
      _wire_focus();
    }
    _grid->set_scale({card_scale, card_scale});
    const float width = static_cast<float>(_columns) * (CardView::SIZE.x + CARD_GAP) - CARD_GAP;
    _grid->set_minimum({width, 0});
    // Scaling the grid does not change the size it reports, so the holder reserves the scaled
    // size. The width for 3 columns counts 3 cards and 2 gaps.
    _holder->set_minimum(Vec2(width, _grid->minimum_height(width)) * card_scale);
  }
  _stand->set_scale({zoom, zoom});
  _stand->set_rect({{0, above}, window});  // last: it is never smaller than what it holds
}

void SetupScreen::lead_up_to(std::vector<Control*> row) {
  _above.assign(row.begin(), row.end());
  _wire_focus();
}

// The function is called at once and again on every resize, so it must not be empty and must stay
// callable as long as the screen does.
void SetupScreen::leave_room(std::function<float()> above) {
  _ask_room = std::move(above);
  _measure();
  _lay_out();
}

// The content above may get its final size only after this screen.
void SetupScreen::_measure() {
  _room_above = _ask_room();
  // Asks once more in the next frame and repeats the layout just when the answer has changed.
  next_frame_call([this] {
    if (const float settled = _ask_room(); settled != _room_above) {
      _room_above = settled;
      _lay_out();
    }
  });
}

void SetupScreen::_wire_focus() {
  std::vector<FocusGrid::Items> rows(1);
  for (const Ref<Control>& control : _above) rows.front().push_back(control.get());
  for (size_t i = 0; i < _cards.size(); ++i) {
    // With 3 columns and 5 cards the rows are the controls above, cards 0 to 2, cards 3 and 4, and
    // the button. _columns must therefore be at least 1 when there are cards.
    if (i % static_cast<size_t>(_columns) == 0) rows.emplace_back();
    rows.back().push_back(_cards[i]);
  }
  rows.push_back({button});
  FocusGrid::grid(rows);
}

void SetupScreen::_confirm() {
  if (_discarding || (_mode == Mode::gate ? _answered.keeps_on() : _answered.goes_on())) return;
  const std::vector<int> chosen = _mode == Mode::mulligan ? _selected : std::vector<int>();
  // Closes the step completely before emitting confirmed, because a handler may show the next step
  // on this same screen, and hiding afterwards would close that one. The choice is captured by
  // value, since the closure may run after this call has returned.
  const auto finish = [this, chosen] {
    _discarding = false;
    button->set_disabled(false);
    hide();
    if (_mode == Mode::mulligan) _let_dawn();
    InputHub::clear_hints(*this);
    _answered.begin();
    confirmed(chosen);
  };
  // With nothing to discard, with flights off or outside the tree there is no animation to wait
  // for, so the answer goes out at once.
  if (chosen.empty() || !Fx::flights_on() || !in_tree()) return finish();

  _discarding = true;
  button->set_disabled(true);
  const double time = DISCARD_TIME * pace;
  Tween& motion = tween(*this);
  for (int index : chosen) {
    Control& card = *_cards[index];
    card.set_pivot(card.size() / 2);
    // with() makes the chosen cards shrink and fade together, and finish runs when they are done.
    motion.with().to(time, scale_of(card), {0.5f, 0.5f}).curve(Curve::cubic_in);
    motion.with().to(time, alpha_of(card), 0.0f);
  }
  motion.call(finish);
}

// The board comes out of the dark slowly, or it would flash up before the match's goals darken it again.
void SetupScreen::_let_dawn() {
  if (!Fx::flights_on() || !in_tree()) return;
  // Added to the parent, as this screen is already hidden by now. It ignores the pointer, so the
  // board can be used while it fades.
  ColorBox& night = parent()->add<ColorBox>(NIGHT);
  night.cover();
  night.pointer = Pointer::ignore;
  night.set_layer(layer() - 1);  // below the gate to another player's hand, which may open at once
  tween(night).to(DAWN_TIME * pace, alpha_of(night), 0.0f).curve(Curve::cubic_in).call([&night] {
    night.free_later();
  });
}

// The choice of a deck

std::vector<SetupScreen::DeckOption> SetupScreen::deck_options(const DeckData& data, const Cards& catalog) {
  std::vector<DeckOption> options;
  for (const Deck& deck : data.decks) {
    DeckOption option;
    option.names = deck.cards;
    option.deck = deck.name;
    // An empty problem text means that the deck can be played. Other decks stay in the list with a
    // label that tells a draft from an invalid deck, and show_deck_choice disables their buttons.
    option.enabled = DeckStore::problem(deck.cards, catalog).empty();
    option.equipment = DeckStore::equipment_of(data, deck.name);
    option.loadout = DeckStore::loadout_of(data, deck.name);
    const int count = static_cast<int>(deck.cards.size());
    if (option.enabled)
      option.label =
          tr("setup.s_n_cards", DeckStore::display_name(deck.name), count) + "\n" + Characters::summary(option.loadout);
    else if (DeckStore::is_draft(deck.cards))
      option.label = tr("setup.s_draft", deck.name, count);
    else
      option.label = tr("setup.s_not_valid", deck.name);
    options.push_back(std::move(option));
  }
  return options;
}

void SetupScreen::show_deck_choice(const std::string& player, const std::vector<DeckOption>& options) {
  _mode = Mode::deck;
  title->set_text(tr("setup.s_choose_deck", player));
  subtitle->set_text(tr("setup.only_valid_decks_can_be"));
  button->hide();
  _clear();
  // An opening hand shown earlier leaves the grid scaled and with a minimum width, which would
  // distort the list.
  _grid->set_scale({1, 1});
  _grid->set_minimum({});
  _decks = &_grid->add<Scroll>();
  auto& page = _decks->add<Margin>(FOCUS_FRAME);
  page.on_needs_changed.connect([this] { _lay_out(); });  // the buttons grow for fingers only after this step
  Column& list = page.add<Column>(12);
  for (const DeckOption& option : options) {
    std::string label = option.label;
    if (!option.equipment.empty()) {
      // The number of equipped cards goes at the end of the first line, before the summary. A
      // label without a line break has no such position, so the minimum with its size puts the
      // number at the very end.
      const size_t first_line = std::min(label.find('\n'), label.size());
      label.insert(first_line, "  ·  " + tr("setup.n_equipped", static_cast<int>(option.equipment.size())));
    }
    // The option is captured by copy, because the list passed in may be gone when the button is
    // pressed. The chosen_ members are filled before deck_chosen is emitted, so its handlers can
    // read them.
    Button& choice = list.adopt(UITheme::button(label, UITheme::BUTTON_SECONDARY, [this, option] {
      if (_mode != Mode::deck || _answered.goes_on()) return;
      hide();
      _answered.begin();
      chosen_deck = option.deck;
      chosen_equipment = option.equipment;
      chosen_loadout = option.loadout;
      deck_chosen(option.names);
    }));
    choice.set_minimum({420, 52});
    choice.set_disabled(!option.enabled);
  }
  _lay_out();
  show();
}

// Handing the device over

void SetupScreen::show_gate(const std::string& gate_title) {
  _mode = Mode::gate;
  title->set_text(gate_title);
  subtitle->set_text("");
  _clear();
  _grid->set_scale({1, 1});
  // With neither cards nor decks _lay_out leaves the holder alone, so the space of the previous
  // step has to be given up here.
  _holder->set_minimum({});
  _lay_out();
  button->set_text(tr("setup.ready"));
  button->show();
  show();
}

}  // namespace qm
