/*
 * Lays out the strip above a screen's content and moves its parts as the window changes. `setup`
 * builds the widgets and must come before `refresh`, which writes into them. `attach` then follows
 * the host's size through `_adapt`: a wide window gets a plain strip, a tall one a zoomed strip
 * and content, placed by `take_place`. Hosts that adapt themselves call `take_place` on their own.
 * Within the strip, `_share_lines` decides where the player's part stands, while on an upright
 * phone `_follow_phone` hands the buttons to the foot.
 */
#include "ui/toolkit/screen_header.h"

#include <algorithm>
#include <cmath>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/phone_foot.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float HEIGHT = 64, FONT_SIZE = 20, GAP = 14, LINE_GAP = 8, PHONE_TITLE = 33;
constexpr Sides CONTENT{20, 10, 20, 14}, PHONE_CONTENT{17, 6, 17, 9};

}  // namespace

// Building

void ScreenHeader::setup(std::string title, std::function<void()> on_back) {
  _on_back = std::move(on_back);
  name = "ScreenHeader";
  set_minimum({0, HEIGHT});
  override_style("panel", PanelArt::header(CONTENT));

  _lines = &add<Column>(LINE_GAP);
  _lines->set_align(Align::center);
  auto& row = *(_first_line = &_lines->add<Row>(GAP));
  back_button = &row.adopt(UITheme::button(tr("common.back"), UITheme::BUTTON_GHOST, [this] {
    if (!_on_back) return;
    Sfx::play("back");
    _on_back();
  }));
  back_button->name = "Back";
  back_button->set_minimum({110, 44});
  back_button->set_mark("silent", true);
  // Without a way back the button is hidden but still exists, so code that uses the pointer needs
  // no other case.
  back_button->set_visible(_on_back != nullptr);
  actions_box = &row.add<Row>(8);
  _title_room = &row.add<Margin>();
  _title_room->expand(true, false);
  title_label = &_title_room->adopt(UITheme::title_label(std::move(title), 30, UITheme::ACCENT));
  title_label->set_align(Align::center, Align::center);
  title_label->set_clip_text(true);

  _player = &row.add<Row>(GAP);
  level_box = &_player->add<Column>(2);
  level_box->name = "Level";
  level_box->set_align(Align::center);
  level_box->set_minimum({84, 0});
  level_label = &level_box->adopt(text_line("", 16, UITheme::TEXT, {.across = Align::center}));
  level_label->set_align(Align::center, Align::center);

  auto gold = text_line("", FONT_SIZE, UITheme::ACCENT, {.across = Align::center}),
       dust = text_line("", FONT_SIZE, Palette::DUST, {.across = Align::center});
  // The pointers are taken before the labels move into their entries; afterwards `gold` and `dust`
  // are null.
  gold_label = gold.get(), dust_label = dust.get();
  _player->adopt(wallet_entry("icon_gold", std::move(gold)));
  _player->adopt(wallet_entry("icon_dust", std::move(dust)));
  name_label = &_player->adopt(text_line("", FONT_SIZE, UITheme::TEXT, {.across = Align::center}));
  refresh();
  _account = Economy::listen([this] {
    if (!Economy::limited()) refresh();  // the session has ended, maybe on another device
  });
  const auto adapt = [this] { _share_lines(), _reach_into_insets(); };
  on_resized.connect(adapt);
  at_end_of_step(adapt);
  // The title shares its line with these two, so a new amount, name or action changes the room it
  // has, even when the strip keeps its size.
  for (Row* part : {actions_box, _player}) part->on_needs_changed.connect([this] { _share_lines(); });
}

void ScreenHeader::claim_for_foot(Container& buttons) {
  // The foot is made at first need, here or in `_follow_phone`, as a sibling of the header, which
  // therefore has to be on its host already.
  if (!_foot) _foot = ancestor<Control>()->add<PhoneFoot>();
  _foot->claim(buttons);
}

Button& ScreenHeader::add_action(std::string text, std::function<void()> pressed) {
  Button& action = actions_box->adopt(UITheme::button(std::move(text), UITheme::BUTTON_SECONDARY, std::move(pressed)));
  action.set_minimum({0, 44});
  return action;
}

std::unique_ptr<PictureBox> ScreenHeader::wallet_icon(std::string_view icon) {
  const TextureRef picture = PanelArt::icon(icon);
  auto view = std::make_unique<PictureBox>(picture, PictureBox::Mode::keep_centered);
  const float side = TouchKit::scaled_whole(24);
  view->name = "Icon";
  view->set_minimum({side, side});
  view->fit(Fit::fill, Fit::center);
  view->pointer = Pointer::ignore;
  // Without a picture the icon is hidden, and the entry shows just its label.
  view->set_visible(picture != nullptr);
  return view;
}

std::unique_ptr<Row> ScreenHeader::wallet_entry(std::string_view icon, std::unique_ptr<Label> label) {
  auto row = std::make_unique<Row>(TouchKit::scaled_whole(6));
  row->fit(Fit::fill, Fit::center);
  row->pointer = Pointer::ignore;
  row->adopt(wallet_icon(icon));
  row->adopt(std::move(label));
  return row;
}

