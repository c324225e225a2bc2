// Builds the online screen's controls and arranges them.
#include <algorithm>

#include "base/text.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "net/remote_session.h"
#include "scene/clipboard.h"
#include "ui/choices/board_modal.h"
#include "ui/choices/board_picker.h"
#include "ui/choices/board_schematic.h"
#include "ui/choices/loadout_summary.h"
#include "ui/detail/sign_out_prompt.h"
#include "ui/online/online_screen.h"
#include "ui/online/rival_scene.h"
#include "ui/online/room_code.h"
#include "ui/online/search_ring.h"
#include "ui/scenery/ambient.h"
#include "ui/toolkit/content_view.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Vec2 SIGN_IN{240, 84};  // the account button when nobody is signed in
constexpr float ACCOUNT_Y = 28, ACCOUNT_HEIGHT = 46, PANEL_Y = 94, PANEL_WIDTH = 640;
constexpr float PORTRAIT = 800;
struct Heights {
  float panel;          // in every state, so that nothing jumps
  float below;          // free space below the panel, in a tall window
  float quick, copy;    // the buttons of a quick match and of a room's code
  float gap;            // between code and copy button
  float shown, status;  // while waiting: what is shown, and the line below it
};
constexpr Heights USUAL{806, 31, 136, 104, 22, 484, 128};
constexpr Heights UPRIGHT_PHONE{692, 8, 108, 104, 22, 430, 100};  // both players are still seen above the panel
constexpr Heights PHONE_ACROSS{806, 0, 108, 70, 6, 484, 44};
const Heights& heights() {
  return TouchKit::is_upright_phone() ? UPRIGHT_PHONE : TouchKit::is_phone() ? PHONE_ACROSS : USUAL;
}

Button& add_button(Node& into, const char* name, const char* key, std::string_view variant, float height, float size,
                   std::function<void()> pressed) {
  Button& button = into.adopt(UITheme::button(*key ? tr(key) : "", variant, std::move(pressed)));
  button.name = name;
  button.override_font_size("font_size", size);
  button.set_minimum({0, height});
  return button;
}

}  // namespace

OnlineScreen::OnlineScreen() {
  name = "OnlineScreen";
  portrait_design_width = PORTRAIT;
  dress();
  MatchConfig::apply_online_options();
  Ambient::add_to(*this);
  _page = &add<Control>();
  _page->cover();
  _page->pointer = Pointer::ignore;
  const Loadout loadout = RemoteSession::own_hello("").loadout;
  _scene = &_page->add<RivalScene>(Characters::card(loadout.character));
  _scene->cover();
  _build_account();
  _panel = &_page->add<Panel>(PanelArt::style("modal", "gold", "normal", {33, 40, 33, 24}));
  auto& lines = (TouchKit::is_phone() ? static_cast<Control&>(_panel->add<ContentView>()) : *_panel).add<Column>(10.0f);
  play_group = &lines.add<Column>();
  _build_play();
  _ring = &lines.add<SearchRing>();
  _room_box = &lines.add<Column>();
  status_label = &lines.adopt(UITheme::text_label("", 22, UITheme::ACCENT, 800));
  status_label->name = "Status";
  status_label->set_align(Align::center, Align::center);
  status_label->set_wrap(Wrap::words);
  _build_waiting();
  _loadout->show_loadout(loadout);
  _page->on_resized.connect([this] { _arrange(); });
  _header = &ScreenHeader::attach(*this, *_page, tr("online.play_online"), [this] { cancelled(); });
  _collection_changes = Economy::listen([this] { _header->refresh(); });  // the collection loads after the sign-in
  _boards = &add<BoardModal>(100);
  _boards->chosen.connect([this](const std::string&) { _refresh(); });
  _sign_out_prompt = &add<SignOutPrompt>();
  _sign_out_prompt->confirmed.connect([this] { start(_sign_out()); });
  _refresh();
}

OnlineScreen::~OnlineScreen() = default;

void OnlineScreen::_build_account() {
  _account_row = &_page->add<Row>(8.0f);
  account_line = &_account_row->adopt(UITheme::text_label("", 18, UITheme::TEXT));
  account_line->name = "AccountLine";
  account_line->set_align(Align::begin, Align::center);
  account_line->set_wrap(Wrap::words);
  account_line->expand(true, false);
  account_button = &add_button(*_account_row, "AccountButton", "common.account", UITheme::BUTTON_GHOST, ACCOUNT_HEIGHT,
                               17, [this] { _open_account(); });
  account_action = &add_button(*_account_row, "AccountAction", "common.sign_out", UITheme::BUTTON_GHOST, ACCOUNT_HEIGHT,
                               17, [this] { _act_on_account(); });
}

