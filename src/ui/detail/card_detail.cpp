#include "ui/detail/card_detail.h"

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/deck_editor_model.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "scene/stage.h"
#include "ui/cards/card_view.h"
#include "ui/detail/art_side.h"
#include "ui/detail/card_info.h"
#include "ui/detail/collection_views.h"
#include "ui/detail/deck_pages.h"
#include "ui/detail/info_parts.h"
#include "ui/detail/unit_info.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/modal_motion.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/phone_foot.h"

namespace qm {

namespace {

constexpr Vec2 LEAST{1560, 900};
constexpr float FRAME = 6;    // from the panel's edge to the inside of its frame
constexpr float REACH = 12;   // how far frames and stones extend beyond their boxes; a list would cut them off
constexpr float TALL = 1.1f;  // height per width of a window from which the card is above its texts
constexpr float TALL_HEIGHT = 1640;

constexpr std::pair<DetailTab, const char*> TAB_TEXTS[] = {{DetailTab::info, "card_detail.tab_info"},
                                                           {DetailTab::module, "card_detail.tab_module"},
                                                           {DetailTab::mastery, "card_detail.tab_mastery"},
                                                           {DetailTab::look, "card_detail.tab_look"}};

}  // namespace

CardDetail::CardDetail()
    : Modal({.least = LEAST,
             .spare = {60, 40},
             .margin = 0,
             .gap = 0,
             .layer = MODAL_LAYER,
             .cancel = Cancel::first,
             .also_closes = GameInput::DETAIL,
             .sheet = true}) {
  name = "CardDetail";
  panel->name = "DetailPanel";
  panel->override_style("panel", PanelArt::style("modal", "gold", "normal", Sides(FRAME)));
  _build_frame();
  closing.connect([this] { _art->closes(); });
  closed.connect([this] { _art->forget(); });
  _deck = std::make_unique<DeckPages>(*this);
  _collection_changes = Economy::listen([this] {  // one more press would now count
    if (_status->text() == tr("economy.error_lost")) set_status("");
  });
}

CardDetail::~CardDetail() = default;

void CardDetail::_build_frame() {
  constexpr Vec2 CORNER{52, 52};
  _body = &content->add<Box>(false, 0.0f);
  _body->expand();
  _art = &_body->add<ArtSide>();
  _beside = &_body->add<Margin>();
  _beside->expand();
  Column& right = _beside->add<Column>(InfoParts::GAP);

  _head = &right.add<Margin>(Sides(REACH, 0)).add<Column>(18);
  _scroll = &right.add<Scroll>();
  _scroll->expand();
  _info = &_scroll->add<Margin>(Sides(REACH)).add<Column>(20);
  _scroll->on_scrolled.connect([this] {  // the cards have moved away from under the pointer
    for (CardView* card : _info->all<CardView>()) card->reset_hover();
  });
  _tail = &right.add<Margin>(Sides(REACH, 0)).add<Column>();
  _build_bar(right);
  _add_arrows();

  Margin& corner = panel->add<Margin>(Sides(0, 8, 8, 0));
  corner.pointer = Pointer::ignore;
  close_button = &corner.adopt(UITheme::close_button([this] { close_view(); }, tr("card_detail.close")));
  close_button->name = "Close";
  close_button->focus_mode = FocusMode::none;
  close_button->set_minimum(CORNER);
  close_button->fit(Fit::end, Fit::begin);
}

void CardDetail::_build_bar(Column& in) {
  _bar = &in.add<Margin>();
  Column& lines = _bar->add<Column>(InfoParts::GAP);
  auto hairline = std::make_shared<FlatStyle>();
  hairline->fill = Livery::HAIRLINE.with_alpha(0.4f);
  lines.add<Separator>().override_style("separator", std::move(hairline));
  Row& bar = lines.add<Margin>(Sides(REACH, 0)).add<Row>(10);
  _status = &InfoParts::wrapped(bar, "", 16, UITheme::ACCENT);
  _status->name = "Status";
  _status->set_align(Align::begin, Align::center);
  const auto button = [&](const char* text, const char* node, std::function<void()> pressed, float width) {
    Button& made = InfoParts::button(bar, tr(text), std::move(pressed), {width, 44});
    made.name = node;
    return &made;
  };
  _back = button(
      "common.back", "Back", [this] { back(); }, 0);
  _previous = button(
      "card_detail.previous", "Previous", [this] { step(-1); }, 0);
  _position = &InfoParts::line(bar, "", 16, UITheme::MUTED);
  _position->set_align(Align::center, Align::center);
  _position->set_minimum({70, 0});
  _position->name = "Position";
  _next = button(
      "card_detail.next", "Next", [this] { step(1); }, 0);
  _close = button(
      "card_detail.close", "CloseButton", [this] { close_view(); }, 140);
}

// Arrows beside the card, in reach of the thumb that holds the phone
void CardDetail::_add_arrows() {
  constexpr Vec2 ARROW{69, 114};
  constexpr float EDGE = 5, MIDDLE = 258;
  for (const int side : {0, 1}) {
    Button& arrow = _art->adopt(UITheme::button("", UITheme::BUTTON_GHOST, [this, side] { step(2 * side - 1); }));
    arrow.name = side == 0 ? "PreviousCard" : "NextCard";
    arrow.set_layer(CardArtFlip::LAYER + 1);
    arrow.pin({static_cast<float>(side), 0},
              {side == 0 ? EDGE : -EDGE - ARROW.x, MIDDLE - ARROW.y / 2, ARROW.x, ARROW.y});
    arrow.on_draw.connect([&arrow, side](Canvas& canvas) {
      const Vec2 middle = arrow.size() / 2, tip(side == 0 ? -6.0f : 6.0f, 0);
      canvas.polyline({middle - tip - Vec2(0, 14), middle + tip, middle - tip + Vec2(0, 14)}, UITheme::TEXT, 4.2f,
                      false, true);
    });
    _arrows[side] = &arrow;
  }
  _corner = &_art->adopt(UITheme::text_label("", 19, UITheme::TEXT, 600));
  _corner->pointer = Pointer::ignore;
  _corner->override_color("outline_color", Livery::NIGHT);
  _corner->override_number("outline_size", 5);
  _corner->set_grow(Grow::begin, Grow::end);
  _corner->pin({1, 0}, {-16, 12, 0, 0});
}

void CardDetail::resized() {
  Modal::resized();
  const bool tall = room().y > room().x * TALL, phone = TouchKit::is_upright_phone();
  _body->set_vertical(tall);
  _body->set_minimum({0, phone ? room().y - PhoneFoot::HEIGHT : tall ? std::min(TALL_HEIGHT, room().y - 80) : 0});
  const float beside_art = TouchKit::is_phone() ? 60 : 109;  // the smallest phones need the width
  _beside->set_margin(phone ? Sides(0, 0, 0, 10) : tall ? Sides(24, 0, 24, 28) : Sides(beside_art, 28, 24, 28));
  _art->set_tall(tall);
  _show_steps();
  if (_built_for != TouchKit::form()) once_at_end_of_step("form", [this] { redraw(); });
}

// ---- Opening ----

void CardDetail::open(DeckEditorModel& deck, Cards entries, int at) {
  _deck->open(deck);
  const int last = std::max(static_cast<int>(entries.size()) - 1, 0);
  _open({.kind = DetailSource::Kind::editor,
         .entries = std::move(entries),
         .index = std::clamp(at, 0, last),
         .deck = &deck});
}
void CardDetail::open_card(CardRef card, ShownStats stats, CardRef module) {
  _open({.kind = DetailSource::Kind::card, .entries = {card}, .stats = std::move(stats), .module = module});
}
void CardDetail::open_card_with_look(CardRef card, std::optional<Look> look) {
  _open({.kind = DetailSource::Kind::card_with_look, .entries = {card}, .look = std::move(look)});
}
void CardDetail::open_item(CardRef card, const std::string& item) {
  _open({.kind = DetailSource::Kind::item, .entries = {card}, .item = item});
}
void CardDetail::open_unit(const Unit& unit) {
  _open({.kind = DetailSource::Kind::unit, .entries = {unit->def}, .unit = unit});
}
void CardDetail::open_pile(const Cards& cards, const std::string& title) {
  if (!cards.empty()) _open({.kind = DetailSource::Kind::pile, .entries = cards, .title = title});
}

void CardDetail::_open(DetailSource source) {
  _source = std::move(source);
  _tab = DetailTab::info;
  _history.clear();
  const bool was_open = is_open() && !ModalMotion::is_closing(*this);
  open_view();
  set_status(_source.title);
  _scroll->set_scroll({});
  _art->opening = !was_open;
  _rebuild();
  if (!was_open) opened();
}

// ---- Moving on ----

void CardDetail::step(int direction) {
  const int count = static_cast<int>(_source.entries.size());
  if (count < 2) return;
  _source.index = (_source.index + direction + count) % count;
  set_status("");
  _scroll->set_scroll({});
  _rebuild();
}

void CardDetail::go_to(CardRef entry) {
  _history.push_back({std::move(_source.entries), _source.index});
  _source.entries = {entry};
  _source.index = 0;
  _source.look.reset();
  set_status("");
  _scroll->set_scroll({});
  _rebuild();
}

void CardDetail::back() {
  if (_history.empty()) return;
  _source.entries = std::move(_history.back().entries);
  _source.index = _history.back().index;
  _history.pop_back();
  _rebuild();
}

DetailTab CardDetail::tab() const { return tab_buttons.contains(_tab) ? _tab : DetailTab::info; }

void CardDetail::choose(DetailTab tab) {
  if (_tab == tab) return;
  _tab = tab;
  _source.look.reset();
  _scroll->set_scroll({});
  _rebuild();
}

void CardDetail::_turn_tab(int direction) {
  const auto now = tab_buttons.find(tab());
  if (now == tab_buttons.end()) return;
  const auto next = std::next(now, direction);  // no tab if `now` is the last one, or the first one
  if (direction > 0 ? next != tab_buttons.end() : now != tab_buttons.begin()) choose(next->first);
}

void CardDetail::refresh() {
  if (!is_open() || !_source.deck) return;
  set_status(_source.deck->status());
  if (tab() == DetailTab::module && _deck->refresh_modules(_source.shown())) return _show_art();
  _rebuild();
}
void CardDetail::redraw() {
  if (is_open()) _rebuild();
}
void CardDetail::set_status(std::string text) {
  _status->set_text(std::move(text));
  _show_steps();
}

// ---- What it shows ----

void CardDetail::_rebuild() {
  _built_for = TouchKit::form();
  const Control* focused = Stage::get().focused();
  const std::string had_focus = focused && focused->is_below(*_beside) ? focused->name : "";
  _head->clear();
  _info->clear();
  _tail->clear();
  tab_buttons.clear();

  const std::string item = _source.shown_item();
  const bool known = ProgressionData::has_item(item) && collection_part;
  const bool mastery = known && (_source.kind == DetailSource::Kind::item || (show_mastery && Economy::limited()));
  for (DetailTab each : detail_tabs(_source, mastery, collection_part != nullptr)) tab_buttons[each] = nullptr;
  for (DetailBlock block : detail_blocks(_source, tab())) _build(block);

  _art->set_visible(!_source.entries.empty());
  _back->set_visible(!_history.empty());
  const size_t count = _source.entries.size();
  for (Label* place : {_position, _corner})
    place->set_text(count > 1 ? fill("%d / %d", {_source.index + 1, static_cast<int>(count)}) : "");
  _show_steps();
  if (!had_focus.empty()) _keep_focus(had_focus);
}

// The bar is below the texts; on an upright phone its buttons are beside the card instead.
void CardDetail::_show_steps() {
  const bool phone = TouchKit::is_upright_phone(), several = _source.entries.size() > 1;
  const bool steps = TouchKit::is_phone() ? several : _source.steps();
  for (Control* part : std::initializer_list<Control*>{_previous, _position, _next}) part->set_visible(steps && !phone);
  for (Control* part : std::initializer_list<Control*>{_arrows[0], _arrows[1], _corner})
    part->set_visible(phone && several);
  _close->set_visible(!phone);
  _bar->set_visible(!phone || !_status->text().empty() || _back->visible());
  _tail->ancestor<Margin>()->set_visible(!_tail->children().empty());
}

// After a rebuild, focus moves to the new version of the focused button, or to the nearest control when that is
// disabled.
void CardDetail::_keep_focus(const std::string& name) {
  for (Control* at = _beside->find_as<Control>(name); at && at != _info; at = at->ancestor<Control>())
    if (Control* heir = FocusKit::can_focus(*at) ? at : FocusKit::first_inside(*at)) return FocusKit::grab(heir);
  FocusKit::grab(first_focus());
}

Control* CardDetail::first_focus() {
  const auto shown = tab_buttons.find(tab());
  return shown == tab_buttons.end() || !shown->second ? _close : shown->second;
}

void CardDetail::_show_art() {
  if (_source.kind == DetailSource::Kind::unit)
    return _art->show_card({_source.shown(), UnitInfo::shown_stats(*_source.unit), _source.unit->equipment});
  const bool missing = (shows_item() || _source.deck) && !CollectionViews::owned(_source.shown_item());
  if (_source.deck)
    return _art->show_card(
        {_source.shown(), _deck->stats_of(_source.shown()), _deck->module_of(_source.shown()), std::nullopt, missing});
  _art->show_card({_source.shown(), _source.stats, _source.module, _source.look, missing});
}

void CardDetail::_build(DetailBlock block) {
  const CardRef card = _source.shown();
  switch (block) {
    case DetailBlock::card_head: _show_art(); return CardInfo::add_head(*_head, card);
    case DetailBlock::tabs: return _build_tabs();
    case DetailBlock::item_facts: return CardInfo::add_item_facts(*_info, _source.item);
    case DetailBlock::rules: return CardInfo::add_rules(*_info, card, !_source.unit || !_source.unit->evolution);
    case DetailBlock::copies: return _deck->add_copies(*_info, card);
    case DetailBlock::module_page: return _deck->add_module_page(*_info, card);
    case DetailBlock::equipment_head: _show_art(); return _deck->add_equipment_head(*_head, *_info, card);
    case DetailBlock::equipment_holder: return _deck->add_equipment_holder(*_info, card);
    case DetailBlock::unit_cards: return UnitInfo::add_cards(*_info, *_source.unit);
    case DetailBlock::unit_state: return UnitInfo::add_state(*_info, *_source.unit);
    case DetailBlock::brought_module: return CardInfo::add_brought_module(*_info, _source.module);
    case DetailBlock::copy_actions:
    case DetailBlock::mastery:
    case DetailBlock::look: {
      const bool plain = block == DetailBlock::copy_actions && !_source.has_tabs() && !_source.deck;
      const std::string item = plain ? copy_item : _source.shown_item();
      if (!collection_part || item.empty()) return;
      const bool stays = block == DetailBlock::copy_actions && TouchKit::is_upright_phone();
      if (auto part = collection_part(*this, block, item)) (stays ? _tail : _info)->adopt(std::move(part));
      return;
    }
    default: return;
  }
}

void CardDetail::_build_tabs() {
  if (tab_buttons.size() < 2) return;
  const bool phone = TouchKit::is_upright_phone();  // the buttons share its width
  Container& row = phone ? static_cast<Container&>(_head->add<Row>(8.0f)) : _head->add<Flow>(8.0f, 8.0f);
  FocusGrid::Items buttons;
  for (const auto& [each, text] : TAB_TEXTS) {
    const auto place = tab_buttons.find(each);
    if (place == tab_buttons.end()) continue;
    Button& button =
        InfoParts::button(row, tr(text), [this, each = each] { choose(each); }, {phone ? 0.0f : 150.0f, 44});
    button.name = text;
    button.expand(phone, false);
    button.set_toggle(true);
    button.set_exclusive("card_detail_tabs" + std::to_string(number()));
    button.set_pressed(each == tab());
    place->second = &button;
    buttons.push_back(&button);
  }
  FocusGrid::row(buttons, false);
  for (Control* button : buttons) {  // their position decides what is above and below them
    button->set_neighbour(Edge::top, "");
    button->set_neighbour(Edge::bottom, "");
    button->next_focus = button->previous_focus = "";
  }
}

std::string CardDetail::plain_text() const {
  std::vector<std::string> texts;
  const auto read = [&](Node& node) {
    if (const auto* rich = dynamic_cast<const RichText*>(&node)) texts.push_back(rich->plain_text());
    if (const auto* label = dynamic_cast<const Label*>(&node)) texts.push_back(label->text());
    if (const auto* button = dynamic_cast<const Button*>(&node)) texts.push_back(button->text());
  };
  for (const Column* column : {_head, _info}) column->each_below(read);
  return join(texts, "\n");
}

// ---- Keys and pad ----

// What reaches beyond the page is read with up and down, unless they lead to something on it.
static bool reads_on(Scroll& page, const InputEvent& event) {
  constexpr float STEP = 90;
  const Control* focused = Stage::get().focused();
  for (const auto& [action, side, step] :
       {std::tuple("ui_up", Edge::top, -STEP), std::tuple("ui_down", Edge::bottom, STEP)}) {
    if (!Actions::pressed(event, action, true)) continue;
    const Control* next = focused ? Stage::get().focus_neighbour(*focused, side) : nullptr;
    const float from = page.scroll().y, to = std::clamp(from + step, 0.0f, page.scroll_range().y);
    if (to == from || (next && next->is_below(page))) return false;
    page.set_scroll({0, to});
    return true;
  }
  return false;
}

void CardDetail::early_input(InputEvent& event) {
  if (_art->immersive()) return;  // the open picture takes the keys
  Modal::early_input(event);
  if (event.taken || FocusKit::open_modal() != this) return;
  if (reads_on(*_scroll, event)) return event.take();
  const bool pad = event.type == InputEvent::Type::pad_button;
  if (!pad && event.type != InputEvent::Type::key) return;
  const auto hears = [&](std::string_view action) { return Actions::pressed(event, action); };
  const bool several = _source.entries.size() > 1;  // else left and right move the focus, as everywhere
  if (several && hears("ui_left"))
    step(-1);
  else if (several && hears("ui_right"))
    step(1);
  else if (pad && hears(GameInput::PREV_ZONE))
    _turn_tab(-1);
  else if (pad && hears(GameInput::NEXT_ZONE))
    _turn_tab(1);
  else
    return;
  event.take();
}

}  // namespace qm
