#include "ui/menu/update_banner.h"

#include <algorithm>

#include "base/json.h"
#include "base/page.h"
#include "core/i18n.h"
#include "platform/system.h"
#include "platform/update_check.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

UpdateBanner::UpdateBanner() {
  name = "UpdateBanner";
  set_grow(Grow::both, Grow::end);
  pin({0.5f, 0}, {0, 12, 0, 0});
  hide();
}

void UpdateBanner::setup(const Json& version, const std::string& platform) {
  const bool web = platform == "web";
  url = web ? "" : UpdateCheck::download_url(version, platform);
  clear();
  auto& row = add<Row>(16.0f);
  row.adopt(UITheme::text_label(tr("update.new_version_game_available"), 18, UITheme::ACCENT))
      .fit(Fit::fill, Fit::center);
  const std::string text = tr(web ? "update.reload" : "update.update");
  action_button = &row.adopt(UITheme::button(text, UITheme::BUTTON_SECONDARY, [this, web] {
    if (web)
      run_in_page("location.reload()");
    else
      open_in_browser(url);
  }));
  action_button->set_visible(web || !url.empty());
  show();
}

// In a tall window the player's name and purse fill the first line.
void UpdateBanner::place(const std::vector<Button*>& entries) {
  constexpr float TOP = 12, TALL_TOP = 104, STEP = 8, GAP = 4;
  const Vec2 window = parent_size(), room = size() * scale();
  const bool tall = window.y > window.x;
  const Vec2 wanted(window.x * (tall ? 0.6f : 0.5f), tall ? TALL_TOP * scale().y : TOP);
  std::vector<Rect> taken;
  for (const Button* entry : entries)
    taken.push_back(entry->global_layout_transform().bounds({{}, entry->size()}).grown(GAP));
  const auto is_free = [&](const Rect& there) {
    return there.left() >= 0 && there.right() <= window.x &&
           std::none_of(taken.begin(), taken.end(), [&](const Rect& entry) { return entry.overlaps(there); });
  };
  Vec2 best = wanted;
  float nearest = window.y / 2;
  for (float down = 0; down < nearest; down += STEP)
    for (float aside = 0; Vec2(aside, down).length() < nearest; aside += STEP)
      for (const float way : {-aside, aside})
        if (const Vec2 at = wanted + Vec2(way, down); is_free({at - Vec2(room.x / 2, 0), room}))
          best = at, nearest = Vec2(aside, down).length();
  pin({0, 0}, {best, {}});
}

}  // namespace qm