void OnlineScreen::_build_play() {
  constexpr float LOADOUT_CARD = 78, DRAWING_ZOOM = 0.87f;
  constexpr int CODE_LENGTH = 10;  // with separators that players type between its letters
  const auto begin = [this](std::string_view mode) { return [this, mode] { _start({std::string(mode), ""}); }; };
  address_box = &play_group->add<Column>(4.0f);
  address_box->adopt(UITheme::text_label(tr("online.server_address"), 16, UITheme::MUTED));
  address_field = &address_box->add<TextField>(MatchConfig::server_url);
  address_field->name = "AddressField";
  address_field->on_submitted.connect([this](const std::string&) { _start({std::string(Protocol::MODE_QUICK), ""}); });
  address_field->set_minimum({0, 38});
  address_box->set_visible(MatchConfig::show_server_address());
  play_group->set_gap(address_box->visible() ? 16 : 23);

  _loadout = &play_group->add<LoadoutSummary>(false, LOADOUT_CARD);
  _loadout->set_gap(26);
  _loadout->set_align(Align::begin);
  _loadout->set_minimum({0, 138});
  _loadout->name_label->override_font_size("font_size", 22);
  for (Label* line : {_loadout->lives_label, _loadout->reprisal_label}) line->override_font_size("font_size", 18);
  auto& cards = *_loadout->find_as<Column>("LoadoutCards");  // there is room for them side by side
  cards.set_vertical(false);
  cards.set_gap(20);
  cards.find_as<Flow>("ReprisalCards")->fit(Fit::center, Fit::end);
  board_button =
      &add_button(*play_group, "BoardButton", "", UITheme::BUTTON_SECONDARY, 64, 20, [this] { _boards->open(); });
  auto& middle = board_button->add<Center>();
  middle.cover();
  auto& row = middle.add<Row>(16.0f);
  _board_drawing = &row.add<BoardSchematic>(BoardLayout::classic(), DRAWING_ZOOM, true);
  _board_drawing->fit(Fit::center, Fit::center);
  _board_name = &row.adopt(UITheme::text_label("", 20, UITheme::TEXT, 700));
  middle.set_pointer_below(Pointer::ignore);

  quick_button =
      &add_button(*play_group, "QuickButton", "online.quick_match", UITheme::BUTTON_PRIMARY, USUAL.quick, 40, [this] {
        _start(_again.value_or(Start{std::string(Protocol::MODE_QUICK), ""}));
      });
  play_group->add<Separator>();
  create_button = &add_button(*play_group, "CreateButton", "online.create_private_room", UITheme::BUTTON_SECONDARY, 72,
                              22, begin(Protocol::MODE_CREATE));
  auto& code_row = play_group->add<Row>(12.0f);
  code_field = &code_row.add<TextField>("", tr("online.room_code"));
  code_field->name = "CodeField";
  code_field->set_max_length(CODE_LENGTH);
  code_field->override_font_size("font_size", 24);
  code_field->expand(true, false);
  code_field->on_changed.connect([this](const std::string& typed) { code_field->set_text(upper(typed)); });
  code_field->on_submitted.connect([this](const std::string&) { _join(); });
  join_button = &add_button(code_row, "JoinButton", "online.join_with_code", UITheme::BUTTON_SECONDARY, 72, 22,
                            [this] { _join(); });
  join_button->set_minimum({190, 72});
}

void OnlineScreen::_build_waiting() {
  Label& caption = _room_box->adopt(UITheme::text_label(tr("online.share_code_with_friend"), 24, UITheme::TEXT));
  caption.set_align(Align::center, Align::center);
  caption.set_minimum({0, 62});
  room_code = &_room_box->add<RoomCode>();
  _room_box->add<Spacer>(Vec2(0, 14));
  copy_button = &add_button(*_room_box, "CopyButton", "online.copy_code", UITheme::BUTTON_PRIMARY, 0, 30, [this] {
    if (room_code->code().empty()) return;
    copy_to_clipboard(room_code->code());
    copy_button->set_text(tr("online.code_copied"));
  });
  cancel_button = &add_button(*status_label->parent(), "CancelButton", "account.cancel", UITheme::BUTTON_SECONDARY, 70,
                              22, [this] { _cancel(); });
  cancel_button->set_minimum({302, 70});
  cancel_button->fit(Fit::center, Fit::begin);
}