// What it shows

std::string ScreenHeader::player_name() {
  const std::string known = account_name ? account_name() : "";
  return known.empty() ? tr("header.guest") : known;
}

void ScreenHeader::refresh() {
  const bool phone = _foot && _foot->in_use();  // with icons for the amounts, and level and name in the menu
  gold_label->set_text(phone ? std::to_string(Economy::gold()) : tr("collection.gold_n", Economy::gold()));
  dust_label->set_text(phone ? std::to_string(Economy::dust()) : tr("collection.dust_n", Economy::dust()));
  if (phone) _foot->refresh();
  name_label->set_text(player_name());
  name_label->set_visible(!phone);
  level_box->set_visible(Economy::limited() && !phone);
  if (Economy::limited()) _fill_level();
}

void ScreenHeader::_fill_level() {
  level_label->set_text(tr("header.level_n", Economy::level()));
  // The old bar's share is read before the bar goes, so the new one grows from where the old one
  // stood. With no bar yet it grows from 0.
  const float shown = level_bar ? level_bar->value() : 0;
  if (level_bar) level_bar->free_later();
  level_bar = &level_box->adopt(ProgressUI::level_bar(6, shown));
  const ProgressUI::LevelProgress progress = ProgressUI::level_progress();
  level_box->tooltip = tr("header.level_tip", progress.xp, progress.needed);
}

// Moves the player's part below the title when the whole title doesn't fit beside it.
void ScreenHeader::_share_lines() {
  const float room = size().x - CONTENT.left - CONTENT.right;
  if (room <= 0) return;
  if (_foot && _foot->in_use()) return _fit_phone_title();
  const bool below = _player->parent() == _lines;
  // Clipping is off while the widths are measured, so that the texts count in full, and the margin
  // is cleared so that the last lean does not count as content.
  title_label->set_clip_text(false), name_label->set_clip_text(false);
  _title_room->set_margin({});
  // `line` is what everything would need on one line, wherever the player's part stands now. The
  // same measure thus decides both ways, and the part doesn't jump to and fro at one width.
  const float player = _player->minimum_width(), line = _first_line->minimum_width() + (below ? GAP + player : 0);
  const float title = title_label->minimum_width(), before = line - title - player - GAP;
  // Only a player's part wider than the whole strip gets its name cut; the name then takes
  // whatever room the rest leaves.
  title_label->set_clip_text(true), name_label->set_clip_text(player > room);
  name_label->expand(player > room, false);
  const float after = line > room ? 0 : player + GAP, spare = std::floor(std::max(room - before - title - after, 0.0f));
  // With a room of 960, 138 before the title, a title of 300 and a player's part of 200, `after`
  // is 214 and `spare` 308. The lean is 76: the title's room runs from 214 to 746, whose middle is
  // 480, half of 960. Limiting it to `spare` keeps the margin from pushing the line beyond the
  // strip.
  const float lean = std::clamp(after - before, -spare, spare);  // brings the title to the middle of the strip
  _title_room->set_margin({std::max(lean, 0.0f), 0, std::max(-lean, 0.0f), 0});
  if ((line > room) == below) return;
  Node& now = below ? static_cast<Node&>(*_first_line) : *_lines;
  now.adopt(_player->detach());
  _player->set_align(Align::end);
  // The move changes the height the strip needs. In a zoomed window the content's place is
  // computed from that height, so both are placed again.
  if (_zoomed) _adapt(*ancestor<Control>());
}

// The strip is drawn up to the window's edges although the screen ends at the safe area.
void ScreenHeader::_reach_into_insets() {
  const Sides& insets = TouchKit::insets;
  if (insets == _reached || (_foot && _foot->in_use())) return;
  _reached = insets;
  // The reach is written into a copy, so the style that `PanelArt` hands out stays as it is.
  const StyleRef strip = PanelArt::header(CONTENT)->copy();
  const Sides reach{insets.left, insets.top, insets.right, 0};
  if (auto* picture = dynamic_cast<PictureStyle*>(strip.get())) picture->reach = reach;
  if (auto* box = dynamic_cast<FlatStyle*>(strip.get())) box->expand = reach;
  override_style("panel", strip);
}

// On an upright phone

void ScreenHeader::_follow_phone() {
  constexpr float TITLE = 30, PHONE_PURSE = 21;
  const bool upright = TouchKit::is_upright_phone();
  if (upright == (_foot && _foot->in_use())) return;
  if (!_foot) _foot = ancestor<Control>()->add<PhoneFoot>();
  // The foot learns its buttons once; later changes of form only call `follow`.
  if (!_claimed) {
    _claimed = true;
    _foot->set_back(*back_button, PhoneFoot::Sign::arrow);
    _foot->claim(*actions_box);
  }
  // This comes before `refresh` below, which asks the foot whether it is in use to choose between
  // bare amounts and full texts.
  _foot->follow(upright);
  title_label->override_font_size("font_size", upright ? PHONE_TITLE : TITLE);
  title_label->set_align(upright ? Align::begin : Align::center, Align::center);
  for (Label* label : {gold_label, dust_label})
    label->override_font_size("font_size", upright ? PHONE_PURSE : FONT_SIZE);
  set_minimum({0, upright ? PhoneFoot::HEAD : HEIGHT});
  override_style("panel", upright ? std::make_shared<PhoneBarStyle>(false, PHONE_CONTENT) : PanelArt::header(CONTENT));
  refresh();
}

