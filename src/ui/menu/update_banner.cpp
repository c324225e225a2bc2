#include "ui/menu/update_banner.h"

#include "base/json.h"
#include "base/page.h"
#include "core/i18n.h"
#include "platform/system.h"
#include "platform/update_check.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

UpdateBanner::UpdateBanner() {
  name = "UpdateBanner";
  hide();
}

void UpdateBanner::setup(const Json& version, const std::string& platform) {
  const bool web = platform == "web";
  url = web ? "" : UpdateCheck::download_url(version, platform);
  clear();
  auto& row = add<Row>(16.0f);
  row.adopt(UITheme::text_label(tr("update.new_version_game_available"), 18, UITheme::ACCENT))
      .fit(Fit::fill, Fit::center);
  const char* text = web ? "update.reload" : "update.update";
  action_button = &row.adopt(UITheme::button(tr(text), UITheme::BUTTON_SECONDARY, [this, web] {
    if (web)
      run_in_page("location.reload()");
    else
      open_in_browser(url);
  }));
  action_button->set_visible(web || !url.empty());
  show();
}

}  // namespace qm