void OnlineScreen::_arrange() {
  const Vec2 room = _page->size();
  const bool tall = room.y > room.x;
  const float width = tall ? room.x - 64 : PANEL_WIDTH - 16, x = (room.x - width) / 2;
  constexpr float MARGIN = 20, BELOW_STATUS = 154;  // with the panel's frame
  const Heights& high = heights();
  const bool across = !tall && TouchKit::is_phone();  // too low for the panel, but wide enough for both side by side
  const float panel = across ? std::min(high.panel, room.y - MARGIN) : high.panel;
  for (Control* shown : {static_cast<Control*>(_ring), static_cast<Control*>(_room_box)})
    shown->set_minimum({0, std::min(high.shown, panel - high.status - BELOW_STATUS)});
  _room_box->set_gap(high.gap);
  copy_button->set_minimum({0, high.copy});
  status_label->set_minimum({0, _waiting ? high.status : 0});
  quick_button->set_minimum({0, high.quick});
  // When nobody is signed in there is nothing to choose: only the account button is left, in the middle.
  const bool open = _waiting || _is_signed_in();
  const bool on_pictures = across || !open;  // the account's row lies on the players' pictures
  _panel->set_visible(open);
  const std::string_view usual = on_pictures ? UITheme::BUTTON_SECONDARY : UITheme::BUTTON_GHOST;
  UITheme::style_button(*account_button, open ? usual : UITheme::BUTTON_PRIMARY);
  UITheme::style_button(*account_action, usual);
  account_button->set_minimum({open ? 0 : SIGN_IN.x, open ? ACCOUNT_HEIGHT : SIGN_IN.y});
  account_line->override_font_size("font_size", open ? 18 : 26);
  account_line->override_number("outline_size", on_pictures ? 8 : 0);
  _account_row->set_rect({{x, open ? ACCOUNT_Y : room.y / 2 - SIGN_IN.y}, {width, open ? ACCOUNT_HEIGHT : SIGN_IN.y}});
  if (across) {
    constexpr float ACCOUNT = 620;
    const float beside = std::min(room.x - PANEL_WIDTH - 3 * MARGIN, ACCOUNT);
    if (open) _account_row->set_rect({MARGIN, MARGIN, beside, ACCOUNT_HEIGHT});
    return _panel->set_rect({room.x - PANEL_WIDTH - MARGIN, MARGIN / 2, PANEL_WIDTH, panel});
  }
  const float top = tall ? std::max(room.y - high.panel - high.below, PANEL_Y) : PANEL_Y;
  _panel->set_rect({(room.x - PANEL_WIDTH) / 2, top, PANEL_WIDTH, high.panel});
}

void OnlineScreen::show_room_code(const std::string& code) {
  room_code->show_code(code);
  copy_button->set_text(tr("online.copy_code"));
  _waiting = true;
  _refresh();
}

void OnlineScreen::_refresh() {
  const bool idle = _is_idle(), can_play = idle && _is_signed_in();
  const bool in_room = !room_code->code().empty();
  account_button->set_text(tr(AuthService::client()->is_signed_in() ? "common.account" : "account.sign"));
  account_button->set_disabled(!idle);
  account_action->set_visible(_action != AccountAction::none);
  account_action->set_text(tr(_action == AccountAction::retry ? "auth.retry" : "common.sign_out"));
  account_action->set_disabled(!idle);

  play_group->set_visible(!_waiting && _is_signed_in());
  for (Button* button : {board_button, quick_button, create_button, join_button}) button->set_disabled(!can_play);
  for (TextField* field : {address_field, code_field}) field->set_read_only(!can_play);
  quick_button->set_text(tr(_again ? "auth.retry" : "online.quick_match"));
  _board_drawing->show_layout(BoardLayout::get_layout(MatchConfig::saved_board()));
  _board_name->set_text(BoardPicker::button_text());

  _room_box->set_visible(in_room);
  _ring->set_visible(_waiting && !in_room);
  if (_waiting) _ring->show_board();
  status_label->override_font_size("font_size", _waiting ? 28 : 20);
  cancel_button->set_visible(_waiting);
  cancel_button->set_disabled(_cancelled_at >= 0);
  _scene->search(_waiting);
  _arrange();
}

void OnlineScreen::_show_status(const std::string& text, bool error) {
  status_label->set_text(text);
  status_label->set_alpha(1);
  status_label->override_color("font_color", error ? UITheme::ENEMY : UITheme::ACCENT);
  if (!error) return;
  next_frame_call([this] {  // on a phone, the text may lie below the panel's edge
    if (auto* panel = status_label->ancestor<Scroll>()) panel->bring_into_view(*status_label);
  });
}

}  // namespace qm