// One line: a long title is written smaller.
void ScreenHeader::_fit_phone_title() {
  constexpr float SMALLEST = 20;
  if (_player->parent() == _lines) _first_line->adopt(_player->detach());
  _title_room->set_margin({});
  title_label->set_clip_text(false);
  const float room = size().x - PHONE_CONTENT.total().x - _player->minimum_width() - GAP;
  // Tries whole sizes from 33 down to 20 and stops at the first that fits. If none does, the title
  // stays at 20 and the clipping below cuts it.
  for (float letters = PHONE_TITLE; letters >= SMALLEST; --letters) {
    title_label->override_font_size("font_size", letters);
    if (title_label->minimum_width() <= room) break;
  }
  title_label->set_clip_text(true);
}

Rect ScreenHeader::take_place(Vec2 room, float zoom) {
  // Comes first, because the strip's least height and the foot's share of the room depend on the
  // form chosen here.
  _follow_phone();
  // `room` is in the host's units, the strip's own size in units before scaling. A room 1500 wide
  // at zoom 1.5 gives a strip 1000 wide; if that is 64 high, it covers 96 of the host, and the
  // content starts there.
  const float width = room.x / zoom;
  set_anchors(0, 0, 0, 0);
  set_scale({zoom, zoom});
  set_rect({0, 0, width, minimum_height(width)});
  const float top = minimum_height(width) * zoom;  // with its new width it may need another line
  set_size({width, top / zoom});
  const float foot = _foot && _foot->in_use() ? PhoneFoot::HEIGHT * zoom : 0;
  if (foot > 0) {
    _foot->set_anchors(0, 0, 0, 0);
    _foot->set_scale({zoom, zoom});
    _foot->set_rect({0, room.y - foot, width, PhoneFoot::HEIGHT});
  }
  // The rest is in the host's units too, so a caller that scales its content divides the size by
  // the zoom. It is at least 1 high, even where strip and foot fill the room.
  return {0, top, room.x, std::max(room.y - top - foot, 1.0f)};
}

// On a host

bool ScreenHeader::adapts_to_portrait(const Control& host) {
  const auto* screen = dynamic_cast<const Screen*>(&host);
  return screen && screen->adapts_to_portrait();
}

ScreenHeader& ScreenHeader::attach(Control& host, Control& content, std::string title, std::function<void()> on_back) {
  auto& header = host.add<ScreenHeader>();
  header.setup(std::move(title), std::move(on_back));
  header._content = content;
  header._lay_out_wide();
  header.on_resized.connect([&header] { header._keep_content_below(); });
  // Such a host calls `take_place` itself; following its size here as well would place everything
  // twice.
  if (adapts_to_portrait(host)) return header;
  header._adapt(host);
  host.on_resized.connect(header, [&header, &host] { header._adapt(host); });
  return header;
}

void ScreenHeader::_lay_out_wide() {
  set_anchors(0, 0, 1, 0);
  set_offsets(0, 0, 0, 0);  // it takes the height that its lines need
  if (!_content) return;
  const Sides now = _content->offsets();
  _content->set_offsets(now.left, size().y, now.right, now.bottom);
}

void ScreenHeader::_keep_content_below() {
  // Acts only on content that hangs from the host's top edge with an offset below it, as
  // `_lay_out_wide` leaves it. When zoomed, `_adapt` places the content instead.
  if (_zoomed || !_content || _content->anchors().top != 0 || _content->offsets().top <= 0) return;
  const Sides now = _content->offsets();
  _content->set_offsets(now.left, size().y, now.right, now.bottom);
}

void ScreenHeader::_adapt(const Control& host) {
  const Vec2 room = host.size();
  if (!_content || room.x <= 0) return;
  const bool tall = room.y > Screen::TALL * room.x;
  // A window that is wide and was wide before needs nothing; one that has just become wide goes
  // on, to undo the zoom.
  if (!tall && !_zoomed) return;
  // Set before anything is resized, because `_keep_content_below` reads it when the strip's size
  // changes.
  _zoomed = tall;
  const float zoom = Screen::zoom_of(host);
  set_scale({zoom, zoom});  // also where it is 1 again
  _content->set_scale({zoom, zoom});
  if (!tall) {
    _follow_phone();
    // Drops the fixed rectangle of the tall form; `_lay_out_wide` then moves only the top edge
    // below the strip.
    _content->cover();
    return _lay_out_wide();
  }
  const Rect left = take_place(room, zoom);
  _content->set_anchors(0, 0, 0, 0);
  // The position stays in the host's units, while the size is divided because the content's scale
  // enlarges it again: 1500 at zoom 1.5 becomes 1000.
  _content->set_rect({left.position, left.size / zoom});
}

}  // namespace qm
