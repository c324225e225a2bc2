/*
 * Lays out a header above one scrolling column and enlarges both by the same zoom. A resize and a
 * change in the header's needs both lead to apply_layout, which finds the zoom, lets the header
 * take its place and gives the rest to the column, ending in the subclass's fit_body. The status
 * line starts out null, so add_status has to run before tell or invite_guests.
 */
#include "ui/progress/road_screen.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "ui/detail/guest_prompt.h"
#include "ui/scenery/ambient.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

RoadScreen::RoadScreen(std::string_view title_key, float portrait_width, const std::string& back_to, float tall_from)
    : Screen(portrait_width), _back_to(back_to), _tall_from(tall_from) {
  dress();
  Ambient::add_to(*this);
  scroll = &add<Scroll>();
  scroll->set_bars(Scroll::Bar::off, Scroll::Bar::automatic);
  body = &scroll->add<Column>(0.0f);
  header = &add<ScreenHeader>();
  header->setup(tr(title_key), [this] { cancelled(); });
  header->on_needs_changed.connect(*this,
                                   [this] { once_at_end_of_step("road layout", [this] { apply_layout(size()); }); });
}

void RoadScreen::apply_layout(Vec2 area) {
  if (area.x <= 0) return;
  zoom = portrait_zoom(area, portrait_width(), _tall_from);
  scroll->set_scale({zoom, zoom});
  const Rect below = header->take_place(area, zoom);
  // The scroll is scaled, so its size is given in unscaled units: 900 x 1500 below the header at
  // zoom 1.5 is a room of 600 x 1000.
  const Vec2 room = below.size / zoom;
  scroll->set_rect({below.position, room});
  body->set_minimum({TouchKit::is_phone() ? 0 : room.x, room.y});  // on phones the last button would lie past the edge
  fit_body(room);
}

float RoadScreen::page_side() { return TouchKit::is_upright_phone() ? 14 : 28; }

void RoadScreen::add_status(Column& column) {
  _notice = &column.adopt(UITheme::text_label("", 19, UITheme::MUTED));
  _notice->name = "Status";
  _notice->set_wrap(Wrap::words);
  _notice->hide();
}

void RoadScreen::tell(const std::string& text) {
  _notice->set_text(text);
  _notice->set_visible(!text.empty());
}

void RoadScreen::invite_guests(std::string_view scene) {
  // Runs once at once and again whenever the listener is called. It captures the view, not the
  // text, so the scene's name must outlive the listening.
  const auto invite = [this, scene] {
    if (Economy::signed_member()) return;
    tell(tr("collection.needs_account"));
    GuestPrompt::attach(*this).back_to = scene;
  };
  _account = Economy::listen(invite);
  invite();
}

bool RoadScreen::cancelled() {
  go(_back_to);
  return true;
}

}  // namespace qm
